import type { BillQuery } from '@contract'
import { dataOf, sendPost } from '@/common/request'

/** The lines of rooms or of hand tags since their guests came. An owner names the store. */
export const loadBill = (query: BillQuery, asOwner = false) =>
  dataOf(
    asOwner
      ? sendPost('/api/homeApplet/room/getDetailList', query, 'JSON')
      : sendPost('/api/staffApplet/room/getDetailList', query, 'JSON'),
  )
