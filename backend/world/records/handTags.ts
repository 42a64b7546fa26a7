import type { Lock } from './rooms'

export interface HandTag {
  id: number
  storeId: number
  code: string
  /** See `handStates`. */
  status: number
  roomId?: number
  /** The room that its guest has stepped out of, taking the tag along: it is kept for them until they enter another. */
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
