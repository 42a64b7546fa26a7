import type { Id } from '@contract'
import { dataOrToast } from '@/common/feedback'
import { sendPost } from '@/common/request'
import type { TypeTerms } from './order'

export const getListByQuery = (limitCard: Id, cardType: Id) =>
  dataOrToast(sendPost('/api/staffApplet/member/getListByQuery', { limitCard, cardType }), {})

export const getRuleById = (id: Id) =>
  dataOrToast(sendPost('/api/staffApplet/member/getRuleById', { id }), {})

/**
 * Reads a card type and marks it with `isType`. It stands in one list with its recharge rules, and nothing in the
 * backend's data tells the two apart for sure.
 */
export async function getTypeById(id: Id): Promise<TypeTerms> {
  const type = await dataOrToast(sendPost('/api/staffApplet/member/getTypeById', { id }), {})
  return { ...type, isType: true, rechargeMoney: type.cardMoney }
}
