import type { Id } from './base'

/** A message of a store's live link: what has changed, and its new record. */
export interface SocketFrame {
  code: number
  data?: unknown
}

/** A link's path is this, then the store's id, "-" and the person's id. */
export const LIVE_PATH = '/newWs/staffWs/'
export const livePathOf = (storeId: Id, personId: Id) => `${LIVE_PATH}${storeId}-${personId}`

/** The only text that a phone sends over the link. The backend replies with `frameCodes.heartbeatReply`. */
export const HEARTBEAT = 'heartbeat'

export const frameCodes = {
  heartbeatReply: 120,
  /** `data.groupList` holds a `QueueMove` for every changed technician. */
  techniciansChanged: 1000,
  /** `data` is the room's new `RoomTile`. */
  roomChanged: 1100,
  /** Without `data`: the technicians have to be loaded again. */
  reloadTechnicians: 1211,
} as const

/** A backend may use any of these codes for a changed room; boards treat them alike. */
export const isRoomFrame = (code: number) => (code >= 1100 && code <= 1130) || code === 1137
/** The same for changed technicians. */
export const isTechnicianFrame = (code: number) =>
  (code >= 1000 && code <= 1021) || code === 1201 || code === 1202
