import { read, readOrEmpty, type Id } from './base'

/** Counts of the store at this moment. */
export interface RoomCounts {
  /** See `roomStates`. */
  roomStatus: { roomStatus: Id; count: number }[]
  freeCountByRoomType: { roomTypeName: string; count: number }[]
}
export interface StaffCounts {
  /** See `techStates`; "total" counts all. */
  status: { status: Id; count: number }[]
  staffHomepageList: {
    groupName: string
    freeCount: number
    waitCount: number
    /** Minutes until the first of the group ends a clock; 0 when nobody serves one. */
    preStaffMin: number
  }[]
}
export interface HandCounts {
  handStatusCount: { freeHand: number; useHand: number; lockHand: number }
  /** Tags in use by what their guests are having. */
  handUsedCnt: { handItemName: string; count: number }[]
}
export type QueueCount = { groupName: string; count: number }

/** A limit that the user typed; empty or 0 means none. */
export type Limit = number | '' | null

export const onSiteSections = { rooms: 1, technicians: 2, handTags: 3, queue: 4 } as const

export interface OnSiteSettings {
  /** The sections shown, see `onSiteSections`. */
  type?: number[]
  /** More than `count` is busy. */
  handSetting?: { handItemName: string; count: Limit }[]
  queueSetting?: { groupName: string; count: Limit }[]
}

/** The kinds of room reminders. */
export const reminderTypes = {
  waiting: 1,
  notReported: 2,
  overtime: 3,
  toPay: 4,
  reserved: 5,
  calledWaiter: 6,
  calledTea: 7,
  toVacate: 8,
} as const

/** What switches each of `reminderTypes` on in the card's settings, and after how many minutes; in their order. */
export const reminderKinds = [
  { see: 'seeWaitingInRoom', minutes: 'waitingInRoom' },
  { see: 'seeTechnicianOvertimeNotReported', minutes: 'technicianOvertimeNotReported' },
  { see: 'seeTechnicianServiceOvertime', minutes: 'technicianServiceOvertime' },
  { see: 'seeRoomPendingCheckout', minutes: 'roomPendingCheckout' },
  { see: 'seeReservedRoomNotCheckedIn', minutes: 'reservedRoomNotCheckedIn' },
  { see: 'seeRoomCalledWaiter', minutes: 'roomCalledWaiter' },
  { see: 'seeRoomCalledTea', minutes: 'roomCalledTea' },
  { see: 'seeRoomPendingEviction', minutes: 'roomPendingEviction' },
] as const
type Kind = (typeof reminderKinds)[number]

/** Which rooms the reminders watch: those that the user has received, or some by their area, type or floor. */
export const watchedRooms = { received: 1, byArea: 2, byType: 3, byFloor: 4 } as const

export type RoomReminderSettings = {
  /** See `watchedRooms`. */
  roomType?: number
  /** Ids of the areas or types, or floors. */
  roomTypeList?: Id[]
} & { [see in Kind['see']]?: boolean } & { [minutes in Kind['minutes']]?: Limit }

/** A room that needs attention. Minutes come as numbers or as text, with or without sign. */
export interface RoomReminder {
  /** See `reminderTypes`. */
  type: Id
  object: {
    roomCode: string
    roomName: string
    /** Kind 1: minutes waited and still to wait. */
    waitTimeNum?: Id
    estimateTimeNum?: Id
    /** Kind 2: minutes since the dispatch. */
    min?: Id
    /** Kinds 3, 4 and 8: minutes since then. */
    leaveTime?: Id
    /** Kind 5: until when the room is held. */
    formattedEndTime?: string
    /** Kind 5: minutes until the booking is cancelled; kinds 6 and 7: since the call. */
    minutesSinceEnd?: Id
  }
}

export interface RecentClock {
  /** See `serviceStates`. */
  serviceStatus: Id
  roomCode: string
  itemName: string
  clockType: Id
}

/** What happened to a technician in a queue group. */
export interface QueueLogEntry {
  /** 1: the latest. */
  sortNumber: number
  actionTypeName: string
  timeStr: string
  companePrompt: string
}

export const remindersApi = {
  'GET /api/homepageInfo/roomInfo': readOrEmpty<object, RoomCounts>('JSON', {
    roomStatus: [],
    freeCountByRoomType: [],
  }),
  'GET /api/homepageInfo/staffInfo': readOrEmpty<object, StaffCounts>('JSON', {
    status: [],
    staffHomepageList: [],
  }),
  'GET /api/homepageInfo/handInfo': readOrEmpty<object, HandCounts>('JSON', {
    handStatusCount: { freeHand: 0, useHand: 0, lockHand: 0 },
    handUsedCnt: [],
  }),
  'GET /api/homepageInfo/queueInfo': read<object, QueueCount[]>('JSON', []),
  /** `showContent`: the only kind listed, 0 for all. `typeCount`: rooms by kind, whatever is listed. */
  'POST /api/homepageInfo/undoList': readOrEmpty<
    RoomReminderSettings & { showContent: number },
    { undoList: RoomReminder[]; typeCount: number[] }
  >('JSON', { undoList: [], typeCount: [] }),
  'GET /api/homepage/getVenueReminderSetting': readOrEmpty<
    object,
    {
      areaPOList: { id: Id; roomAreaName: string }[]
      roomTypePOList: { id: Id; roomTypeName: string }[]
      roomFloorList: Id[]
    }
  >('JSON', { areaPOList: [], roomTypePOList: [], roomFloorList: [] }),
  'GET /api/homepageInfo/getStaffRecentClockInfo': read<object, RecentClock[]>('JSON', []),
  'POST /api/staffAppletUser/getMyTodayCompaneLog': read<{ groupId: Id }, QueueLogEntry[]>('JSON', []),
}
