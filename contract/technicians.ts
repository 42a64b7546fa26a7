import type { HandTag } from './rooms'
import type { Call, Id } from './index'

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

/** A service clock's kind. */
export const clockTypes = { requested: 1, added: 2, booked: 3, priority: 4, outside: 5, rotation: 6 } as const
/** The kinds' letters on tiles and choices, and their names in lists. */
export const clockKinds: Record<string, { letter: string; name: string }> = {
  1: { letter: '点', name: '点钟' },
  2: { letter: '加', name: '加钟' },
  3: { letter: '约', name: '约钟' },
  4: { letter: '优', name: '优轮' },
  5: { letter: '非', name: '非轮' },
  6: { letter: '轮', name: '轮钟' },
}

/** A technician's clock in a room: dispatched, in service, finished. */
export const serviceStates = { notReported: 0, inService: 1, finished: 2 } as const

/** The clock that a technician serves or has been dispatched to. */
export interface CompaneRoom {
  id: Id
  staffId: Id
  cardNo: string
  roomId: Id
  roomCode: string
  roomName: string
  itemId: Id
  itemCode: string
  itemName: string
  itemType: Id
  /** "1" to "6", see `clockKinds`. */
  clockType: string
  clockType1: string
  groupId: Id
  saleId: Id | null
  saleCardNo: string | null
  handId: Id | null
  handCode: string | null
  /** When the technician was dispatched, "YYYY-MM-DD HH:mm:ss". */
  createTime: string
  /** Minutes since then, while the service isn't reported. */
  distanceMin: number
  /** Minutes left; negative when over time. */
  remainingTime: number
}

/** What both shapes of a queued technician say alike. Codes are text. */
interface Queued {
  /** "1" male, else female. */
  sex: string
  /** See `techStates`. */
  status: string
  /** "1": takes part in the rotation. */
  isCompane: string
  /** See `workStates`. */
  workStatus: string
  workStatusType: Id | null
  staffLeaveTime: string
  /** Today's clocks: rotation, requested, added, booked. */
  lun: number
  dian: number
  jia: number
  yue: number
  clockType: string
  sumClock: number
  isStopCard: number
  isPreReservation: number
  companeRoom: CompaneRoom | null
}

/** A technician of a queue group, as its list gives them. */
export interface TechQueueEntry extends Queued {
  /** Staff id. */
  id: Id
  /** Job number. */
  code: string
  staffName: string
  /** Shift. */
  name: string
  /** Minutes left of the running clock; negative when over time. */
  time: number | null
}

/** The same technician in a live frame. */
export interface CompaneStaff extends Queued {
  staffId: Id
  cardNo: string
  name: string
  shifts: string
}

/** A technician took another seat of a group; seat 0 is the head of the queue. */
export interface QueueMove {
  groupId: Id
  seatIndex: number
  companeStaff: CompaneStaff
}

/** Queue groups: `name` in the board's counts, where the one without an id is all of them; `groupName` elsewhere. */
export interface QueueGroup {
  groupId: Id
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
  status: string
  name: string
}

export interface StaffDetail {
  detail: {
    id: Id
    cardNo: string
    sex: number
    gradeName: string | null
    workStatus: number
    shiftsName: string | null
    status: number
    roomCode: string | null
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
  distanceMin: number
  roomCode: string | null
  item: { name: string } | null
  reservationList: { startTime: string; endTime: string; itemName: string | null; price: number | null }[]
  staffGroupItem: { groupName: string; items: { name: string }[] }[]
}

export interface GroupItem {
  id: Id
  itemCode: string
  name: string
  price: number
  /** Minutes. */
  round: number
  /** Host and path without a scheme; empty when there is no picture. */
  mainPicture: string
  storeId: Id
  /** Only in the items configured for technicians. */
  typeName?: string
}

export interface ItemGroup extends NamedGroup {
  children: GroupItem[]
}

/** A technician who can be dispatched for an item. */
export interface DispatchStaff {
  staffId: Id
  cardNo: string
  name: string
  sex: string
}

/** A wish for technicians. */
export interface DispatchWish {
  itemId: Id
  saleCode: string
  roomCode: string
  roomId: Id
  groupId: Id
  serviceStatus: null
  errorMsg: string
  /** Named technicians: job numbers joined by "/". */
  cardNo: string
  /** Their kind of clock, "1" to "5"; the empty text when nobody is named. */
  clockType: string
  clockType1: Id
  rollType: string
  /** Technicians wanted from the rotation: women, men, either. */
  lunRoyaltyWomen: number
  lunRoyaltyMan: number
  lunRoyaltyAll: number
  /** `cardNo` stands in the one that belongs to `clockType`: 1, 2, 3, 4, 5. */
  chooseClock: string
  addClock: string
  appointmentClock: string
  firstClock: string
  falseRoll: string
  oldIsOvertime: boolean
  isOvertime: number
  staffROList: DispatchStaff[]
  /** The three counts joined by ",". */
  turnsClock: string
  /** 0 replace, 1 dispatch, 2 dispatch and open the room. */
  type?: number
}

/** What can't be had at once; busy named technicians are counted in the figure of their sex. */
export interface DispatchCheck {
  woman: number
  man: number
  unlimited: number
  staffPOS: { cardNo: string; sex: string; isPreReservation: number }[]
  estimateWait: number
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
  preStaffMin: number | null
  staffList: StaffLeaveEntry[]
}

export interface Suspension {
  staffId: Id
  staffNo: string
  startTime: string
  companeGroupDTOS: NamedGroup[]
}

/** The start of a service, as the technician's clock says it. */
export interface UpClock {
  staffId: Id
  name: string
  cardNo: string
  companeRoomId: Id
  itemId: Id
  itemCode?: string
  itemName: string
  itemType: Id
  roomId: Id
  roomCode: string
  clockType: Id
  clockType1: Id | null
  saleId: Id | null
  saleCardNo: string | null
  /** Hand-tag stores: the guest's tag. */
  handId: Id | null
  handCode: string | null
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

