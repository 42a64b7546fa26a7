import {
  bookingStates,
  clockTypes,
  storeEvents,
  workStates,
  type CustomerIn,
  type RegisterForm,
} from '@contract'
import dayjs from 'dayjs'
import { listOf, recordsOf, textOf, wholeOf, type Received } from '../core/params'
import { refuse } from '../core/refusal'
import { MINUTE } from '../core/time'
import { findIn, type Item, type Reservation, type Staff } from '../world'
import { bookedUntil, bookingOf, bookingsOf, bookingState, clockOf, isWorking, turnOf } from '../world/derive'
import { assign, technician } from './clocks'
import type { Floor } from './floor'
import { groupsWith } from './queues'
import { openRoom, roomIn } from './rooms'

const { expected, arrived, cancelled } = bookingStates
const MOST_GUESTS = 99
const MOST_MINUTES = 99_999

const shortTime = (at: number) => dayjs(at).format('MM-DD HH:mm')

function within(value: unknown, least: number, most: number, what: string) {
  const number = wholeOf(value)
  return number >= least && number <= most ? number : refuse(`${what}有误`)
}

/** The technicians that a phone has named, each once. */
function techniciansOf(floor: Floor, staffs: unknown) {
  const ids = recordsOf(staffs as { staffId?: unknown }[]).map(({ staffId }) => staffId)
  return listOf(ids).map((id) => technician(floor, id))
}

const groupFor = (floor: Floor, staff: Staff, item: Item) =>
  groupsWith(floor, staff.id).find(({ itemIds }) => itemIds.includes(item.id)) ??
  refuse(`技师${staff.cardNo}不能做${item.name}`)

/** True if this person sold, took or serves the booking. */
export const hasPartIn = ({ saleId, receptionId, staffIds }: Reservation, staff: Staff) =>
  [saleId, receptionId, ...staffIds].includes(staff.id)

/** A booking that this person may still decide on. */
export function openBooking({ world, store, time, staff }: Floor, id: unknown) {
  const booking = findIn(world.reservations, store, id, '预约')
  if (!hasPartIn(booking, staff)) refuse('只能操作自己的预约')
  if (booking.status === arrived) refuse('该预约已入客')
  if (booking.status === cancelled) refuse('该预约已取消')
  if (bookingState(booking, time.now()) !== expected) refuse('该预约已过保留时间')
  return booking
}

function change({ changed }: Floor, booking: Reservation, to: Partial<Reservation>) {
  Object.assign(booking, to)
  for (const id of booking.staffIds) changed.technicians.add(id)
}

/** Refuses a booking whose keep time is over already: no list would show it. */
function checkKept({ time }: Floor, booking: Reservation) {
  if (bookingState(booking, time.now()) !== expected) refuse('保留时间已过')
}

function checkNoOverlap({ world, time }: Floor, booking: Reservation, staff: Staff) {
  const other = bookingsOf(world, staff.id, time.now()).find(
    (one) => one.comingAt < bookedUntil(world, booking) && booking.comingAt < bookedUntil(world, one),
  )
  if (other) refuse(`技师${staff.cardNo}在${shortTime(other.comingAt)}已有预约`)
}

