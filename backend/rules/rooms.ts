import { handStates, hasGuests, roomStates, same, serviceStates } from '@contract'
import { listOf } from '../core/params'
import { refuse } from '../core/refusal'
import { booksOf } from '../ledger/books'
import { find, findIn, ofStore, type Call, type HandTag, type Room } from '../world'
import { checkoutOf, clocksIn, heldFor, roomState, tagsIn } from '../world/derive'
import { handleCall } from './calls'
import type { Floor, Place } from './floor'

const { free, occupied, toClean, cleaning, repair, reserved, serviceOver } = roomStates

export const roomIn = ({ world, store }: Place, id: unknown) => findIn(world.rooms, store, id, '房间')
export const roomsIn = (place: Place, ids: unknown) => listOf(ids).map((id) => roomIn(place, id))

export const roomByCode = ({ world, store }: Place, code: unknown) =>
  ofStore(world.rooms, store).find((room) => same(room.code, code)) ?? refuse('房间不存在')

export const tagsByCode = ({ world, store }: Place, codes: string[]) =>
  codes.map(
    (code) => ofStore(world.handTags, store).find((tag) => tag.code === code) ?? refuse(`手牌${code}不存在`),
  )

/** Refuses to touch a room that has no guests or is being settled. */
export function needGuests(floor: Pick<Floor, 'world'>, room: Room) {
  if (!hasGuests(room)) refuse(`房间${room.code}没有客人`)
  if (checkoutOf(floor.world, room)) refuse(`房间${room.code}正在结账`)
}

function checkEntry({ world }: Floor, tags: HandTag[]) {
  for (const tag of tags) {
    if (tag.lock) refuse(`手牌${tag.code}正在结账`)
    if (tag.roomId) refuse(`手牌${tag.code}已在房间${find(world.rooms, tag.roomId, '房间').code}`)
  }
}

/**
 * Puts tags into a room. A free tag counts as issued by that, and as received by whoever received the room's guests.
 */
function enter({ world, time, staff, changed }: Floor, room: Room, tags: HandTag[]) {
  for (const tag of tags) {
    for (const left of world.rooms) if (left.id === tag.leftRoomId) changed.rooms.add(left)
    Object.assign(tag, { status: handStates.inUse, roomId: room.id, leftRoomId: undefined })
    tag.issuedAt ??= time.now()
    tag.receptionId ??= room.openStaffId ?? staff.id
  }
}

/** Returns a room card's number. It is either typed in, or found by the inner code that a reader gives. */
const cardNumber = ({ world, store }: Place, given: string) =>
  ofStore(world.roomCards, store).find(({ code }) => code === given)?.number ?? given

interface Arrival {
  tags?: HandTag[]
  card?: string | null
  remark?: string | null
}

/** What a reservation earns when its guests take the room, in yuan. */
export const HOLD_COMMISSION = 10

/** When guests take a reserved room, the person who reserved it earns a commission. */
function creditHold({ world, store, time }: Floor, room: Room) {
  const hold = heldFor(room, time.now())
  if (!hold) return
  booksOf(world, store).enter('tasks', {
    id: world.newId(),
    kind: 'booking',
    staffId: hold.saleId,
    doneAt: time.now(),
    money: HOLD_COMMISSION,
    roomId: room.id,
  })
}

/** Guests take a free or reserved room. */
export function openRoom(floor: Floor, room: Room, { tags = [], card, remark }: Arrival = {}) {
  const { time, staff, changed } = floor
  if (room.status !== free && room.status !== reserved) refuse(`房间${room.code}不是空闲房`)
  checkEntry(floor, tags)
  creditHold(floor, room)
  const now = time.now()
  Object.assign(room, {
    status: occupied,
    since: now,
    openTime: now,
    openStaffId: staff.id,
    guests: Math.max(tags.length, 1),
    booking: undefined,
    remark: remark ?? '',
    cards: card ? [cardNumber(floor, card)] : [],
  })
  enter(floor, room, tags)
  changed.rooms.add(room)
}