  'POST /api/staffApplet/room/upClock': Call<UpClock, null>
  'POST /api/staffApplet/room/addClock': Call<
    { companeRoomId: Id; addClockNum: number; handCode: string | null; itemId: Id },
    null
  >
  /** `appletType`: 0 the front desk, 1 the technician's own clock. */
  'POST /api/staffApplet/room/downClock': Call<{ companeId: Id; appletType: number }, null>
  'POST /api/staffApplet/room/downClockSuspension': Call<
    { companeId: Id; staffId: Id; appletType: number },
    null
  >
  'POST /api/staffApplet/room/guestBackClock': Call<{ staffId: Id; rollType: number }, null>
  'POST /api/staffApplet/room/staffChangeRoom': Call<
    { oldRoomCode: string; changeRoomCode: string; staffId: Id },
    null
  >
  'GET /api/staffApplet/room/handChangeRoom': Call<{ handCode: string; changeRoomCode: string }, null>
  'POST /api/staffApplet/room/staffChangeItem': Call<
    {
      companeRoomId: Id
      itemId: Id
      changeItemId: Id
      handCode: string | null
      appletType?: number
      /** The form's own fields travel along. */
      code?: string
      staffName?: string
      itemList?: (GroupItem & { checked?: boolean })[]
    },
    null
  >
  'GET /api/staffApplet/room/circleCard': Call<{ staffId: Id }, null>
  /** `position`: 0 the old place, 1 the head, 2 the tail of the queue. */
  'POST /api/staffApplet/room/cancelCircleCard': Call<
    { position: number; rollPass: number; staffId: Id; companeGroupList: Id[] },
    null
  >
  'POST /api/staffApplet/room/staffCancelReservation': Call<{ staffId: Id }, null>

  /** `bellsType` 0: a place in the queue is chosen when a suspension ends; 1: the rotations that have passed. */
  'POST /api/staffApplet/room/getCompaneConfigInfo': Call<object, { bellsType: number }>
  'GET /api/staffApplet/room/getCreateInfo': Call<{ staffId: Id }, Suspension>
  'POST /api/staffApplet/room/getCurrentAndFreeHand': Call<{ roomId: Id }, HandTag[]>
  /** With `model` 1 a flat list; without it the items stand below their categories. */
  'POST /api/staffAppletCommon/getItemListByConfig': Call<
    { staffIdList: Id[]; isOpen: boolean; clockType: Id; model?: number },
    GroupItem[] | { itemTreeByType: { id: Id; name: string; children: GroupItem[] }[] }
  >

  'POST /api/staffApplet/room/getGroupItemList': Call<object, ItemGroup[]>
  'POST /api/staffApplet/room/getItemStaffList': Call<
    { groupId: Id; itemId: Id; status: number },
    DispatchStaff[]
  >
  'POST /api/staffApplet/room/replaceStaff': Call<
    { companeRoomId: Id; rollType: string; dispatchTechnicianRO: DispatchWish },
    null
  >
  'POST /api/staffApplet/room/checkDispatchTechnician': Call<DispatchWish, DispatchCheck>
  'POST /api/staffApplet/room/dispatchTechnician': Call<DispatchWish, { msg: string }>

  'POST /api/staffApplet/customerWait/getStaffLeaveGroup': Call<
    { customerCount: number; groupId?: Id; staffCode?: string | null; sex?: number | null },
    StaffLeaveGroup[]
  >
}
