/** A message for one person. */
export interface Message {
  id: number
  /** An owner, or a staff member of `storeId`. */
  personId: number
  storeId: number
  at: number
  /** See `messageModules`. */
  module: number
  title: string
  content?: string
  /** `dataCode` is the kind of the message's push, `dataId` the request that it is about. */
  dataCode: string
  dataId?: number
  /** For a daily report, "YYYY-MM-DD". Its figures aren't stored, because a correction changes them. */
  businessDate?: string
  read: boolean
}

export const messageRecords = () => ({
  messages: [] as Message[],
})
