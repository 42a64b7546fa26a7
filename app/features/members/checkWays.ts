import { checkWays, isOn, type CheckWay, type MemberCard } from '@contract'

/** The ways in which a card's holder can prove their right, the one to begin with first; none when nobody asks for it. */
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
