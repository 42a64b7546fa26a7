import type { Id } from './base'

/** What a push message is about. It comes as an object or as JSON text. */
export interface PushPayload {
  dataCode: Id
  /** A store event with a voice prompt. */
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
  /** To-do type: 1 income or expense, 2 reward or penalty, 3 consumption bill, 4 card bill. */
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

/** Message kinds that pages show as a card. */
export const storeEvents = [100, 110, 200, 300, 400, 500, 600, 700]

/** Approvals by message kind: their to-do type. */
export const approvalTypes: Record<string, number> = { 800: 2, 801: 3, 802: 4, 803: 1 }
