import {
  bookingStates,
  roomStates,
  serviceStates,
  staffTypes,
  storeModels,
  techStates,
  workStates,
} from '@contract'
import { MINUTE } from '../core/time'
import type { World } from './index'
import type { Reservation } from './records/guests'
import type { HandTag } from './records/handTags'
import type { Order } from './records/orders'
import type { Room } from './records/rooms'
import type { Staff } from './records/staff'
import type { Store } from './records/stores'
import type { QueueGroup, ServiceClock } from './records/technicians'

/*
 * What can be worked out from the records for a given moment. Every reply uses these functions, so that no two of them
 * disagree.
 */

const { inService, finished } = serviceStates
const { free, serving, booked, suspended, dispatched } = techStates

/** Whether a store's guests carry hand tags. */
export const hasTags = ({ storeModel }: Store) => storeModel === storeModels.handTags

export const isTechnician = ({ staffType }: Staff) => staffType === staffTypes.technician

/** On duty or in overtime. */
export const isWorking = ({ workStatus }: Staff) =>
  workStatus === workStates.onDuty || workStatus === workStates.overtime

/** Whole minutes from now until then; negative when it has passed. */
export const minutesUntil = (then: number, now: number) => Math.ceil((then - now) / MINUTE) || 0

/**
 * Minutes left of a clock, negative if it has run over. If the service hasn't begun yet, all of its minutes are left.
 */
export const minutesLeft = ({ startedAt, minutes }: ServiceClock, now: number) =>
  startedAt === undefined ? minutes : minutesUntil(startedAt + minutes * MINUTE, now)

/** The clock that a technician is serving or was sent to. If clocks were added to it, the last of them. */
export const clockOf = (world: World, staffId: number) =>
  world.clocks.findLast((clock) => clock.staffId === staffId && clock.serviceStatus !== finished)

/** The `status` of a booking at this moment: once its keep time is over, it counts as cancelled. */
export const bookingState = ({ status, comingAt, keepMinutes }: Reservation, now: number) =>
  status === bookingStates.expected && now >= comingAt + keepMinutes * MINUTE
    ? bookingStates.cancelled
    : status

/** When a booked service would end. A booking without an item counts as an hour. */
export const bookedUntil = (world: World, { comingAt, itemId }: Reservation) =>
  comingAt + (world.items.find(({ id }) => id === itemId)?.minutes ?? 60) * MINUTE

/** The bookings of a technician that still stand, the next one first. */
export const bookingsOf = (world: World, staffId: number, now: number) =>
  world.reservations
    .filter(
      (booking) =>
        booking.staffIds.includes(staffId) && bookingState(booking, now) === bookingStates.expected,
    )
    .sort((a, b) => a.comingAt - b.comingAt)

/** 1 for a technician who has a booking ahead, whether or not it holds them yet. */
export const isPreReservation = (world: World, staffId: number, now: number) =>
  bookingsOf(world, staffId, now).length ? 1 : 0

/** The booking that holds a technician at this moment. */
export const bookingOf = (world: World, staffId: number, now: number) =>
  bookingsOf(world, staffId, now).find(
    ({ comingAt, beforeMinutes }) => now >= comingAt - beforeMinutes * MINUTE,
  )

/** See `techStates`. */
export function technicianState(world: World, staffId: number, now: number) {
  const clock = clockOf(world, staffId)
  if (clock) return clock.serviceStatus === inService ? serving : dispatched
  if (bookingOf(world, staffId, now)) return booked
  return turnOf(world, staffId)?.suspendedAt ? suspended : free
}

/**
 * The state under which a technician is counted and listed. Undefined for somebody who is free but not in the rotation.
 */
export function countedState(world: World, staffId: number, now: number) {
  const state = technicianState(world, staffId, now)
  return state === free && !turnOf(world, staffId)?.inRotation ? undefined : state
}

export const turnOf = (world: World, staffId: number) => world.turns.find((turn) => turn.staffId === staffId)

