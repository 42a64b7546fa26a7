import { roomStates, same } from '@contract'
import { listOf } from '../core/params'
import { refuse } from '../core/refusal'
import type { Floor } from '../floor/changes'
import { find, findIn, ofStore } from '../world'
import { roomState, tagsIn } from '../world/derive'
import type { HandTag, Room } from '../world/entities'
import { checkoutOf } from './shapes'

const { free, occupied, toClean, cleaning, repair, reserved, serviceOver } = roomStates

export const hasGuests = (room: Room) => room.status === occupied || room.status === serviceOver

type Place = Pick<Floor, 'world' | 'store'>

export const roomIn = ({ world, store }: Place, id: unknown) => findIn(world.rooms, store, id, '房间')
export const roomsIn = (place: Place, ids: unknown) => listOf(ids).map((id) => roomIn(place, id))

export const roomByCode = ({ world, store }: Place, code: unknown) =>
  ofStore(world.rooms, store).find((room) => same(room.code, code)) ?? refuse('房间不存在')

export const tagsByCode = ({ world, store }: Place, codes: string[]) =>
  codes.map(
    (code) => ofStore(world.handTags, store).find((tag) => tag.code === code) ?? refuse(`手牌${code}不存在`),
  )

/** Refuses to touch a room that has no guests or is being settled. */
export function needGuests(floor: Pick<Floor, 'world' | 'clock'>, room: Room) {
  if (!hasGuests(room)) refuse(`房间${room.code}没有客人`)
  if (checkoutOf(floor, room)) refuse(`房间${room.code}正在结账`)
}

function checkEntry({ world }: Floor, tags: HandTag[]) {
  for (const tag of tags) {
    if (tag.lock) refuse(`手牌${tag.code}正在结账`)
    if (tag.roomId) refuse(`手牌${tag.code}已在房间${find(world.rooms, tag.roomId, '房间').code}`)
  }
}

function enter({ clock }: Floor, room: Room, tags: HandTag[]) {
  for (const tag of tags)
    Object.assign(tag, { status: 1, roomId: room.id, issuedAt: tag.issuedAt ?? clock.now() })
}

interface Arrival {
  tags?: HandTag[]
  card?: string | null
  remark?: string | null
}

/** Guests take a free or reserved room. */
export function openRoom(floor: Floor, room: Room, { tags = [], card, remark }: Arrival = {}) {
  const { clock, staff, changed } = floor
  if (room.status !== free && room.status !== reserved) refuse(`房间${room.code}不是空闲房`)
  checkEntry(floor, tags)
  const now = clock.now()
  Object.assign(room, {
    status: occupied,
    since: now,
    openTime: now,
    openStaffId: staff.id,
    guests: Math.max(tags.length, 1),
    booking: undefined,
    remark: remark ?? '',
    cards: card ? [card] : [],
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
    tag.roomId = undefined
    room.guests = Math.max(room.guests - 1, 0)
    changed.rooms.add(room)
  }
}

/** Free, to clean, being cleaned, under repair: whoever holds the right decides, as long as nobody has taken the room. */
export function setStatus({ clock, changed }: Floor, room: Room, status: number, remark: string) {
  const states: number[] = [free, toClean, cleaning, repair]
  if (!states.includes(status)) refuse('房态有误')
  if (!states.includes(roomState(room, clock.now()))) refuse(`房间${room.code}正在使用`)
  Object.assign(room, { status, since: clock.now(), remark })
  changed.rooms.add(room)
}

export function setRest(floor: Floor, room: Room, resting: boolean) {
  needGuests(floor, room)
  room.restingSince = resting ? (room.restingSince ?? floor.clock.now()) : undefined
  floor.changed.rooms.add(room)
}

export function callWaiter({ world, clock, changed }: Floor, room: Room) {
  if (!hasGuests(room)) refuse(`房间${room.code}没有客人`)
  const { id: roomId, storeId } = room
  world.calls.push({
    id: world.newId(),
    storeId,
    roomId,
    waiter: true,
    text: '呼叫服务员',
    createdAt: clock.now(),
  })
  changed.rooms.add(room)
}

export function handleCalls({ world, clock, changed }: Floor, room: Room) {
  for (const call of world.calls) if (call.roomId === room.id) call.handledAt ??= clock.now()
  changed.rooms.add(room)
}

/** Holds a free room for guests, or changes for how long and by whom a reserved one is held. */
export function book(floor: Floor, room: Room, from: number, endTime: number, saleId: unknown) {
  const { world, store, clock, changed } = floor
  if (roomState(room, clock.now()) !== from)
    refuse(from === reserved ? `房间${room.code}没有预订` : `房间${room.code}不是空闲房`)
  if (!(endTime > clock.now())) refuse('保留时间已过')
  const sale = findIn(world.staff, store, saleId, '员工')
  Object.assign(room, { status: reserved, booking: { endTime, saleId: sale.id } })
  if (from === free) room.since = clock.now()
  changed.rooms.add(room)
}

export function cancelBooking({ clock, changed }: Floor, room: Room) {
  if (roomState(room, clock.now()) !== reserved) refuse(`房间${room.code}没有预订`)
  Object.assign(room, { status: free, since: clock.now(), booking: undefined })
  changed.rooms.add(room)
}
