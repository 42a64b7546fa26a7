import type { Holder, Id } from '@contract'
import { chosenStore } from '@/common/chosenStore'
import { sendGet, sendPost } from '@/common/request'
import { useSession } from '@/store/session'

/* Staff and owners read the same data about members, but from different endpoints. */

export const CARDS_A_PAGE = 15
/** Asks for a whole list at once: a member's page doesn't load its lists bit by bit. */
const WHOLE = { offset: 1, size: 999 }

const isOwner = () => useSession().isOwner
const byRole = <Staff extends string, Owner extends string>(staff: Staff, owner: Owner) =>
  isOwner() ? owner : staff

export function getCardInfoPage(param: string, offset: number) {
  const query = { param, type: 1, size: CARDS_A_PAGE, offset } as const
  return isOwner()
    ? sendPost('/api/homeAppleMemberUser/getCardInfoPage', { ...chosenStore(), ...query })
    : sendPost('/api/memberUser/getCardInfoPage', query)
}

export const getUserByParam = (param: string) =>
  isOwner()
    ? sendPost('/api/homeAppleMemberUser/getUserByParam', { ...chosenStore(), param })
    : sendPost('/api/staffApplet/member/getUserByParam', { param })

/** Reads a member anew before a tap on them, or on their card, does anything. */
export const lookUp = ({ userId, cardId }: Holder) =>
  sendPost(byRole('/api/memberUser/get', '/api/homeAppleMemberUser/get'), { cardId, id: userId })

export const getUserDetail = (id: Id) =>
  isOwner()
    ? sendPost('/api/homeAppleMemberUser/get', { id })
    : sendPost('/api/staffApplet/member/get', { id })

export const getUserLabelList = (userId: Id) =>
  isOwner()
    ? sendGet('/api/homeAppleMemberUser/getUserLabelList', { ...chosenStore(), userId })
    : sendGet('/api/staffApplet/userCare/getUserLabelList', { userId })

export function getUserCarePage(holder: Holder) {
  const path = byRole('/api/staffApplet/userCare/getUserCarePage', '/api/homeAppleMemberUser/getUserCarePage')
  return sendPost(path, { ...holder, ...WHOLE })
}

export function getMemberCardFlowPage(holder: Holder, excludeTypes?: string[]) {
  const path = byRole(
    '/api/staffApplet/member/getMemberCardFlowPage',
    '/api/homeAppleMemberCard/getMemberCardFlowPage',
  )
  return sendPost(path, { ...holder, excludeTypes, ...WHOLE, type: '' })
}

export const flowStatistics = (holder: Holder) =>
  sendPost(
    byRole('/api/staffApplet/member/flowStatistics', '/api/homeAppleMemberCard/flowStatistics'),
    holder,
  )

export function getConsumptionList(holder: Holder) {
  const path = byRole(
    '/api/staffApplet/member/getConsumptionList',
    '/api/homeAppleMemberUser/getConsumptionList',
  )
  return sendPost(path, { ...holder, ...WHOLE, type: '' })
}

export function getRedemptionRecord(holder: Holder) {
  const path = byRole('/api/staffApplet/member/cardIntegralPage', '/api/homeAppleMemberCard/cardIntegralPage')
  return sendPost(path, { ...holder, ...WHOLE })
}

export function getWineStock(holder: Holder) {
  const path = byRole('/api/staffStorage/numberPage', '/api/homeAppleMemberUser/numberPage')
  return sendPost(path, { ...holder, ...WHOLE })
}
