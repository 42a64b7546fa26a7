import type { BoundMember, Id } from '@contract'
import { dataOf, sendPost } from '@/common/request'
import { memberLabel } from './texts'

/** The members bound to any of these rooms, or to any of these hand tags. */
export const loadBoundMembers = (at: { roomIdList: Id[] } | { handCodeList: string[] }) =>
  dataOf(sendPost('/api/staffApplet/member/getBindMemberList', at))

/** A member can be bound several times: alone, and with each of their cards. */
export const bindingKey = ({ id, cardId }: BoundMember) => `${id} ${cardId || ''}`

export const bindingName = ({ cardId, cardNo, name, phone }: BoundMember) =>
  cardId ? `卡号 ${cardNo}` : memberLabel(name, phone)
