import { read, readOrEmpty, type Id } from './base'
import type { CompaneRoom, GroupItem } from './clocks'

/**
 * The operations on one's own clock. A technician may do one if their menu "排钟信息" has a child whose `sort` is its
 * number.
 */
export const clockOps = {
  book: 1,
  giveBack: 2,
  end: 3,
  endAndSuspend: 4,
  endSuspension: 5,
  suspend: 6,
  cancelBooking: 7,
  report: 8,
  replaceTechnician: 9,
  moveTag: 10,
  add: 11,
  changeItem: 12,
  moveTechnician: 13,
  consume: 14,
  call: 15,
  arrange: 16,
  replaceTag: 17,
} as const

/** The names of the operations in menus. */
export const clockOpNames = {
  [clockOps.book]: '预约登记',
  [clockOps.giveBack]: '客人退钟',
  [clockOps.end]: '下钟',
  [clockOps.endAndSuspend]: '下钟停牌',
  [clockOps.endSuspension]: '取消停牌',
  [clockOps.suspend]: '技师停牌',
  [clockOps.cancelBooking]: '取消预约',
  [clockOps.report]: '技师报钟',
  [clockOps.replaceTechnician]: '更换技师',
  [clockOps.moveTag]: '手牌换房',
  [clockOps.add]: '客人加钟',
  [clockOps.changeItem]: '更换项目',
  [clockOps.moveTechnician]: '技师换房',
  [clockOps.consume]: '新增消费',
  [clockOps.call]: '新增呼叫',
  [clockOps.arrange]: '安排报钟',
  [clockOps.replaceTag]: '更换手牌',
} as const

/** The service that a technician performs or was sent to. Times are "YYYY-MM-DD HH:mm:ss". */
export interface OwnService {
  /** The name of the kind, such as "点钟". In `companeRoom` it is a code. */
  clockType: string
  itemName: string
  price: number
  /** Minutes. */
  round: number
  serviceStartTime: string | null
  serviceEndTime: string | null
  /** The service fee. */
  serviceMoney: number
  saleCardNo: string | null
  /** The name of who received the guests. */
  reception: string | null
  roomCode: string
  roomName: string
  /** See `roomNaming`. */
  showRoomType: string
  companeRoom: CompaneRoom
}

export interface LineUp extends Partial<OwnService> {
  /** See `techStates`. */
  status: number
  /** See `workStates`. */
  workStatus: number
  /** Any value but 0 means that the technician takes part in the rotation. */
  isCompane: number
  /** Minutes left of the running clock, or of the hold for a booking; negative when they are over. */
  time: number | null
}

/** A technician's own state. */
export interface WorkData {
  lineUpPO?: LineUp
  staffPO: {
    staffId: Id
    staffName: string
    /** Job number. */
    cardNo: string
    /** Today's clocks: rotation, requested, added, booked; and the rotations that passed without them. */
    lun: number
    dian: number
    jia: number
    yue: number
    lunguo: number
  }
  groupInfoPOList?: { groupName: string; position: number }[]
}

/** A technician's place in the queue of a group; its head is 1. */
export interface QueuePlace {
  /** The id of the group. */
  id: Id
  groupName: string
  sort: number
}

export const ownClockApi = {
  'GET /api/staffApplet/room/getStaffInfo': read<object, WorkData>('FORM'),
  'GET /api/homepageInfo/getStaffCompaneSort': read<object, QueuePlace[]>('FORM', []),
  'GET /api/staffApplet/room/getItemByGroupStaff': read<{ staffId: Id }, GroupItem[]>('FORM', []),
  /** How many guests wait for the asking technician, and how many bookings they have. */
  'GET /api/staffApplet/customerWait/getStaffWaitCount': readOrEmpty<object, number>('FORM', 0),
  'GET /api/staffApplet/reservation/getStaffReservationCount': readOrEmpty<object, number>('FORM', 0),
}
