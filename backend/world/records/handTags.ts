import type { Lock } from './rooms'

export interface HandTag {
  id: number
  storeId: number
  code: string
  /** See `handStates`. */
  status: number
  roomId?: number
  /** The room that its guest has left, taking the tag along. */
  leftRoomId?: number
  /** Tags of one party carry the same number. */
  party?: number
  /** When its guest came, and who received them. */
  issuedAt?: number
  receptionId?: number
  lock?: Lock
  remark: string
}

/** A key card. The room that it is bound to holds its number. */
export interface RoomCard {
  storeId: number
  /** `number` is printed on the card, `code` is stored in its chip. */
  number: string
  code: string
}

export const handTagRecords = () => ({
  handTags: [] as HandTag[],
  roomCards: [] as RoomCard[],
})
