import type { BillQuery } from '@contract'
import { dataOf, sendPost } from '@/common/request'
import { readLines } from './readLines'

/** The lines of rooms or of hand tags since their guests came. An owner names the store. */
export const loadBill = async (query: BillQuery, asOwner = false) =>
  readLines(
    await dataOf(
      asOwner
        ? sendPost('/api/homeApplet/room/getDetailList', query)
        : sendPost('/api/staffApplet/room/getDetailList', query),
    ),
  )
