import { read, write, type Flag, type Id } from './base'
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

/** What a dispatch does: it replaces a technician, sends some to a room, or also opens the room. */
export const dispatchTypes = { replace: 0, send: 1, openAndSend: 2 } as const

/** Which technicians the guests want. */
export interface DispatchWish {
  itemId: Id
  saleCode: string
  roomCode: string
  roomId: Id
  groupId: Id
  serviceStatus: null
  errorMsg: string
  /** The job numbers of the technicians whom the guests name, joined by "/". */
  cardNo: string
  /** The kind of clock of the named technicians, "1" to "5"; empty if nobody is named. */
  clockType: string
  clockType1: Id
  rollType: string
  /** How many technicians are wanted from the rotation: women, men, and of either sex. */
  lunRoyaltyWomen: number
  lunRoyaltyMan: number
  lunRoyaltyAll: number
  /** One field for each `clockType` from 1 to 5. The one that belongs to the chosen kind repeats `cardNo`. */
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
  /** See `dispatchTypes`. */
  type?: number
}

/**
 * How many of the wanted technicians aren't free now. The named ones among them stand in `staffPOS` and also count in
 * `woman` or `man`.
 */
export interface DispatchCheck {
  woman: number
  man: number
  unlimited: number
  staffPOS: { cardNo: string; sex: string; isPreReservation: Flag }[]
  estimateWait: number
}

export const dispatchApi = {
  'POST /api/staffApplet/room/getGroupItemList': read<object, ItemGroup[]>('FORM', [{ children: [] }]),
  'POST /api/staffApplet/room/getItemStaffList': read<
    { groupId: Id; itemId: Id; status: number },
    DispatchStaff[]
  >('JSON', []),
  'POST /api/staffApplet/room/replaceStaff': write<
    'clock',
    { companeRoomId: Id; rollType: string; dispatchTechnicianRO: DispatchWish },
    null
  >('JSON'),
  'POST /api/staffApplet/room/checkDispatchTechnician': read<DispatchWish, DispatchCheck>('JSON', {
    staffPOS: [],
  }),
  'POST /api/staffApplet/room/dispatchTechnician': write<'room', DispatchWish, { msg: string }>('JSON'),
}
