import type { Id } from '@contract'
import { loaded, sendPost, sendPostQuery } from '@/common/request'

export const getListByQuery = (limitCard: Id, cardType: Id) =>
  loaded(sendPost('/api/staffApplet/member/getListByQuery', { limitCard, cardType }, 'JSON'), {})

export const getRuleById = (id: Id) =>
  loaded(sendPostQuery('/api/staffApplet/member/getRuleById', { id }, 'JSON'), {})

export const getTypeById = (id: Id) =>
  loaded(sendPostQuery('/api/staffApplet/member/getTypeById', { id }, 'JSON'), {})
