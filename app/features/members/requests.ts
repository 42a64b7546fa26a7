import type { Holder, Id } from '@contract'
import { chosenStore } from '@/common/chosenStore'
import { sendGet, sendPost, sendPostQuery } from '@/common/request'
import { useSession } from '@/store/session'

/* What staff and owners read of members: the same, each from endpoints of their own. */

export const CARDS_A_PAGE = 15
/** The lists of a member's detail come in one piece. */
const WHOLE = { offset: 1, size: 999 }

const isOwner = () => useSession().isOwner
const byRole = <Staff extends string, Owner extends string>(staff: Staff, owner: Owner) =>
  isOwner() ? owner : staff

export function getCardInfoPage(param: string, offset: number) {
  const query = { param, type: 1, size: CARDS_A_PAGE, offset } as const
  return isOwner()
    ? sendPost('/api/homeAppleMemberUser/getCardInfoPage', { ...chosenStore(), ...query }, 'JSON')
    : sendPost('/api/memberUser/getCardInfoPage', query, 'JSON')
}

export const getUserByParam = (param: string) =>
  isOwner()
    ? sendPostQuery('/api/homeAppleMemberUser/getUserByParam', { ...chosenStore(), param })
    : sendPostQuery('/api/staffApplet/member/getUserByParam', { param })

/** The member behind a tap, as they are now. */
export const lookUp = ({ userId, cardId }: Holder) =>
  sendPostQuery(byRole('/api/memberUser/get', '/api/homeAppleMemberUser/get'), { cardId, id: userId })

export const getUserDetail = (id: Id) =>
  isOwner()
    ? sendPostQuery('/api/homeAppleMemberUser/get', { id }, 'JSON')
    : sendPostQuery('/api/staffApplet/member/get', { id })

export const getUserLabelList = (userId: Id) =>
  isOwner()
    ? sendGet('/api/homeAppleMemberUser/getUserLabelList', { ...chosenStore(), userId }, 'JSON')
    : sendGet('/api/staffApplet/userCare/getUserLabelList', { userId }, 'JSON')

export function getUserCarePage(holder: Holder) {
  const path = byRole('/api/staffApplet/userCare/getUserCarePage', '/api/homeAppleMemberUser/getUserCarePage')
  return sendPost(path, { ...holder, ...WHOLE }, 'JSON')
}

export function getMemberCardFlowPage(holder: Holder, excludeTypes?: string[]) {
  const path = byRole(
    '/api/staffApplet/member/getMemberCardFlowPage',
    '/api/homeAppleMemberCard/getMemberCardFlowPage',
  )
  return sendPost(path, { ...holder, excludeTypes, ...WHOLE, type: '' }, 'JSON')
}

export const flowStatistics = (holder: Holder) =>
  sendPostQuery(
    byRole('/api/staffApplet/member/flowStatistics', '/api/homeAppleMemberCard/flowStatistics'),
    holder,
  )

export function getConsumptionList(holder: Holder) {
  const path = byRole(
    '/api/staffApplet/member/getConsumptionList',
    '/api/homeAppleMemberUser/getConsumptionList',
  )
  return sendPost(path, { ...holder, ...WHOLE, type: '' }, 'JSON')
}

export function getRedemptionRecord(holder: Holder) {
  const path = byRole('/api/staffApplet/member/cardIntegralPage', '/api/homeAppleMemberCard/cardIntegralPage')
  return sendPost(path, { ...holder, ...WHOLE }, 'JSON')
}

export function getWineStock(holder: Holder) {
  const path = byRole('/api/staffStorage/numberPage', '/api/homeAppleMemberUser/numberPage')
  return sendPost(path, { ...holder, ...WHOLE }, 'JSON')
}
