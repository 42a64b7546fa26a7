import {
  same,
  serviceStates,
  techStates,
  type CompaneRoom,
  type Id,
  type RoomWorkItem,
  type TechQueueEntry,
} from '@contract'

/**
 * A technician's clock as the user saw it. A room's `RoomWorkItem` is one together with that room's id and code, and so
 * is a `CompaneRoom` together with the technician's name and how far the service is.
 */
export interface Clock
  extends
    Pick<CompaneRoom, (keyof CompaneRoom & keyof RoomWorkItem) | 'roomId' | 'roomCode'>,
    Partial<Pick<CompaneRoom, 'itemCode' | 'itemType' | 'groupId'>> {
  /** The technician's. */
  name: string
  /** See `serviceStates`. */
  serviceStatus: Id
  /** The kind of clock in the technician's record in the queue, if this clock was read from there. */
  queuedAs?: Id | null
}

/** The clock of a technician in the queue. */
export const clockOf = ({ companeRoom, staffName, status, clockType }: TechQueueEntry): Clock | null =>
  companeRoom
    ? {
        ...companeRoom,
        name: staffName,
        serviceStatus: same(status, techStates.dispatched)
          ? serviceStates.notReported
          : serviceStates.inService,
        queuedAs: clockType,
      }
    : null

/** What is read of a clock before and after an operation. */
export type ClockNow = Pick<RoomWorkItem, 'id' | 'staffId' | 'itemId' | 'handCode'> & {
  serviceStatus: Id
  addClockList?: unknown[] | null
}

export const entryOf = <Entry extends { id: Id }>({ id }: { id: Id }, inRoom: Entry[]) =>
  inRoom.find((one) => same(one.id, id))

/**
 * True if the clock is still as the user saw it, and its technician is still on it, not on one that was added. `inRoom`
 * holds the present clocks of its room.
 */
export function isUnchanged(clock: ClockNow, inRoom: ClockNow[]) {
  const now = entryOf(clock, inRoom)
  if (!now || now.addClockList?.length) return false
  const fields = ['staffId', 'itemId', 'serviceStatus', 'handCode'] as const
  return fields.every((field) => String(now[field] ?? '') === String(clock[field] ?? ''))
}

/** Somebody else has ended, moved or given away a clock since the user saw it. */
export const CLOCK_CHANGED = '技师的钟已变化，请重新选择操作'
