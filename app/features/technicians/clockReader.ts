import type { Id } from '@contract'
import { readRooms } from '@/features/rooms/operations'
import { entryOf, type ClockNow } from './clock'
import { clocksInRoom } from './requests'

/** A clock, and the room in which the user saw it. */
export interface ClockPlace {
  id: Id
  roomId: Id
}

/** Reads what has become of a clock. */
export interface ClockReader {
  /** Resolves with nothing if the clock is over, was given back or has left its room. */
  read: (clock: ClockPlace) => Promise<ClockNow | undefined>
  /** Whether another clock was added to this one. */
  isExtended: (clock: ClockPlace) => Promise<boolean>
  isInRoom: (clock: ClockPlace, roomCode: string) => Promise<boolean>
}

const read = async (clock: ClockPlace) => entryOf(clock, await clocksInRoom(clock.roomId))

/** For the front desk, which may read every room. */
export const roomReader: ClockReader = {
  read,
  isExtended: async (clock) => !!(await read(clock))?.addClockList?.length,
  async isInRoom({ id }, roomCode) {
    const room = (await readRooms())(roomCode)
    return !!room && !!(await read({ id, roomId: room.id }))
  },
}
