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
  /** The kind of its push, and the request that it announces. */
  dataCode: string
  dataId?: number
  /** Of a daily report, "YYYY-MM-DD". Its figures aren't kept: a correction changes them. */
  businessDate?: string
  read: boolean
}

export const messageRecords = () => ({
  messages: [] as Message[],
})
