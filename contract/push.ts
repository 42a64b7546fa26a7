import { todoTypes } from './approvals'
import { same, type Id } from './base'

/** What happens in a store, by the `dataCode` of the push message that announces it. */
export const storeEvents = {
  dispatched: 100,
  clockChanged: 200,
  clockOver: 300,
  suspension: 400,
  bookingOver: 500,
  booked: 600,
  /** A backend may send two more. Only the first has a voice prompt. */
  spoken: 110,
  silent: 700,
} as const
export type StoreEvent = (typeof storeEvents)[keyof typeof storeEvents]
export const isStoreEvent = (dataCode: unknown) =>
  Object.values(storeEvents).some((event) => same(event, dataCode))

/** The `dataCode` of the other push messages. */
export const officeCodes = {
  reward: 800,
  bill: 801,
  cardBill: 802,
  cashEntry: 803,
  dailyReport: 804,
  /** There are to-dos. */
  toDos: 806,
} as const

/** The kind of request that a message announces, one of `todoTypes`, by its `dataCode`. */
export const approvalTypes: Record<string, number> = {
  [officeCodes.reward]: todoTypes.reward,
  [officeCodes.bill]: todoTypes.bill,
  [officeCodes.cardBill]: todoTypes.cardBill,
  [officeCodes.cashEntry]: todoTypes.cashEntry,
}

/** What a push message is about. It comes as an object or as JSON text. */
export interface PushPayload {
  /** See `storeEvents` and `officeCodes`. */
  dataCode: Id
  /** One of `storeEvents` that has a voice prompt. */
  type?: string
  storeId?: Id
  storeName?: string
  /** Only for a daily report: its business date. */
  businessDate?: string
  /** "jobTask" if the message comes from the to-do list. */
  genSource?: string
  /** Only for an approval: the message's record. */
  msgObj?: ApprovalMessage
}

export interface ApprovalMessage {
  id?: Id
  /** See `todoTypes`. */
  type?: Id
  dataCode?: Id
  dataId?: Id
  storeId?: Id
  createTime?: string
}

export interface PushData {
  title: string
  content: string
  payload: PushPayload
}

/** As the push service delivers it. */
export interface PushMessage {
  payload?: { data: Omit<PushData, 'payload'> & { payload: PushPayload | string } }
}
