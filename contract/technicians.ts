import type { Call, Id } from './base'
import type { CompaneRoom } from './clocks'

/** A technician's state in the queue. */
export const techStates = { free: 0, serving: 1, booked: 2, suspended: 3, dispatched: 4 } as const
export const techStateNames: Record<string, string> = {
  0: '空闲',
  1: '上钟',
  2: '预约',
  3: '停牌',
  4: '未报',
}

/** Duty. */
export const workStates = { onDuty: 1, offDuty: 2, overtime: 3, onLeave: 4, onBreak: 5 } as const
/** Kinds of leave; any other reads `anyLeave`. */
export const leaveNames: Record<string, string> = { 1: '休息假', 2: '事假', 3: '病假', 4: '临时假' }
export const anyLeave = '请假'

/** What both shapes of a queued technician say alike. Codes are text. */
interface Queued {
  /** "1" male, else female. */
  sex: string
  /** See `techStates`. */
  status: string
  /** "1": takes part in the rotation. */
  isCompane?: string | null
  /** See `workStates`. */
  workStatus: string
  /** The kind of leave, see `leaveNames`. */
  workStatusType?: Id | null
  staffLeaveTime?: string | null
  /** Today's clocks: rotation, requested, added, booked. */
  lun?: Id | null
  dian?: Id | null
  jia?: Id | null
  yue?: Id | null
  /** The kind of clock that `sumClock` counts, see `clockKinds`. */
  clockType?: string | null
  sumClock?: Id | null
  /** 1: shows the mark of a stopped technician. */
  isStopCard?: Id | null
  /** 1: held by a reservation made ahead. */
  isPreReservation?: Id | null
  companeRoom?: CompaneRoom | null
}

/** A technician of a queue group, as its list gives them. */
export interface TechQueueEntry extends Queued {
  /** Staff id. */
  id: Id
  /** Job number. */
  code: string
  staffName: string
  /** Shift. */
  name?: string | null
  /** Minutes left of the running clock; negative when over time. */
  time?: number | null
}

/** The same technician in a live frame. */
export interface CompaneStaff extends Queued {
  staffId: Id
  cardNo: string
  name: string
  shifts?: string | null
}

/** A technician took another seat of a group; seat 0 is the head of the queue. */
export interface QueueMove {
  groupId: Id
  seatIndex: number
  companeStaff: CompaneStaff
}

/** Queue groups: `name` in the board's counts, where the one without an id is all of them; `groupName` elsewhere. */
export interface QueueGroup {
  groupId?: Id | null
  name: string
}
export interface NamedGroup {
  groupId: Id
  groupName: string
}

/** A state of the board's filter; its name ends with the number of technicians, "全部(12)". */
export interface StateEntry {
  id: Id
  /** The empty text for all states. */
  status: Id
  name: string
}

export interface StaffDetail {
  detail: {
    id: Id
    cardNo: string
    sex: number
    gradeName?: string | null
    workStatus: number
    shiftsName?: string | null
    status: number
    roomCode?: string | null
  }
  /** Today's clocks in the group by kind, then the added ones by the kind of what they were added to. */
  lun: number
  dian: number
  jia: number
  yue: number
  feilun: number
  /** Rotations that passed without them. */
  lunguo: number
  jialun: number
  jiadian: number
  jiajia: number
  jiayue: number
  jiafei: number
  /** Minutes since the dispatch, while the service isn't reported. */
  distanceMin?: number | null
  /** The room and the item of the present clock. */
  roomCode?: string | null
  item?: { name: string } | null
  reservationList: { startTime: string; endTime: string; itemName?: string | null; price?: number | null }[]
  staffGroupItem: { groupName: string; items: { name: string }[] }[]
}

export interface StaffLeaveEntry {
  staffCode: string
  /** 1 a man. */
  sex: number
  clockType: number
  /** Minutes left on the clock. */
  remainMin: number
  /** 1: set aside for a waiting party. */
  isPre: number
  roomCode: string
  roomName: string
  itemName: string
}

export interface StaffLeaveGroup extends NamedGroup {
  staffCount: number
  freeStaffCount: number
  waitCount: number
  /** Technicians who can be set aside for the party. */
  preStaffCount: number
  /** The party's expected wait in minutes. */
  preStaffMin?: Id | null
  staffList: StaffLeaveEntry[]
}

export interface Suspension {
  staffId: Id
  staffNo: string
  startTime: string
  companeGroupDTOS: NamedGroup[]
}

export interface TechniciansApi {
  'POST /api/staffApplet/room/getStaffStateGroupCount': Call<
    { status: Id; groupId: Id; storeId?: Id },
    { statusList: StateEntry[]; groupList: QueueGroup[] }
  >
  /** `id` is the state. */
  'POST /api/staffApplet/room/getStaffListByGroupId': Call<
    { id: Id; groupId: Id; roomTypeId: Id; storeId: Id },
    TechQueueEntry[]
  >
  'GET /api/staffApplet/room/getDetail': Call<{ staffId: Id; groupId: Id }, StaffDetail>

  'GET /api/staffApplet/room/circleCard': Call<{ staffId: Id }, null>
  /** `position`: 0 the old place, 1 the head, 2 the tail of the queue. */
  'POST /api/staffApplet/room/cancelCircleCard': Call<
    { position: number; rollPass: number; staffId: Id; companeGroupList: Id[] },
    null
  >
  'POST /api/staffApplet/room/staffCancelReservation': Call<{ staffId: Id }, null>

  /** `bellsType` 0: a place in the queue is chosen when a suspension ends; 1: the rotations that have passed. */
  'POST /api/staffApplet/room/getCompaneConfigInfo': Call<object, { bellsType: Id }>
  'GET /api/staffApplet/room/getCreateInfo': Call<{ staffId: Id }, Suspension>

  'POST /api/staffApplet/customerWait/getStaffLeaveGroup': Call<
    { customerCount: number; groupId?: Id; staffCode?: string | null; sex?: number | null },
    StaffLeaveGroup[]
  >
}
