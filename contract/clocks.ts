import { read, write, type Flag, type Id } from './base'
import type { HandTag } from './rooms'

/** A service clock's kind. */
export const clockTypes = { requested: 1, added: 2, booked: 3, priority: 4, outside: 5, rotation: 6 } as const
/** Each kind's letter on tiles and choices, and its name in lists. */
export const clockKinds: Record<string, { letter: string; name: string }> = {
  [clockTypes.requested]: { letter: '点', name: '点钟' },
  [clockTypes.added]: { letter: '加', name: '加钟' },
  [clockTypes.booked]: { letter: '约', name: '约钟' },
  [clockTypes.priority]: { letter: '优', name: '优轮' },
  [clockTypes.outside]: { letter: '非', name: '非轮' },
  [clockTypes.rotation]: { letter: '轮', name: '轮钟' },
}

/** How far a technician's clock in a room has come. */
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
  /** The name of the item's category. Only `getItemListByConfig` gives it. */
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

/** The start of a service. All but the hand tag repeats the technician's clock. */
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
  /** The guest's tag, in hand-tag stores. */
  handId: Id | null
  handCode: string | null
}

export const clocksApi = {
  'POST /api/staffApplet/room/upClock': write<['clock', 'tags'], UpClock, null>('JSON'),
  'POST /api/staffApplet/room/addClock': write<
    'clock',
    { companeRoomId: Id; addClockNum: number; handCode: string | null; itemId: Id },
    null
  >('FORM'),
  /** `appletType` is 0 if the front desk asks, and 1 if the technician does. */
  'POST /api/staffApplet/room/downClock': write<'clock', { companeId: Id; appletType: number }, null>('FORM'),
  'POST /api/staffApplet/room/downClockSuspension': write<
    'clock',
    { companeId: Id; staffId: Id; appletType: number },
    null
  >('FORM'),
  'POST /api/staffApplet/room/guestBackClock': write<'clock', { staffId: Id; rollType: number }, null>(
    'FORM',
  ),
  'POST /api/staffApplet/room/staffChangeRoom': write<
    ['room', 'clock'],
    { oldRoomCode: string; changeRoomCode: string; staffId: Id },
    null
  >('JSON'),
  'GET /api/staffApplet/room/handChangeRoom': write<
    ['room', 'clock'],
    { handCode: string; changeRoomCode: string },
    null
  >('FORM'),
  'POST /api/staffApplet/room/staffChangeItem': write<
    'clock',
    {
      companeRoomId: Id
      itemId: Id
      changeItemId: Id
      handCode: string | null
      appletType?: number
      /** The fields of the form are sent too. */
      code?: string
      staffName?: string
      itemList?: (GroupItem & { checked?: boolean; select?: number })[]
    },
    null
  >('JSON'),

  'POST /api/staffApplet/room/getCurrentAndFreeHand': read<{ roomId: Id }, HandTag[]>('FORM', []),
  /** Returns a flat list if `model` is 1, else the items by their categories. */
  'POST /api/staffAppletCommon/getItemListByConfig': read<
    { staffIdList: Id[]; isOpen: boolean; clockType: Id; model?: number },
    GroupItem[] | { itemTreeByType: ItemCategory[] }
  >('JSON'),
}
