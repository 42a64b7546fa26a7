import type { Call, Id } from './base'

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
export interface RoomUpkeepApi {
  /** `roomCodes` holds codes joined by ",". Returns a record for each room, also if its remark is empty. */
  'POST /api/staffApplet/room/getRoomRemark': Call<{ roomCodes: string }, RoomRemark[]>
  'POST /api/staffApplet/room/updateRemark': Call<RoomRemark, null>

  'POST /api/staffApplet/call/page': Call<CallQuery, { list: RoomCallEntry[] }>
  'POST /api/staffApplet/call/handle': Call<{ ids: Id[] }, null>

  'GET /api/staffApplet/room/getClearList': Call<object, { waitList: RoomEntry[]; cleaningList: RoomEntry[] }>
  /** Begins a cleaning, or ends the one that has begun. `errMsg` says which. */
  'POST /api/staffApplet/room/clearRoom': Call<{ roomId: Id }, null>
  /** Counts the cleanings that the person has ended. */
  'POST /api/staffApplet/room/getRoomCleanSummaryInfo': Call<
    Times,
    { countCommission: number; roomNum: number; bedNum: number }
  >
  'POST /api/staffApplet/room/getRoomCleanInfoList': Call<Times, { list: Cleaning[] }>

  /** Returns the groups of joined rooms, each with its ids and codes joined by ",". */
  'POST /api/staffApplet/room/getLinkRoomList': Call<object, { roomId: string; roomCode: string }[]>
  /** Returns the rooms with guests that are in no group. */
  'POST /api/staffApplet/room/getRoomForGuest': Call<object, RoomEntry[]>
  /** `type` is 0 to join and 1 to split rooms; `roomId` holds ids joined by ",". */
  'POST /api/staffApplet/room/settingLinkRoom': Call<{ type: 0 | 1; roomId: string }, null>

  /** Returns the rooms in the order in which they become free. */
  'POST /api/staffApplet/customerWait/pageRoomLeave': Call<
    { roomCode: string | null; roomTypeId: Id | null; bedNumber: number | null },
    RoomLeave[]
  >
  'POST /api/staffAppletCommon/getRoomTypeList': Call<object, { id: Id; roomTypeName: string }[]>
  'POST /api/staffAppletCommon/getBedNumberList': Call<object, number[]>
}
