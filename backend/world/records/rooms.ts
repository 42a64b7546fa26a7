export interface RoomType {
  id: number
  storeId: number
  name: string
}

export interface RoomArea {
  id: number
  storeId: number
  name: string
}

/** A checkout is running: who holds the room or the tag, and since when. */
export interface Lock {
  staffId: number
  since: number
}

export interface Room {
  id: number
  storeId: number
  code: string
  name: string
  typeId: number
  areaId: number
  floor: string
  beds: number
  /** See `roomStates`. */
  status: number
  /** When the room got this status. */
  since: number
  guests: number
  openTime?: number
  openStaffId?: number
  /** The guests have been resting since then. */
  restingSince?: number
  /** Billed by time. */
  billing?: { startedAt: number; endsAt: number }
  remark: string
  lock?: Lock
  /** Room cards bound to the room. */
  cards: string[]
  booking?: { endTime: number; saleId: number }
  /** Rooms joined for one party carry the same number. */
  joined?: number
}

/** A guest's call from a room. */
export interface Call {
  id: number
  storeId: number
  roomId: number
  waiter: boolean
  /** What is called for, and how many of it. */
  text: string
  count: number
  /** The staff member who called; absent if the guests did so themselves. */
  callerId?: number
  createdAt: number
  handledAt?: number
}

export const roomRecords = () => ({
  roomTypes: [] as RoomType[],
  roomAreas: [] as RoomArea[],
  rooms: [] as Room[],
  calls: [] as Call[],
})