/** The queue group that performs an item. */
export const groupOf = (world: World, itemId: number) =>
  world.queueGroups.find((group) => group.itemIds.includes(itemId))

/** Whether a technician takes turns in a queue group. */
export function inRotation(world: World, group: QueueGroup, staffId: number) {
  const turn = turnOf(world, staffId)
  return !!turn?.inRotation && !turn.awayFrom.includes(group.id)
}

/** The technicians of a queue group who could be sent now, the head of the queue first. */
export const freeSeats = (world: World, group: QueueGroup, now: number) =>
  group.seats.filter((id) => inRotation(world, group, id) && technicianState(world, id, now) === free)

/** Minutes until the first technician of a queue group ends a clock. Undefined if none of them is serving. */
export function nextFree(world: World, group: QueueGroup, now: number) {
  const left = group.seats
    .map((id) => clockOf(world, id))
    .filter((clock) => clock?.serviceStatus === inService)
    .map((clock) => minutesLeft(clock!, now))
  return left.length ? Math.min(...left) : undefined
}

/** The booking that holds a room at this moment. Undefined once the agreed time is over. */
export const heldFor = ({ booking }: Room, now: number) =>
  booking && now < booking.endTime ? booking : undefined

/** See `roomStates`. A reserved room is free again once its booking has run out. */
export const roomState = (room: Room, now: number) =>
  room.status === roomStates.reserved && !heldFor(room, now) ? roomStates.free : room.status

/** Guests who still wait, the longest first. */
export const waitingIn = (world: World, storeId: number) =>
  world.waiting
    .filter((wait) => wait.storeId === storeId && !wait.doneAt)
    .sort((a, b) => a.createdAt - b.createdAt)

export const tagsIn = (world: World, room: Room) => world.handTags.filter((tag) => tag.roomId === room.id)

/** The tags in a room, and those whose guests have only stepped out of it. */
export const tagsOf = (world: World, room: Room) =>
  world.handTags.filter(({ roomId, leftRoomId }) => roomId === room.id || leftRoomId === room.id)

/** The clocks of a room's present guests. A finished clock counts only as long as its guest's tag is in the room. */
export function clocksIn(world: World, room: Room) {
  const hasLeft = ({ handId, serviceStatus }: ServiceClock) =>
    serviceStatus === finished &&
    handId &&
    world.handTags.find((tag) => tag.id === handId)?.roomId !== room.id
  return world.clocks.filter(
    (clock) => clock.roomId === room.id && !clock.leftAt && !clock.closedAt && !hasLeft(clock),
  )
}

/** The clocks on a tag in use. */
export const clocksOn = (world: World, tag: HandTag) =>
  world.clocks.filter((clock) => clock.handId === tag.id && !clock.closedAt)

/** The rooms and tags whose bill is meant. A room's bill includes those of the tags in it. */
export interface Payers {
  rooms?: Room[]
  tags?: HandTag[]
}

/**
 * The clocks and orders of the present guests. Those on a tag stay with the tag, whatever room it was in; the others
 * belong to the room.
 */
export function consumedBy(world: World, { rooms = [], tags = [] }: Payers) {
  const roomIds = new Set<number | undefined>(rooms.map(({ id }) => id))
  const handIds = new Set([...tags, ...rooms.flatMap((room) => tagsIn(world, room))].map(({ id }) => id))
  const isTheirs = ({ roomId, handId, closedAt }: ServiceClock | Order) =>
    !closedAt && (handId ? handIds.has(handId) : roomIds.has(roomId))
  return { clocks: world.clocks.filter(isTheirs), orders: world.orders.filter(isTheirs) }
}

/** The checkout that holds a room. In hand-tag stores it holds the tags in the room instead. */
export const checkoutOf = (world: World, room: Room) =>
  room.lock ?? tagsIn(world, room).find((tag) => tag.lock)?.lock

/** Billing by time ends by itself when the time is over. */
export const isBilledByTime = ({ billing }: Room, now: number) => !!billing && now < billing.endsAt
