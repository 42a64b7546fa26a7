import type { Id } from '@contract'
import { dataOrToast } from '@/common/feedback'
import { sendPost } from '@/common/request'
import type { TypeTerms } from './order'

export const getListByQuery = (limitCard: Id, cardType: Id) =>
  dataOrToast(sendPost('/api/staffApplet/member/getListByQuery', { limitCard, cardType }), {})

export const getRuleById = (id: Id) =>
  dataOrToast(sendPost('/api/staffApplet/member/getRuleById', { id }), {})

/** Its own terms stand among its rules; nothing that the backend sends tells them apart for sure. */
export const getTypeById = async (id: Id): Promise<TypeTerms> => ({
  ...(await dataOrToast(sendPost('/api/staffApplet/member/getTypeById', { id }), {})),
  isType: true,
})
