import type { StoreSettings } from '@contract'

/*
 * The plain records of the demo world. Times are milliseconds since the epoch. What can be counted from other records
 * (minutes, amounts due, a technician's clocks of the day) isn't kept here: replies derive it when they are sent.
 */

export interface Company {
  id: number
  name: string
  /** 1: room stores count passenger flow with added clocks. */
  roomFlow: number
  /** 1: hand-tag stores count passenger flow by hand tags. */
  handFlow: number
}

export interface Store {
  id: number
  companyId: number
  name: string
  address: string
  tel: string
  mainPicture: string | null
  setTime: string
  /** See `storeModels`. */
  storeModel: number
  /** When a suspension ends, 0: a place in the queue is chosen, 1: the rotations that have passed. */
  bellsType: number
  settings: Partial<StoreSettings>
}

export type Rights = 'all' | 'technician' | 'none'

/** A staff member of one store. Somebody who works in two stores has two records with one phone number. */
export interface Staff {
  id: number
  storeId: number
  phone: string
  name: string
  /** Job number. */
  cardNo: string
  /** "0" female, anything else male. */
  sex: string
  /** "1" manager, "2" technician, "3" waiter, "4" cashier. */
  staffType: string
  deptName: string
  entryTime: string
  salary: number
  /** 1: wants no push messages. */
  msgSwitch: number
  /** What the store's permission menu grants them. */
  rights: Rights
  /** Duty, see `workStates`. */
  workStatus: number
  /** Kind of leave: 1 rest, 2 personal, 3 sick, 4 temporary. */
  workStatusType?: number
  /** When the leave ends. */
  leaveUntil?: number
  grade?: string
  /** Name of the shift. */
  shift: string
}

export interface Owner {
  id: number
  phone: string
  name: string
  companyId: number
  storeIds: number[]
  defaultStore: number
  msgSwitch: number
  reportFormType: string
}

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
  /** When that began. */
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

/** A member bound to a room or a tag, perhaps with one of their cards. */
export interface Binding {
  storeId: number
  memberId: number
  cardId?: number
  roomId?: number
  handId?: number
}

/** A guest's call from a room. */
export interface Call {
  id: number
  storeId: number
  roomId: number
  waiter: boolean
  text: string
  createdAt: number
  handledAt?: number
}

/** A service that technicians perform. */
export interface Item {
  id: number
  storeId: number
  code: string
  name: string
  /** Its kind: foot massage, spa, ... */
  typeId: number
  price: number
  minutes: number
  plusPrice: number
  plusMinutes: number
  /** A small item beside a main one; it isn't counted as a clock. */
  small: boolean
}

export interface ItemType {
  id: number
  storeId: number
  name: string
}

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
  /** What a clock outside the rotation was given for. */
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
  /** The guests have paid for it, though they may still be here. */
  paidAt?: number
  /** The guests have paid and left; until then the clock belongs to its room and its tag. */
  closedAt?: number
}

/** A guest who sits in a room and waits for a technician. */
export interface Waiting {
  id: number
  storeId: number
  roomId: number
  itemId: number
  /** The kind of clock they wait for, as on `ServiceClock`. */
  clockType: number
  /** The technician they asked for. */
  staffId?: number
  /** Without one, the sex they asked for: 0 female, 1 male. */
  sex?: number
  /** The technician set aside for them. */
  preStaffId?: number
  saleId: number
  createdAt: number
  /** Served, or the wait was cancelled. */
  doneAt?: number
}

/** A booking of technicians. It holds them from `beforeMinutes` ahead of the arrival until `keepMinutes` after it. */
export interface Reservation {
  id: number
  storeId: number
  guest: string
  phone: string
  people: number
  comingAt: number
  beforeMinutes: number
  keepMinutes: number
  staffIds: number[]
  itemId?: number
  saleId: number
  receptionId: number
  /** 0 expected, 1 arrived, 2 cancelled. */
  status: number
  createdAt: number
}

export interface GoodsType {
  id: number
  storeId: number
  name: string
}

/** Drinks, snacks and other things that a store sells. */
export interface Goods {
  id: number
  storeId: number
  typeId: number
  code: string
  name: string
  price: number
}

/** How a staff member arranged their workbench; what they never touched follows the defaults. */
export interface Workbench {
  staffId: number
  /** Operations and cards in display order. */
  tiles?: number[]
  cards?: number[]
  /** The cards' own settings by card id. */
  settings: Record<number, object>
}

export interface Warehouse {
  id: number
  storeId: number
  name: string
}

/** A staff member's task to count the stock of a warehouse. */
export interface StockTake {
  id: number
  warehouseId: number
  staffId: number
  doneAt?: number
}
