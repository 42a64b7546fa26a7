import { read, readOrEmpty, write, type Id } from './base'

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

export const messagesApi = {
  /** Returns one's own messages, the newest first. An owner gets those of all stores. */
  'POST /api/staffAppletUser/getStaffMsgPage': readOrEmpty<
    MessageQuery,
    { list: StaffMessage[]; count: number }
  >('JSON', { list: [], count: 0 }),
  'GET /api/staffAppletUser/updateMsgRead': write<'nothing', { msgId: Id }, null>('JSON'),
  /** Marks all as read. */
  'GET /api/staffAppletUser/updateStaffMsgRead': write<'nothing', object, null>('JSON'),
  /** `ids` holds one id. */
  'POST /api/staffAppletUser/updateMsgIsCheck': write<'nothing', { ids: Id; isCheck: number }, null>('JSON'),
  'POST /api/staffAppletUser/delMsg': write<'nothing', Id[], null>('JSON'),
  'GET /api/staffAppletUser/clearStaffMsg': write<'nothing', object, null>('JSON'),
  'GET /api/staffAppletCommon/getStoreById': read<{ id: Id }, { isOpen: boolean }>('JSON'),
}
