import { read, readOrEmpty, write, type Id } from './base'

/** A room in a list to pick from. */
export interface RoomEntry {
  id: Id
  roomCode: string
}

export interface RoomRemark extends RoomEntry {
  remark: string
}

/** An open call from a room. */
export interface RoomCallEntry {
  id: Id
  /** What was called for, and how many of it. */
  serviceName: string
  count: number
  callBy: string
  /** Minutes since the call. */
  callWaitTime: number | null
}

/** Filters the calls. An empty text doesn't filter. */
export interface CallQuery {
  /** The page, from 1. */
  offset: number
  size: number
  /** 0 open, 1 handled. */
  status: number
  roomCode: string
  startCallTime: string
  endCallTime: string
  handCode: string
}

export interface Cleaning {
  roomCode: string
  roomTypeName: string
  bedNumber: number
  startTime: string
  endTime: string
  commission: number
}

/** A room whose guests are expected to leave. */
export interface RoomLeave {
  roomTypeName: string
  /** The position of its type among the store's room types, from 0. */
  type: number
  roomCode: string
  roomName: string
  /** Minutes until they leave, negative when they should have. */
  leaveMin: number
  bedNumber: number
  /** Minutes since they came. */
  entryMin: number
}

/** "YYYY-MM-DD HH:mm:ss"; both ends belong to it. */
type Times = { startTime: string; endTime: string }

/** Remarks, calls, cleaning, joined rooms and expected departures. */
export const roomUpkeepApi = {
  /** `roomCodes` holds codes joined by ",". Returns a record for each room, also if its remark is empty. */
  'POST /api/staffApplet/room/getRoomRemark': read<{ roomCodes: string }, RoomRemark[]>('FORM', []),
  'POST /api/staffApplet/room/updateRemark': write<['guests', 'record'], RoomRemark, null>('JSON'),

  'POST /api/staffApplet/call/page': readOrEmpty<CallQuery, { list: RoomCallEntry[] }>('JSON', { list: [] }),
  'POST /api/staffApplet/call/handle': write<'nothing', { ids: Id[] }, null>('JSON'),

  'GET /api/staffApplet/room/getClearList': readOrEmpty<
    object,
    { waitList: RoomEntry[]; cleaningList: RoomEntry[] }
  >('JSON', { waitList: [], cleaningList: [] }),
  /** Begins a cleaning, or ends the one that has begun. `errMsg` says which. */
  'POST /api/staffApplet/room/clearRoom': write<'cleaning', { roomId: Id }, null>('FORM'),
  /** Counts the cleanings that the person has ended. */
  'POST /api/staffApplet/room/getRoomCleanSummaryInfo': readOrEmpty<
    Times,
    { countCommission: number; roomNum: number; bedNum: number }
  >('JSON', { countCommission: 0, roomNum: 0, bedNum: 0 }),
  'POST /api/staffApplet/room/getRoomCleanInfoList': readOrEmpty<Times, { list: Cleaning[] }>('JSON', {
    list: [],
  }),

  /** Returns the groups of joined rooms, each with its ids and codes joined by ",". */
  'POST /api/staffApplet/room/getLinkRoomList': read<object, { roomId: string; roomCode: string }[]>(
    'FORM',
    [],
  ),
  /** Returns the rooms with guests that are in no group. */
  'POST /api/staffApplet/room/getRoomForGuest': read<object, RoomEntry[]>('FORM', []),
  /** `type` is 0 to join and 1 to split rooms; `roomId` holds ids joined by ",". */
  'POST /api/staffApplet/room/settingLinkRoom': write<'guests', { type: 0 | 1; roomId: string }, null>(
    'FORM',
  ),

  /** Returns the rooms in the order in which they become free. */
  'POST /api/staffApplet/customerWait/pageRoomLeave': read<
    { roomCode: string | null; roomTypeId: Id | null; bedNumber: number | null },
    RoomLeave[]
  >('JSON', []),
  'POST /api/staffAppletCommon/getRoomTypeList': read<object, { id: Id; roomTypeName: string }[]>('FORM', []),
  'POST /api/staffAppletCommon/getBedNumberList': read<object, number[]>('FORM', []),
}
