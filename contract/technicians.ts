import { read, readOrEmpty, write, type Flag, type Id } from './base'
import type { CompaneRoom } from './clocks'

/** A technician's state in the queue. */
export const techStates = { free: 0, serving: 1, booked: 2, suspended: 3, dispatched: 4 } as const
export const techStateNames: Record<string, string> = {
  [techStates.free]: '空闲',
  [techStates.serving]: '上钟',
  [techStates.booked]: '预约',
  [techStates.suspended]: '停牌',
  [techStates.dispatched]: '未报',
}

/** Whether a technician is at work. */
export const workStates = { onDuty: 1, offDuty: 2, overtime: 3, onLeave: 4, onBreak: 5 } as const
/** The names of the kinds of leave. Any other kind is shown as `anyLeave`. */
export const leaveNames: Record<string, string> = { 1: '休息假', 2: '事假', 3: '病假', 4: '临时假' }
export const anyLeave = '请假'

/** The fields that a technician of a queue has both in lists and in live frames. Codes are text. */
interface Queued {
  /** "1" male, else female. */
  sex: string
  /** See `techStates`. */
  status: string
  /** Takes part in the rotation. */
  isCompane?: Flag | null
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
  /** The tile has the mark "停". */
  isStopCard?: Flag | null
  /** A reservation made ahead holds the technician. */
  isPreReservation?: Flag | null
  companeRoom?: CompaneRoom | null
}

/** A technician of a queue group, as its list gives them. */
export interface TechQueueEntry extends Queued {
  /** The staff id. */
  id: Id
  /** Job number. */
  code: string
  staffName: string
  /** The name of the shift. */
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

/** A queue group as the board's counts give it. The entry without an id stands for all groups. */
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
  /** See `techStates`; empty for all states. */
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
  }
  /**
   * Today's clocks in the group by kind. `jialun` to `jiafei` count added clocks by the kind of the clock that they
   * extended.
   */
  lun: number
  dian: number
  jia: number
  yue: number
  feilun: number
  /** How often the rotation has passed the technician over. */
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
  /** 1 for a man, any other value for a woman. */
  sex: number
  clockType: number
  /** Minutes left on the clock. */
  remainMin: number
  /** The technician is set aside for a waiting party. */
  isPre: Flag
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

/** What a store asks when a suspension ends: the place in the queue, or how many rotations have passed. */
export const bellsTypes = { place: 0, rotations: 1 } as const
/** Where a technician returns to: their old place, the head or the tail of the queue. */
export const queuePlaces = { former: 0, head: 1, tail: 2 } as const

export const techniciansApi = {
  'POST /api/staffApplet/room/getStaffStateGroupCount': readOrEmpty<
    { status: Id; groupId: Id; storeId?: Id },
    { statusList: StateEntry[]; groupList: QueueGroup[] }
  >('JSON', { statusList: [], groupList: [] }),
  /** `id` is a state, see `techStates`. */
  'POST /api/staffApplet/room/getStaffListByGroupId': read<
    { id: Id; groupId: Id; roomTypeId: Id; storeId: Id },
    TechQueueEntry[]
  >('JSON', []),
  'GET /api/staffApplet/room/getDetail': read<{ staffId: Id; groupId: Id }, StaffDetail>('FORM', {
    reservationList: [],
    staffGroupItem: [{ items: [] }],
  }),

  'GET /api/staffApplet/room/circleCard': write<'nothing', { staffId: Id }, null>('FORM'),
  /** For `position` see `queuePlaces`. */
  'POST /api/staffApplet/room/cancelCircleCard': write<
    'nothing',
    { position: number; rollPass: number; staffId: Id; companeGroupList: Id[] },
    null
  >('JSON'),
  'POST /api/staffApplet/room/staffCancelReservation': write<'booking', { staffId: Id }, null>('FORM'),

  /** See `bellsTypes`. */
  'POST /api/staffApplet/room/getCompaneConfigInfo': readOrEmpty<object, { bellsType?: Id }>('FORM'),
  'GET /api/staffApplet/room/getCreateInfo': read<{ staffId: Id }, Suspension>('FORM', {
    companeGroupDTOS: [],
  }),

  'POST /api/staffApplet/customerWait/getStaffLeaveGroup': read<
    { customerCount: number; groupId?: Id; staffCode?: string | null; sex?: number | null },
    StaffLeaveGroup[]
  >('JSON', [{ staffList: [] }]),
}
