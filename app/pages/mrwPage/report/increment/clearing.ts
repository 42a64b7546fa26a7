import { CLEAR_MEMBER_FLOWS, type StoreTotal } from '@contract'
import { sendPost } from '@/common/request'

/** What the owner has confirmed. It is sent like this, even if something changes on the page meanwhile. */
export interface Clearing {
  store: StoreTotal
  /** Empty: since the store opened. */
  startTime: string
  endTime: string
  /** The members' transaction histories are cleared too. */
  memberFlows: boolean
}

export const daysOf = ({ startTime, endTime }: Clearing) =>
  `${startTime ? `${startTime}-` : '开店至'}${endTime}`

export const sendClearing = ({ store, startTime, endTime, memberFlows }: Clearing) =>
  sendPost('/api/homeAppletStoreManage/clearStoreData', {
    billData: memberFlows ? CLEAR_MEMBER_FLOWS : null,
    storeId: store.id,
    startTime,
    endTime,
  })
