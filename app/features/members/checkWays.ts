import { checkWays, isOn, type CheckWay, type MemberCard } from '@contract'

/**
 * The ways in which a guest can prove that a card is theirs, the usual one first. None if neither the card nor the
 * store demands it.
 */
export function waysFor(
  { password, isCardSms }: Pick<MemberCard, 'password' | 'isCardSms'>,
  alwaysBySms: boolean,
): CheckWay[] {
  const hasPassword = (password?.length ?? 0) > 10
  if (alwaysBySms) return [checkWays.sms]
  if (!isOn(isCardSms)) return hasPassword ? [checkWays.password] : []
  if (hasPassword) return [checkWays.password, checkWays.sms]
  return [password ? checkWays.password : checkWays.sms]
}