/** Books technicians for guests who are to come. Whoever takes the booking counts as the person who received them. */
export function bookTechnicians(floor: Floor, form: Received<RegisterForm>) {
  const { world, store, time, staff, changed } = floor
  const technicians = techniciansOf(floor, form.staffs)
  if (!technicians.length) refuse('请选择预约技师')
  const item = form.itemId ? findIn(world.items, store, form.itemId, '项目') : undefined
  const booking: Reservation = {
    id: 0,
    storeId: store.id,
    guest: textOf(form.people).trim(),
    phone: textOf(form.phone).trim(),
    people: within(form.peopleNum, 1, MOST_GUESTS, '来宾人数'),
    comingAt: dayjs(textOf(form.comingTime)).valueOf() || refuse('预计抵达时间有误'),
    beforeMinutes: within(form.beforeTime, 0, MOST_MINUTES, '提前时间'),
    keepMinutes: within(form.keepTime, 0, MOST_MINUTES, '保留时间'),
    staffIds: technicians.map(({ id }) => id),
    itemId: item?.id,
    saleId: findIn(world.staff, store, form.saleId, '员工').id,
    receptionId: staff.id,
    status: expected,
    createdAt: time.now(),
  }
  checkKept(floor, booking)
  for (const one of technicians) {
    if (one.workStatus === workStates.onLeave && booking.comingAt < (one.leaveUntil ?? Infinity))
      refuse(`技师${one.cardNo}请假中`)
    if (item) groupFor(floor, one, item)
    checkNoOverlap(floor, booking, one)
  }

  world.reservations.push(booking)
  change(floor, booking, { id: world.newId() })
  const content = [`${booking.guest || '客人'}预约${shortTime(booking.comingAt)}到店`]
  if (item) content.push(`项目：${item.name}`)
  for (const { id: staffId } of technicians)
    changed.notices.push({
      staffId,
      title: '预约提醒',
      content: content.join('，'),
      event: storeEvents.booked,
    })
}

export function setKeepTime(floor: Floor, booking: Reservation, minutes: unknown) {
  const keepMinutes = within(minutes, 0, MOST_MINUTES, '保留时间')
  const keptUntil = booking.comingAt + keepMinutes * MINUTE
  for (const staffId of booking.staffIds) {
    const next = bookingsOf(floor.world, staffId, floor.time.now()).find(
      (one) => one.comingAt > booking.comingAt,
    )
    if (next && keptUntil > next.comingAt)
      refuse(`技师${technician(floor, staffId).cardNo}在${shortTime(next.comingAt)}已有预约`)
  }
  checkKept(floor, { ...booking, keepMinutes })
  change(floor, booking, { keepMinutes })
}

export const callOff = (floor: Floor, booking: Reservation) => change(floor, booking, { status: cancelled })

/** Refuses a technician who can't go to these guests now. */
function checkAvailable({ world, time }: Floor, booking: Reservation, staff: Staff) {
  const heldFor = bookingOf(world, staff.id, time.now())
  if (clockOf(world, staff.id)) refuse(`技师${staff.cardNo}正在上钟`)
  if (heldFor && heldFor !== booking) refuse(`技师${staff.cardNo}已被其他客人预约`)
  // Technicians who have suspended themselves still serve the guests who booked them.
  if (turnOf(world, staff.id)?.suspendedAt && heldFor !== booking) refuse(`技师${staff.cardNo}已停牌`)
  if (!isWorking(staff)) refuse(`技师${staff.cardNo}不在班`)
}

/**
 * The guests of a booking have come, however early. They take a room, and either all chosen technicians go there or
 * none.
 */
export function receive(floor: Floor, booking: Reservation, form: Received<CustomerIn>) {
  const technicians = techniciansOf(floor, form.staffs)
  if (!technicians.length) refuse('请至少选择一个技师')
  const item = findIn(floor.world.items, floor.store, form.itemId, '项目')
  const room = roomIn(floor, form.roomId)
  for (const staff of technicians) checkAvailable(floor, booking, staff)
  const going = technicians.map((staff) => ({ staff, group: groupFor(floor, staff, item) }))

  openRoom(floor, room)
  Object.assign(room, { guests: booking.people, openStaffId: booking.receptionId })
  change(floor, booking, { status: arrived })
  for (const { staff } of going) turnOf(floor.world, staff.id)!.suspendedAt = undefined
  const clock = { room, item, clockType: clockTypes.booked, overtime: false, saleId: booking.saleId }
  for (const one of going) assign(floor, { ...clock, ...one })
}

/**
 * A dispatch doesn't name the booking it is for. If a technician who is held by one is sent on a booked clock, its
 * guests count as arrived.
 */
export function honourBooking(floor: Floor, staff: Staff, clockType: number) {
  const booking = clockType === clockTypes.booked && bookingOf(floor.world, staff.id, floor.time.now())
  if (booking) change(floor, booking, { status: arrived })
}
