import { clockTypes, errCodes, roomStates, same, serviceStates, storeEvents } from '@contract'
import { refuse } from '../core/refusal'
import { MINUTE } from '../core/time'
import { booksOf } from '../ledger/books'
import {
  find,
  findIn,
  type HandTag,
  type Item,
  type QueueGroup,
  type Room,
  type ServiceClock,
  type Staff,
} from '../world'
import { bookingsOf, clockOf, groupOf, hasTags, isTechnician, tagsIn } from '../world/derive'
import type { Floor, Place, Scene } from './floor'
import { groupsWith, moveSeat } from './queues'
import { handIn, needGuests, openRoom, tagsByCode } from './rooms'

const { notReported, inService, finished } = serviceStates
const { added, outside } = clockTypes

export const technician = ({ world, store }: Place, staffId: unknown) =>
  findIn(world.staff.filter(isTechnician), store, staffId, '技师')

/** Returns a clock that somebody wants to change. Refuses it unless it is still its technician's current one. */
export function runningClock({ world, store }: Place, id: unknown, errCode?: number) {
  const clock = findIn(world.clocks, store, id, '钟')
  if (clock.serviceStatus === finished) refuse('该钟已下钟', errCode)
  if (clockOf(world, clock.staffId) !== clock) refuse('该钟已有变动，请刷新后再试', errCode)
  return clock
}

/** The running clocks of a technician: the first one and those that were added to it. */
export const chainOf = ({ world }: Place, staffId: number) =>
  world.clocks.filter((clock) => clock.staffId === staffId && clock.serviceStatus !== finished)

const roomOf = ({ world }: Place, clock: ServiceClock) => find(world.rooms, clock.roomId, '房间')

/**
 * The tag of a clock's guest. The guest may have left the clock's room during the service, so look for the tag
 * everywhere.
 */
const tagOf = ({ world }: Place, clock: ServiceClock) => world.handTags.find(({ id }) => id === clock.handId)

/** Refuses to touch a clock whose bill is being settled. */
function needOpenBill(place: Place, clock: ServiceClock) {
  needGuests(place, roomOf(place, clock))
  const tag = tagOf(place, clock)
  if (tag?.lock) refuse(`手牌${tag.code}正在结账`)
}

/** Reports a changed clock, with its room and the room on whose bill it is. */
function noteChange(floor: Floor, clock: ServiceClock) {
  const roomIds = [clock.roomId, tagOf(floor, clock)?.roomId]
  floor.changed.service(clock, ...floor.world.rooms.filter(({ id }) => roomIds.includes(id)))
}

const isPaid = ({ world, store }: Place, clock: ServiceClock) => booksOf(world, store).isPaid(clock)

/** The price and the minutes of an item for this kind of clock. */
export const termsOf = (item: Item, clockType: number) =>
  clockType === added
    ? { minutes: item.plusMinutes, price: item.plusPrice }
    : { minutes: item.minutes, price: item.price }

export const endOf = ({ startedAt, minutes }: ServiceClock) => startedAt! + minutes * MINUTE

export interface Assignment {
  staff: Staff
  room: Room
  item: Item
  group: QueueGroup
  clockType: number
  clockType1?: number
  overtime: boolean
  saleId: number
}

/** The fields of a clock that change when another technician takes it over. */
function assigned(floor: Floor, { staff, room, item, group, ...rest }: Assignment) {
  const { time, changed } = floor
  changed.notices.push({
    staffId: staff.id,
    title: '上钟提醒',
    content: `请到${room.code}房间，项目：${item.name}`,
    event: storeEvents.dispatched,
  })
  return {
    ...rest,
    ...termsOf(item, rest.clockType),
    staffId: staff.id,
    roomId: room.id,
    itemId: item.id,
    groupId: group.id,
    serviceStatus: notReported,
    createdAt: time.now(),
    startedAt: undefined,
  }
}

/** Sends a technician to a room. A guest who waited there for them, or for anybody, stops waiting. */
export function assign(floor: Floor, assignment: Assignment) {
  const { world, time, store, changed } = floor
  const { staff, room } = assignment
  const fresh: ServiceClock = {
    id: world.newId(),
    storeId: store.id,
    receptionId: room.openStaffId,
    ...assigned(floor, assignment),
  }
  world.clocks.push(fresh)
  const wait = world.waiting.find(
    ({ roomId, doneAt, staffId, itemId }) =>
      roomId === room.id &&
      !doneAt &&
      (staffId ? staffId === staff.id : assignment.group.itemIds.includes(itemId)),
  )
  if (wait) wait.doneAt = time.now()
  changed.service(fresh, room)
  return fresh
}

