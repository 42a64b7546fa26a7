import { errCodes, handStates, hasGuests, roomStates, serviceStates } from '@contract'
import { refuse } from '../core/refusal'
import { roomDue } from '../ledger/openBills'
import { find, type HandTag, type Lock, type Room } from '../world'
import { clocksIn, consumedBy, isBilledByTime, roomState, tagsIn, tagsOf, waitingIn } from '../world/derive'
import { closeRoomBill } from './bills'
import { endClock } from './clocks'
import type { Floor } from './floor'
import { leaveParty } from './joining'
import { needGuests } from './rooms'

/** The fields of a room without guests. */
const EMPTY = {
  guests: 0,
  openTime: undefined,
  openStaffId: undefined,
  restingSince: undefined,
  billing: undefined,
  lock: undefined,
  remark: '',
} satisfies Partial<Room>

function leave(floor: Floor, room: Room) {
  const { world, time } = floor
  leaveParty(floor, room)
  for (const clock of world.clocks) if (clock.roomId === room.id) clock.leftAt ??= time.now()
  world.bindings = world.bindings.filter((binding) => binding.roomId !== room.id)
  for (const tag of world.handTags) if (tag.leftRoomId === room.id) tag.leftRoomId = undefined
  Object.assign(room, EMPTY, { status: roomStates.toClean, since: time.now(), cards: [] })
}

/** The guests move to a free room, with everything that belongs to them. */
export function changeRoom(floor: Floor, from: Room, to: Room) {
  const { world, changed } = floor
  needGuests(floor, from)
  if (isBilledByTime(from, floor.time.now())) refuse('房间计费中，不能换房')
  if (roomState(to, floor.time.now()) !== roomStates.free) refuse(`房间${to.code}不是空闲房`)
  const { status, since, guests, openTime, openStaffId, restingSince, joined, remark, cards } = from
  Object.assign(to, { status, since, guests, openTime, openStaffId, restingSince, joined, remark, cards })
  for (const clock of clocksIn(world, from)) {
    clock.roomId = to.id
    changed.service(clock)
  }
  for (const order of consumedBy(world, { rooms: [from] }).orders)
    if (order.roomId === from.id) order.roomId = to.id
  for (const tag of tagsOf(world, from)) tag[tag.roomId ? 'roomId' : 'leftRoomId'] = to.id
  for (const call of world.calls) if (call.roomId === from.id && !call.handledAt) call.roomId = to.id
  for (const wait of waitingIn(world, from.storeId)) if (wait.roomId === from.id) wait.roomId = to.id
  for (const binding of world.bindings) if (binding.roomId === from.id) binding.roomId = to.id
  leave(floor, from)
  changed.rooms.add(from).add(to)
}

/** Returns what must end before a room's last guests can leave, apart from their bill. */
export function whatKeeps({ world, time }: Pick<Floor, 'world' | 'time'>, room: Room) {
  if (isBilledByTime(room, time.now())) return `房间${room.code}计费未结束`
  const waiting = clocksIn(world, room).find((one) => one.serviceStatus === serviceStates.notReported)
  return waiting && `技师${find(world.staff, waiting.staffId, '技师').cardNo}未报钟`
}

/** The guests leave for good. Services that still run for them end. */
export function vacate(floor: Floor, rooms: Room[]) {
  const { world, time, changed } = floor
  for (const room of rooms) {
    needGuests(floor, room)
    const reason = whatKeeps(floor, room)
    if (reason) refuse(`${reason}，不能退房`)
    if (roomDue(world, room) > 0) refuse('房间有未结账单，请先结账', errCodes.unpaidBill)
  }
  const now = time.now()
  for (const room of rooms) {
    for (const one of clocksIn(world, room))
      if (one.serviceStatus === serviceStates.inService) endClock(floor, one)
    closeRoomBill(floor, room)
    for (const tag of tagsIn(world, room)) tag.roomId = undefined
    for (const call of world.calls) if (call.roomId === room.id) call.handledAt ??= now
    for (const wait of world.waiting) if (wait.roomId === room.id) wait.doneAt ??= now
    leave(floor, room)
    changed.rooms.add(room)
  }
}

/**
 * Vacates the changed rooms whose last guests have moved on to another one. Nobody would do it later: their tags lead to
 * the other room.
 */
export function vacateLeftRooms(floor: Floor) {
  const { world, time, changed } = floor
  const isLeft = (room: Room) =>
    hasGuests(room) &&
    !room.guests &&
    !room.lock &&
    !isBilledByTime(room, time.now()) &&
    !tagsOf(world, room).length &&
    !clocksIn(world, room).length
  vacate(floor, [...changed.rooms].filter(isLeft))
}

/** A checkout locks what it settles, so that nobody changes it meanwhile. Whoever holds the lock already may go on. */
function lock(floor: Floor, held: (Room | HandTag)[]) {
  const { staff, time } = floor
  for (const one of held) if (one.lock && one.lock.staffId !== staff.id) refuse(`${one.code}正在由他人结账`)
  const mine: Lock = { staffId: staff.id, since: time.now() }
  for (const one of held) one.lock ??= mine
}

/** Releases the person's own locks; with `byHand`, also those of others. */
function unlock({ staff }: Floor, held: (Room | HandTag)[], byHand: boolean) {
  for (const one of held) if (byHand || one.lock?.staffId === staff.id) one.lock = undefined
}

export function lockRooms(floor: Floor, rooms: Room[]) {
  for (const room of rooms) if (!hasGuests(room)) refuse(`房间${room.code}没有客人`)
  lock(floor, rooms)
  for (const room of rooms) floor.changed.rooms.add(room)
}

export function unlockRooms(floor: Floor, rooms: Room[], byHand = false) {
  unlock(floor, rooms, byHand)
  for (const room of rooms) floor.changed.rooms.add(room)
}

function tagsChanged({ world, changed }: Floor, tags: HandTag[]) {
  for (const tag of tags) {
    if (tag.status) tag.status = tag.lock ? handStates.locked : handStates.inUse
    if (tag.roomId) changed.rooms.add(find(world.rooms, tag.roomId, '房间'))
  }
}

export function lockTags(floor: Floor, tags: HandTag[]) {
  for (const tag of tags) if (!tag.status) refuse(`手牌${tag.code}没有客人`)
  lock(floor, tags)
  tagsChanged(floor, tags)
}

export function unlockTags(floor: Floor, tags: HandTag[], byHand = false) {
  unlock(floor, tags, byHand)
  tagsChanged(floor, tags)
}
