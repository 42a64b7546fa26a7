import { cardStates, isOn, same, type MemberCard } from '@contract'
import { msg, openPage } from '@/frame'
import { useSession } from '@/store/session'
import { useStoreSettings } from '@/store/settings'

/** Whether a card shows the link "充值". */
export const offersRecharge = ({ status }: MemberCard) =>
  same(status, cardStates.normal) && same(useSession().rechargeCard, 1)

/** Tells the user when the store doesn't recharge this card any more. */
export function mayRecharge({ isOpen }: MemberCard) {
  const allowed = useStoreSettings().isRecharge || isOn(isOpen)
  if (!allowed) msg('该卡已下架，不允许充值！')
  return allowed
}

export function toRecharge(card: MemberCard) {
  if (mayRecharge(card)) void openPage('pages/storeOperations/rechargeCard', { card })
}