/**
 * Another technician takes over a clock; the former one is free again and keeps their place in the queue. The clock's
 * seller stays the same.
 */
export function replace(floor: Floor, clock: ServiceClock, assignment: Assignment) {
  noteChange(floor, clock)
  Object.assign(clock, assigned(floor, assignment), { saleId: clock.saleId })
  noteChange(floor, clock)
}

/** Refuses to replace a technician who has added clocks: those must be given back first. */
export function checkReplaceable(floor: Floor, clock: ServiceClock) {
  if (clock.clockType === added) refuse('此技师存在加钟项目，请先退掉加钟项目后再更换技师')
  if (isPaid(floor, clock)) refuse('该钟已结账')
  needOpenBill(floor, clock)
}

/** The service begins. In a hand-tag store it goes on a guest's tag, which enters the room if it isn't there. */
export function report(floor: Floor, clock: ServiceClock, handCode: string | null | undefined) {
  const { world, store, changed } = floor
  if (clock.serviceStatus !== notReported) refuse('该技师已报钟')
  const room = roomOf(floor, clock)
  const [tag] = hasTags(store) ? tagsByCode(floor, [handCode || refuse('请先选择一个手牌')]) : []
  if (room.lock ?? tag?.lock) refuse(`房间${room.code}正在结账`)
  if (tag && tag.roomId !== room.id) handIn(floor, room, [tag])
  const item = find(world.items, clock.itemId, '项目')
  Object.assign(clock, {
    ...termsOf(item, clock.clockType),
    serviceStatus: inService,
    startedAt: floor.time.now(),
    handId: tag?.id,
    receptionId: tag?.receptionId ?? clock.receptionId,
  })
  changed.service(clock, room)
}

/**
 * Moves a service from the wrong tag to another, with all clocks that were added to it. The new tag enters the room if
 * it isn't there.
 */
export function replaceTag(floor: Floor, clock: ServiceClock, tag: HandTag) {
  const chain = chainOf(floor, clock.staffId)
  const room = roomOf(floor, clock)
  if (chain.some((one) => isPaid(floor, one))) refuse('该钟已结账，不能更换手牌')
  for (const one of [tagOf(floor, clock), tag]) if (one?.lock) refuse(`手牌${one.code}正在结账`)
  if (tag.roomId !== room.id) handIn(floor, room, [tag])
  noteChange(floor, clock)
  for (const one of chain) Object.assign(one, { handId: tag.id, receptionId: tag.receptionId })
}

/** Refuses clocks that can't be added to a service. */
export function checkAddable(floor: Scene, clock: ServiceClock, item: Item, count: number) {
  const { world } = floor
  const refused = (message: string) => refuse(message, errCodes.operationRefused)
  if (!(Number.isInteger(count) && count > 0 && count < 100)) refused('加钟数量有误')
  if (clock.serviceStatus !== inService) refused('技师还未报钟')
  if (!groupsWith(floor, clock.staffId).some((group) => group.itemIds.includes(item.id)))
    refused('技师不能做该项目')
  needOpenBill(floor, clock)
  const endsAt = endOf(clock) + count * item.plusMinutes * MINUTE
  const [booking] = bookingsOf(world, clock.staffId, floor.time.now())
  const heldFrom = booking && booking.comingAt - booking.beforeMinutes * MINUTE
  if (heldFrom && heldFrom < endsAt)
    refuse(`技师有预约，${floor.time.text(heldFrom).slice(11, 16)}起不能加钟`, errCodes.addClockRefused)
}

/** Adds clocks to a running service; they follow one another without a break. */
export function addClocks(floor: Floor, clock: ServiceClock, item: Item, count: number) {
  checkAddable(floor, clock, item, count)
  const { world, store } = floor
  const terms = termsOf(item, added)
  let startsAt = endOf(clock)
  let parentId = clock.id
  for (let i = 0; i < count; i++) {
    const more: ServiceClock = {
      ...clock,
      ...terms,
      id: world.newId(),
      itemId: item.id,
      groupId: groupOf(world, item.id)?.id ?? clock.groupId,
      clockType: added,
      clockType1: undefined,
      createdAt: floor.time.now(),
      startedAt: startsAt,
      storeId: store.id,
      parentId,
    }
    world.clocks.push(more)
    parentId = more.id
    startsAt += terms.minutes * MINUTE
  }
  noteChange(floor, clock)
}

