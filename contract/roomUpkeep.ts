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

/** Which calls; the empty text means any. */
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
  /** The place of its type among the store's, from 0. */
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

/** What is kept of rooms beside their guests' services: remarks, calls, cleaning, joined rooms, expected departures. */
export interface RoomUpkeepApi {
  /** Codes joined by ","; a record for each, with an empty remark too. */
  'POST /api/staffApplet/room/getRoomRemark': Call<{ roomCodes: string }, RoomRemark[]>
  'POST /api/staffApplet/room/updateRemark': Call<RoomRemark, null>

  'POST /api/staffApplet/call/page': Call<CallQuery, { list: RoomCallEntry[] }>
  'POST /api/staffApplet/call/handle': Call<{ ids: Id[] }, null>

  'GET /api/staffApplet/room/getClearList': Call<object, { waitList: RoomEntry[]; cleaningList: RoomEntry[] }>
  /** One step: it begins a cleaning, or ends the one that has begun. `errMsg` says which. */
  'POST /api/staffApplet/room/clearRoom': Call<{ roomId: Id }, null>
  /** The cleanings that the asking person has ended. */
  'POST /api/staffApplet/room/getRoomCleanSummaryInfo': Call<
    Times,
    { countCommission: number; roomNum: number; bedNum: number }
  >
  'POST /api/staffApplet/room/getRoomCleanInfoList': Call<Times, { list: Cleaning[] }>

  /** The groups of joined rooms, each with its ids and its codes joined by ",". */
  'POST /api/staffApplet/room/getLinkRoomList': Call<object, { roomId: string; roomCode: string }[]>
  /** Taken rooms that are in no group. */
  'POST /api/staffApplet/room/getRoomForGuest': Call<object, RoomEntry[]>
  /** `type` 0 joins, 1 splits; ids joined by ",". */
  'POST /api/staffApplet/room/settingLinkRoom': Call<{ type: 0 | 1; roomId: string }, null>

  /** The soonest first. */
  'POST /api/staffApplet/customerWait/pageRoomLeave': Call<
    { roomCode: string | null; roomTypeId: Id | null; bedNumber: number | null },
    RoomLeave[]
  >
  'POST /api/staffAppletCommon/getRoomTypeList': Call<object, { id: Id; roomTypeName: string }[]>
  'POST /api/staffAppletCommon/getBedNumberList': Call<object, number[]>
}
