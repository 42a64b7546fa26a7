import type { Call, Id } from './base'

/** The kinds of messages. */
export const messageModules = { dailyReport: 10, approval: 20, urge: 30 } as const
export const readStates = { unread: 1, read: 2 } as const

/** A message to a staff member or an owner. */
export interface StaffMessage {
  id: Id
  title: string
  content?: string | null
  createTime: string
  /** See `messageModules`. */
  module: Id
  /** See `readStates`. */
  isCheck: Id
  /** The code of the push that announced the message. */
  dataCode?: Id
  /** The id of the request that the message is about. */
  dataId?: Id
  storeId: Id
  /** Only on a daily report: `DailyFigures` as JSON text. */
  ext?: string | null
}

export interface DailyFigures {
  storeName?: string
  /** Cash flow, business income and other income, in yuan. */
  cash: number
  business: number
  noBusiness: number
  /** Its first ten characters are the date. */
  businessDate: string
}

export interface MessageQuery {
  /** The page, counted from 1. */
  offset: number
  size?: number
  dataCode?: ''
  /** See `readStates`; 0 for both. */
  isCheck?: number
  /** Empty for all. */
  module?: Id
  staffId?: Id
  storeId?: Id
}

export interface MessagesApi {
  /** Returns one's own messages, the newest first. An owner gets those of all stores. */
  'POST /api/staffAppletUser/getStaffMsgPage': Call<MessageQuery, { list: StaffMessage[]; count: number }>
  'GET /api/staffAppletUser/updateMsgRead': Call<{ msgId: Id }, null>
  /** Marks all as read. */
  'GET /api/staffAppletUser/updateStaffMsgRead': Call<object, null>
  /** `ids` holds one id. */
  'POST /api/staffAppletUser/updateMsgIsCheck': Call<{ ids: Id; isCheck: number }, null>
  'POST /api/staffAppletUser/delMsg': Call<Id[], null>
  'GET /api/staffAppletUser/clearStaffMsg': Call<object, null>
  'GET /api/staffAppletCommon/getStoreById': Call<{ id: Id }, { isOpen: boolean }>
}