/** The service is over, with all that was added to it. The technician goes to the tail of the queue. */
export function endClock(floor: Floor, clock: ServiceClock) {
  const { world, changed } = floor
  if (clock.serviceStatus !== inService) refuse('技师还未报钟')
  const chain = chainOf(floor, clock.staffId)
  const endedAt = floor.time.now()
  for (const one of chain) {
    // An added clock may not have begun yet.
    const startedAt = Math.min(one.startedAt!, endedAt)
    Object.assign(one, { serviceStatus: finished, startedAt, endedAt })
  }
  const { clockType, groupId } = chain[0]!
  if (clockType !== outside)
    moveSeat(floor, find(world.queueGroups, groupId, '排钟分组'), clock.staffId, Infinity)
  changed.service(clock, roomOf(floor, clock))
}

/** The guest doesn't want the clock: it is taken off the bill, and the technician keeps their place in the queue. */
export function giveBack(floor: Floor, staffId: number) {
  const { world } = floor
  const clock = clockOf(world, staffId) ?? refuse('技师没有在上钟')
  if (isPaid(floor, clock)) refuse('该钟已结账，不能退钟')
  needOpenBill(floor, clock)
  const books = booksOf(world, floor.store)
  books.enter('refunds', ...books.linesOf([clock], []))
  world.clocks = world.clocks.filter((one) => one !== clock)
  noteChange(floor, clock)
}

export function changeItem(floor: Floor, clock: ServiceClock, from: unknown, item: Item) {
  if (!same(clock.itemId, from)) refuse('项目已被更换，请刷新后再试')
  if (isPaid(floor, clock)) refuse('该钟已结账，不能更换项目')
  const groups = groupsWith(floor, clock.staffId).filter((group) => group.itemIds.includes(item.id))
  const group = groups.find(({ id }) => id === clock.groupId) ?? groups[0] ?? refuse('技师不能做该项目')
  needOpenBill(floor, clock)
  Object.assign(clock, termsOf(item, clock.clockType), { itemId: item.id, groupId: group.id })
  noteChange(floor, clock)
}

/** Makes sure that somebody can change into a room: a free one is opened. */
function enterRoom(floor: Floor, from: Room, to: Room) {
  const { free, reserved } = roomStates
  if (from === to) refuse('房间没有变化')
  needGuests(floor, from)
  if (to.status === free || to.status === reserved) openRoom(floor, to)
  else needGuests(floor, to)
}

function move(floor: Floor, clocks: ServiceClock[], from: Room, to: Room) {
  for (const clock of clocks) {
    // A guest may have stepped out during the service, so the clock isn't always in `from`.
    floor.changed.service(clock, roomOf(floor, clock))
    clock.roomId = to.id
  }
  floor.changed.rooms.add(from).add(to)
}

/** A technician goes on in another room. */
export function moveTechnician(floor: Floor, staffId: number, fromCode: unknown, to: Room) {
  const [clock, ...added] = chainOf(floor, staffId)
  if (!clock) return refuse('技师没有在上钟')
  const from = roomOf(floor, clock)
  if (!same(from.code, fromCode)) refuse('技师已不在该房间')
  enterRoom(floor, from, to)
  move(floor, [clock, ...added], from, to)
}

/** A guest moves to another room with their tag; the technicians who serve them go along. */
export function moveTag(floor: Floor, tag: HandTag, to: Room) {
  const { world } = floor
  const from = world.rooms.find((room) => room.id === tag.roomId) ?? refuse(`手牌${tag.code}不在房间里`)
  enterRoom(floor, from, to)
  tag.roomId = to.id
  from.guests = Math.max(from.guests - 1, 0)
  const running = world.clocks.filter((one) => one.handId === tag.id && one.serviceStatus !== finished)
  move(floor, running, from, to)
  to.guests = Math.max(to.guests, tagsIn(world, to).length)
}
