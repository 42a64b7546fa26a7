import { read, readOrEmpty, write, type Flag, type Id } from './base'

/** The kinds of lines. */
export const lineTypes = { service: 1, goods: 2 } as const

/** Whether a service counts as overtime. */
export const overtimeChoices = { asItFalls: 0, no: 1, yes: 2 } as const

/**
 * Where lines are booked: on a room or, in a hand-tag store, on a tag. If the tag is in no room, the room's fields
 * are empty.
 */
export interface OrderPlace {
  roomId: Id
  roomCode: string
  handId?: Id | null
  handCode?: string | null
}

/** Goods or a service to be booked. */
export interface ConsumptionLine extends OrderPlace {
  itemId: Id
  itemName: string
  /** See `lineTypes`. Goods and services may have the same id. */
  itemType: number
  number: number
  /** The price of one. The backend uses it only for goods at the day's price, and sets all others itself. */
  price: number | string

  /** These are copied from the catalogue. */
  itemCode?: string | null
  mainPicture?: string
  round?: number | null
  plusPrice?: number
  plusRound?: number
  isSeasonalGood?: boolean
  isChain?: boolean

  /** Only for a service: who performs it, and on which kind of clock (see `clockTypes`). */
  technicianId?: Id | null
  technicianCode?: string | null
  clockType?: Id | null
  clockActive?: string
  /** Set if the technician is sent and reports the clock. Otherwise the service is only charged. */
  isDispatch?: Flag
  /** See `overtimeChoices`. */
  isWork?: Id
  /** The job number that was typed or picked. */
  cardNo?: string

  /** The seller; by default the person who orders. */
  saleId?: Id | null
  saleCode?: string
  saleName?: string
  roomName?: string
  /** 1 if the line is ticked in the cart. */
  select?: number

  /** No page sets these. */
  serialCode?: null
  receptionId?: null
  receptionCode?: null
  receptionRoyalty?: number
  discountId?: null
  discountRate?: number
  isGive?: boolean
  isOvertime?: boolean
}

/** Something that can be called for to a room, free of charge. */
export interface CallService {
  id: Id
  serviceName: string
  /** Pictures: host and path without a scheme. */
  appletImg: string
  mainPicture?: string
}

export interface CallType {
  id: Id
  typeCode: string
  typeName: string
  children: CallService[]
}

export interface CalledService extends Partial<CallService> {
  serviceId: Id
  serviceName: string
  count: number
}

export interface NewCall {
  roomId: Id
  roomCode: string
  type: 0
  callServiceList: CalledService[]
  /** Printed on the ticket. */
  remark: string
}

export interface RoomArea {
  id: Id
  roomAreaName: string
}

export const orderingApi = {
  /** Books all lines or none. The ticket with the `remark` is printed on this floor and in this area. */
  'POST /api/staffApplet/room/batchCreate': write<
    'guests' | 'room' | 'tags',
    { createList: ConsumptionLine[]; remark: string; localFloorNum: number | ''; localAreaId: Id },
    null
  >('JSON'),
  'GET /api/roomArea/getList': read<object, RoomArea[]>('FORM', []),

  'POST /api/staffApplet/call/getTreeByFreeType': readOrEmpty<object, { freeTreeByType: CallType[] }>(
    'FORM',
    {
      freeTreeByType: [{ children: [] }],
    },
  ),
  'POST /api/staffApplet/call/create': write<'guests', NewCall, null>('JSON'),
}
