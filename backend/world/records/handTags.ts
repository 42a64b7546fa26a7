import type { Lock } from './rooms'

export interface HandTag {
  id: number
  storeId: number
  code: string
  /** 0 free, 1 in use, 3 locked. */
  status: number
  roomId?: number
  /** Tags of one party carry the same number. */
  party?: number
  issuedAt?: number
  lock?: Lock
  remark: string
}

export const handTagRecords = () => ({
  handTags: [] as HandTag[],
})
