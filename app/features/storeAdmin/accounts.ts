import { same, type DataRatioUser, type Id, type RoleAccess } from '@contract'

/**
 * The accounts with these ids, by role and account as the store lists them. Whoever has several roles stands under the
 * first; an account that the store no longer lists is left out.
 */
export function accountsWith(ids: readonly Id[], roles: readonly RoleAccess[]): DataRatioUser[] {
  const chosen: DataRatioUser[] = []
  for (const { userId, userName, loginMobile } of roles.flatMap(({ userList }) => userList)) {
    const isWanted = ids.some((id) => same(id, userId))
    if (isWanted && !chosen.some((one) => same(one.userId, userId)))
      chosen.push({ userId, userName: userName ?? '', userPhone: loginMobile ?? '' })
  }
  return chosen
}
