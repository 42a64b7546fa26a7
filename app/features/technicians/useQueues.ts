import { same, type Id, type QueueGroup, type QueueMove, type TechQueueEntry } from '@contract'
import { shallowReactive, shallowRef } from 'vue'
import { useRedraw } from '@/features/boards/redraw'
import { aged, moved, tileId, type BoardGroup, type Seat } from './queue'

/** The queues of a board, and what is drawn of them: a load at once, frames and minutes a few tiles at a time. */
export function useQueues() {
  /** As they are. Moves count seats, so each is made here as it comes. */
  let queues: BoardGroup[] = []
  /** The order that is drawn. */
  const groups = shallowRef(queues)
  /** By `tileId`, with the minute that each stands at: a frame replaces one entry, and only its tile draws again. */
  const tiles = shallowReactive(new Map<string, Seat & { now: number }>())

  const redraw = useRedraw<Seat>((id, news) => {
    const seat = news ?? tiles.get(id)
    if (seat) tiles.set(id, { ...seat, now: Date.now() })
    groups.value = queues
  })
  const seatsOf = (id: Id) => queues.find(({ groupId }) => same(groupId, id))?.seats ?? []

  /** The technician as their tile shows them. */
  function techOn(id: string) {
    const tile = tiles.get(id)
    return tile && aged(tile, tile.now)
  }

  /** Technicians who are on the board already stay until their group has answered. */
  function setGroups(list: QueueGroup[]) {
    groups.value = queues = list.map((group) => ({ ...group, seats: seatsOf(group.groupId) }))
  }

  /** `movesSince` came while the list was on its way, and may be newer. */
  function setQueue(groupId: Id, list: TechQueueEntry[], movesSince: QueueMove[]) {
    const now = Date.now()
    const seats = list.map((tech) => ({ tech, since: now }))
    queues = queues.map((group) => (same(group.groupId, groupId) ? { ...group, seats } : group))
    for (const move of movesSince) if (same(move.groupId, groupId)) queues = moved(queues, move, now)
    for (const seat of seatsOf(groupId)) {
      const id = tileId(groupId, seat.tech.id)
      redraw.drop(id)
      // Most of a reload is what the board shows already.
      if (JSON.stringify(techOn(id)) !== JSON.stringify(aged(seat, now))) tiles.set(id, { ...seat, now })
    }
    groups.value = queues
  }

  function move(one: QueueMove) {
    const { staffId } = one.companeStaff
    queues = moved(queues, one, Date.now())
    const seat = seatsOf(one.groupId).find(({ tech }) => same(tech.id, staffId))
    if (seat) redraw.change(tileId(one.groupId, staffId), seat)
  }

  function age() {
    for (const [id, { tech }] of tiles) if (tech.companeRoom || tech.time) redraw.age(id)
  }

  /** Takes everybody off the board. */
  function clear() {
    groups.value = queues = queues.map((group) => ({ ...group, seats: [] }))
    tiles.clear()
  }

  return { groups, techOn, setGroups, setQueue, move, age, clear }
}
