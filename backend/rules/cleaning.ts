import { roomStates } from '@contract'
import { refuse } from '../core/refusal'
import { booksOf } from '../ledger/books'
import type { Room } from '../world'
import type { Floor } from './floor'
import { setStatus } from './rooms'

/** What a cleaned room earns, in yuan. */
export const CLEANING_PAY = 5

/** Does the next step: begins the cleaning of a dirty room, or ends it; whoever ends it earns by it. */
export function clean(floor: Floor, room: Room): 'begun' | 'ended' {
  const { world, store, time, staff } = floor
  if (room.status === roomStates.toClean) {
    setStatus(floor, room, roomStates.cleaning, '')
    return 'begun'
  }
  if (room.status !== roomStates.cleaning) refuse(`房间${room.code}不需要打扫`)
  booksOf(world, store).enter('tasks', {
    id: world.newId(),
    kind: 'cleaning',
    staffId: staff.id,
    roomId: room.id,
    startedAt: room.since,
    doneAt: time.now(),
    money: CLEANING_PAY,
  })
  setStatus(floor, room, roomStates.free, '')
  return 'ended'
}
