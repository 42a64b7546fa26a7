import type { Call, Flag, Id } from './base'
import type { HandTag } from './rooms'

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
  clockType1?: string | null
  groupId: Id
  saleId?: Id | null
  saleCardNo?: string | null
  handId?: Id | null
  handCode?: string | null
  /** When the technician was dispatched, "YYYY-MM-DD HH:mm:ss". */
  createTime: string
  /** Minutes since then, while the service isn't reported. */
  distanceMin?: number | null
  /** Minutes left; negative when over time. Live frames always have it. */
  remainingTime?: number | null
}

export interface GroupItem {
  id: Id
  itemCode: string
  name: string
  price: number
  /** Minutes. */
  round: number
  /** What an added clock costs and lasts. */
  plusPrice?: number
  plusRound?: number
  /** Host and path without a scheme; empty when there is no picture. */
  mainPicture: string
  storeId: Id
  /** Only in the items configured for technicians. */
  typeName?: string
  /** Shared by all stores of the chain. */
  isChain?: Flag
}

/** A category with its items. */
export interface ItemCategory {
  id: Id
  label: string
  children: GroupItem[]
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

export interface ClocksApi {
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
      itemList?: (GroupItem & { checked?: boolean; select?: number })[]
    },
    null
  >

  'POST /api/staffApplet/room/getCurrentAndFreeHand': Call<{ roomId: Id }, HandTag[]>
  /** With `model` 1 a flat list; without it the items stand below their categories. */
  'POST /api/staffAppletCommon/getItemListByConfig': Call<
    { staffIdList: Id[]; isOpen: boolean; clockType: Id; model?: number },
    GroupItem[] | { itemTreeByType: ItemCategory[] }
  >
}
