import type { ApiReply, Id } from '@contract'
import { dataOrToast } from '@/common/feedback'
import { sendPost } from '@/common/request'
import type { TypeTerms } from './order'

export const getListByQuery = (limitCard: Id, cardType: Id) =>
  dataOrToast(sendPost('/api/staffApplet/member/getListByQuery', { limitCard, cardType }), {})

/** Takes the data out of a reply. By default a failure is shown as a toast. */
type Unpack = <Data>(call: Promise<ApiReply<Data>>) => Promise<Data>
const orToast: Unpack = (call) => dataOrToast(call, {})

export const getRuleById = (id: Id, unpack = orToast) =>
  unpack(sendPost('/api/staffApplet/member/getRuleById', { id }))

/**
 * Reads a card type and marks it with `isType`. It stands in one list with its recharge rules, and nothing in the
 * backend's data tells the two apart for sure.
 */
export async function getTypeById(id: Id, unpack = orToast): Promise<TypeTerms> {
  const type = await unpack(sendPost('/api/staffApplet/member/getTypeById', { id }))
  return { ...type, isType: true, rechargeMoney: type.cardMoney }
}
