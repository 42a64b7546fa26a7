import type { Call, Id } from './base'
import type { GroupItem } from './clocks'
import type { NamedGroup } from './technicians'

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
  staffPOS: { cardNo: string; sex: string; isPreReservation: Id }[]
  estimateWait: number
}

export interface DispatchApi {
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
}
