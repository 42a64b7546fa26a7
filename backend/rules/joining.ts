import { refuse } from '../core/refusal'
import { ofStore, type Room } from '../world'
import type { Floor, Place } from './floor'
import { needGuests } from './rooms'

/** The rooms that are joined with this one, including itself. */
const partyOf = ({ world, store }: Place, room: Room) =>
  room.joined ? ofStore(world.rooms, store).filter((one) => one.joined === room.joined) : [room]

/** The rooms that are settled together with this one, including itself: they share a room card or are joined. */
export function settledWith(place: Place, room: Room) {
  const party = partyOf(place, room)
  return ofStore(place.world.rooms, place.store).filter(
    (one) => party.includes(one) || one.cards.some((card) => room.cards.includes(card)),
  )
}

/** A store's groups of joined rooms. */
export const parties = (place: Place) =>
  ofStore(place.world.rooms, place.store)
    .map((room) => ({ room, party: partyOf(place, room) }))
    .filter(({ room, party }) => room.joined && party[0] === room)
    .map(({ party }) => party)

/**
 * Joined rooms are settled together, so a request must name all rooms of every group that it changes: nobody gets into
 * a party unseen.
 */
function needWholeParties(floor: Floor, rooms: Room[]) {
  for (const room of rooms) {
    needGuests(floor, room)
    if (partyOf(floor, room).some((one) => !rooms.includes(one))) refuse(`房间${room.code}的联房已变化`)
  }
}

/** Joins rooms into a group with the lowest free number. */
export function join(floor: Floor, rooms: Room[]) {
  if (rooms.length < 2) refuse('合并的房间必须多个')
  needWholeParties(floor, rooms)
  const others = ofStore(floor.world.rooms, floor.store).filter((room) => !rooms.includes(room))
  let number = 1
  while (others.some(({ joined }) => joined === number)) number++
  for (const room of rooms) {
    room.joined = number
    floor.changed.rooms.add(room)
  }
}

export function split(floor: Floor, rooms: Room[]) {
  if (!rooms.length) refuse('请选择拆分的联房')
  for (const room of rooms) if (!room.joined) refuse(`房间${room.code}没有联房`)
  needWholeParties(floor, rooms)
  for (const room of rooms) {
    room.joined = undefined
    floor.changed.rooms.add(room)
  }
}

/** Takes a room out of its group when its guests have gone. If only one room is left there, the group ends. */
export function leaveParty(floor: Floor, room: Room) {
  const others = partyOf(floor, room).filter((one) => one !== room)
  room.joined = undefined
  for (const other of others) {
    if (others.length === 1) other.joined = undefined
    floor.changed.rooms.add(other)
  }
}