export function handIn(floor: Floor, room: Room, tags: HandTag[]) {
  needGuests(floor, room)
  checkEntry(floor, tags)
  enter(floor, room, tags)
  room.guests = Math.max(room.guests, tagsIn(floor.world, room).length)
  floor.changed.rooms.add(room)
}

/** Guests leave their room and keep their tags. */
export function handOut(floor: Floor, tags: HandTag[]) {
  const { world, changed } = floor
  const roomOf = (tag: HandTag) =>
    world.rooms.find((room) => room.id === tag.roomId) ?? refuse(`手牌${tag.code}不在房间里`)
  for (const tag of tags) needGuests(floor, roomOf(tag))
  for (const tag of tags) {
    const room = roomOf(tag)
    Object.assign(tag, { roomId: undefined, leftRoomId: room.id })
    room.guests = Math.max(room.guests - 1, 0)
    changed.rooms.add(room)
  }
}

/**
 * Sets a room to free, to clean, being cleaned or under repair. Anybody with the right may do so, as long as nobody has
 * taken the room.
 */
export function setStatus({ time, changed }: Floor, room: Room, status: number, remark: string) {
  const states: number[] = [free, toClean, cleaning, repair]
  if (!states.includes(status)) refuse('房态有误')
  if (!states.includes(roomState(room, time.now()))) refuse(`房间${room.code}正在使用`)
  Object.assign(room, { status, since: time.now(), remark })
  changed.rooms.add(room)
}

export function setRest(floor: Floor, room: Room, resting: boolean) {
  needGuests(floor, room)
  room.restingSince = resting ? (room.restingSince ?? floor.time.now()) : undefined
  floor.changed.rooms.add(room)
}

export function callWaiter({ world, time, staff, changed }: Floor, room: Room) {
  if (!hasGuests(room)) refuse(`房间${room.code}没有客人`)
  const { id: roomId, storeId } = room
  world.calls.push({
    id: world.newId(),
    storeId,
    roomId,
    waiter: true,
    text: '呼叫服务员',
    count: 1,
    callerId: staff.id,
    createdAt: time.now(),
  })
  changed.rooms.add(room)
}

export function handleSomeCalls(floor: Floor, calls: Call[]) {
  for (const call of calls) handleCall(floor, call)
}

export function handleCalls(floor: Floor, room: Room) {
  const calls = floor.world.calls.filter(({ roomId }) => roomId === room.id)
  handleSomeCalls(floor, calls)
  floor.changed.rooms.add(room)
}

export function setRemark(floor: Floor, room: Room, remark: string) {
  needGuests(floor, room)
  room.remark = remark
  floor.changed.rooms.add(room)
}

/** Reserves a free room for guests, or changes how long a reserved one is held and by whom. */
export function book(floor: Floor, room: Room, from: number, endTime: number, saleId: unknown) {
  const { world, store, time, changed } = floor
  if (roomState(room, time.now()) !== from)
    refuse(from === reserved ? `房间${room.code}没有预订` : `房间${room.code}不是空闲房`)
  if (!(endTime > time.now())) refuse('保留时间已过')
  const sale = findIn(world.staff, store, saleId, '员工')
  Object.assign(room, { status: reserved, booking: { endTime, saleId: sale.id } })
  if (from === free) room.since = time.now()
  changed.rooms.add(room)
}

export function cancelBooking({ time, changed }: Floor, room: Room) {
  if (roomState(room, time.now()) !== reserved) refuse(`房间${room.code}没有预订`)
  Object.assign(room, { status: free, since: time.now(), booking: undefined })
  changed.rooms.add(room)
}

/** A room's service is over once the last of its clocks has ended, and goes on if another begins. */
export function settlePhases({ world, time, changed }: Floor) {
  for (const room of changed.rooms) {
    if (!hasGuests(room)) continue
    const clocks = clocksIn(world, room)
    const isOver = clocks.length && clocks.every((one) => one.serviceStatus === serviceStates.finished)
    const status = isOver ? serviceOver : occupied
    if (status !== room.status) Object.assign(room, { status, since: time.now() })
  }
}
