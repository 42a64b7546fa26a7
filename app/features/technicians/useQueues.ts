import { same, type Id, type QueueGroup, type QueueMove, type TechQueueEntry } from '@contract'
import { shallowReactive, shallowRef } from 'vue'
import { useRedraw } from '@/features/boardParts/redraw'
import { aged, moved, tileId, type BoardGroup, type Seat } from './queue'

/** A move shifts every tile behind it: that is work enough for one frame of the screen. */
const AT_A_TIME = 1

/** The queues of a board: a load is drawn at once, moves and minutes one after the other. */
export function useQueues() {
  /** Who stands where. */
  const groups = shallowRef<BoardGroup[]>([])
  /**
   * By `tileId`, with the time up to which each counts its minutes. A move replaces one entry, and only its tile draws
   * again.
   */
  const tiles = shallowReactive(new Map<string, Seat & { now: number }>())
  /**
   * The moves that wait to be drawn, with their groups. Each has a number of its own: a later move of the same technician
   * doesn't replace it, because the seats that it names are counted after the earlier one.
   */
  const waiting = new Map<string, Id>()
  let moves = 0

  const redraw = useRedraw<{ move: QueueMove; at: number }>((id, news) => {
    waiting.delete(id)
    const seat = news ? makeMove(news.move, news.at) : tiles.get(id)
    if (seat) put(seat)
  }, AT_A_TIME)
  const seatsOf = (id: Id) => groups.value.find(({ groupId }) => same(groupId, id))?.seats ?? []

  /** Returns the new seat. */
  function makeMove(move: QueueMove, at: number) {
    const id = tileId(move.groupId, move.companeStaff.staffId)
    groups.value = moved(groups.value, move, at)
    return seatsOf(move.groupId).find((seat) => seat.id === id)
  }

  /** Returns the technician as their tile shows them. */
  function techOn(id: string) {
    const tile = tiles.get(id)
    return tile && aged(tile, tile.now)
  }

  /** Most of a reload is what the board shows already, and isn't drawn again. */
  function put(seat: Seat) {
    const now = Date.now()
    if (JSON.stringify(techOn(seat.id)) !== JSON.stringify(aged(seat, now)))
      tiles.set(seat.id, { ...seat, now })
  }

  /** Technicians who are on the board already stay until their group has been loaded. */
  function setGroups(list: (QueueGroup & { groupId: Id })[]) {
    groups.value = list.map((group) => ({ ...group, seats: seatsOf(group.groupId) }))
  }

  /**
   * `movesSince` came while the list was on its way and may be newer, so they are made again. All other moves that wait
   * are older.
   */
  function setQueue(groupId: Id, list: TechQueueEntry[], movesSince: QueueMove[] = []) {
    for (const [id, group] of waiting) {
      if (!same(group, groupId)) continue
      waiting.delete(id)
      redraw.drop(id)
    }
    const now = Date.now()
    const seats = list.map((tech) => ({ id: tileId(groupId, tech.id), tech, since: now }))
    groups.value = groups.value.map((group) => (same(group.groupId, groupId) ? { ...group, seats } : group))
    for (const move of movesSince) if (same(move.groupId, groupId)) makeMove(move, now)
    for (const seat of seatsOf(groupId)) put(seat)
  }

  function move(move: QueueMove) {
    const id = `move ${++moves}`
    waiting.set(id, move.groupId)
    redraw.change(id, { move, at: Date.now() })
  }

  function age() {
    for (const [id, { tech }] of tiles) if (tech.companeRoom || tech.time) redraw.age(id)
  }

  /** Takes everybody off the board. */
  function clear() {
    for (const { groupId } of groups.value) setQueue(groupId, [])
    tiles.clear()
  }

  return { groups, techOn, setGroups, setQueue, move, age, clear }
}
