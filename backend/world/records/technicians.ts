/** A rotation queue: technicians take their turn in the order of `seats`. */
export interface QueueGroup {
  id: number
  storeId: number
  name: string
  itemIds: number[]
  /** Staff ids, the head of the queue first. */
  seats: number[]
}

/** How a technician stands in the rotation, beside the clock they may be serving. */
export interface Turn {
  staffId: number
  /** Takes part in the rotation. */
  inRotation: boolean
  /** Suspended from the rotation since then. */
  suspendedAt?: number
  /** Queue groups to which they didn't return after a suspension. */
  awayFrom: number[]
  /** Rotations that have passed without them. */
  passed: number
}

/** One service by one technician. */
export interface ServiceClock {
  id: number
  storeId: number
  staffId: number
  roomId: number
  itemId: number
  groupId: number
  /** See `clockTypes`. */
  clockType: number
  /** For a clock outside the rotation: the kind of clock that it counts as. */
  clockType1?: number
  /** See `serviceStates`. */
  serviceStatus: number
  minutes: number
  price: number
  createdAt: number
  startedAt?: number
  endedAt?: number
  handId?: number
  saleId?: number
  /** The clock that this one extends. */
  parentId?: number
  overtime: boolean
  /** Who received the guests. */
  receptionId?: number
  /** When the guests left the clock's room. The room no longer lists it since then. */
  leftAt?: number
  /** When the clock's bill ended: its tag was returned or, without a tag, its room was vacated. */
  closedAt?: number
}

export const technicianRecords = () => ({
  queueGroups: [] as QueueGroup[],
  turns: [] as Turn[],
  clocks: [] as ServiceClock[],
})
