import { ofStore, type QueueGroup } from '../world'
import type { Floor, Place } from './floor'

export const groupsWith = ({ world, store }: Place, staffId: number) =>
  ofStore(world.queueGroups, store).filter((group) => group.seats.includes(staffId))

/**
 * Gives a technician another place in a queue; one past the end means the tail. Somebody who isn't in the queue doesn't
 * join it.
 */
export function moveSeat(
  { changed }: Pick<Floor, 'changed'>,
  group: QueueGroup,
  staffId: number,
  seat: number,
) {
  if (!group.seats.includes(staffId)) return
  const seats = group.seats.filter((id) => id !== staffId)
  seats.splice(seat, 0, staffId)
  group.seats = seats
  changed.technicians.add(staffId)
  changed.moves.push({ group, staffId, seat: seats.indexOf(staffId) })
}
