import { refuse } from '../core/refusal'
import { findIn } from '../world'
import type { Floor } from './floor'
import { roomIn } from './rooms'

/** Takes a guest off the waiting list. Only the person who put them there may do so. */
export function cancelWait(floor: Floor, id: unknown) {
  const { world, store, time, staff, changed } = floor
  const wait = findIn(world.waiting, store, id, '等待')
  if (wait.saleId !== staff.id) refuse('只能取消自己客人的等待')
  if (wait.doneAt) refuse('该客人已不在等待')
  wait.doneAt = time.now()
  changed.rooms.add(roomIn(floor, wait.roomId))
}
