/*
 * Puts together what technicians see of themselves: their state, the running service with the
 * minutes left, the day's clock counts and their places in the queues. `workData` is the whole
 * answer, and the other functions supply its parts. Nothing is stored here; each call derives
 * everything from the world and the current time, so the answer follows any change of a clock,
 * booking or turn.
 */
import { clockKinds, serviceStates, type OwnService, type QueuePlace, type WorkData } from '@contract'
import { MINUTE } from '../../core/time'
import type { StaffContext } from '../../endpoints'
import { linesFrom } from '../../ledger/lines'
import { chainOf, endOf } from '../../rules/clocks'
import { groupsWith } from '../../rules/queues'
import { clockCounts, companeRoom, kindsOf, todaysServices } from '../technicians/shapes'
import { bookingOf, clockOf, minutesLeft, minutesUntil, technicianState, turnOf } from '../../world/derive'

/** The technician's places in the queues. They have none if they aren't at work, or are on their break. */
export const queuePlaces = (context: StaffContext): QueuePlace[] =>
  turnOf(context.world, context.staff.id)?.inRotation
    ? groupsWith(context, context.staff.id).map(({ id, name, seats }) => ({
        id,
        groupName: name,
        sort: seats.indexOf(context.staff.id) + 1,
      }))
    : []

/**
 * The technician's running service. If clocks were added, it began with the first one and ends with the last, which is
 * the one that operations need.
 */
function ownService(context: StaffContext): OwnService | undefined {
  const { world, time, store, staff } = context
  // The clocks of one service in order, with added ones at the end. Without an extension the same
  // clock is both first and last.
  const chain = chainOf(context, staff.id)
  const [first, last] = [chain[0], chain.at(-1)]
  if (!first || !last) return undefined
  const current = companeRoom(context, staff.id)!
  const reception = world.staff.find(({ id }) => id === last.receptionId)
  // Start and creation time come from the first clock; end, price and minutes come from the last
  // alone. With an added clock of 30 minutes, a service from 20:07 to 21:37 has a round of 30, not
  // 90. Both times stay null until the clock concerned has started.
  return {
    clockType: clockKinds[last.clockType]!.name,
    itemName: current.itemName,
    price: last.price,
    round: last.minutes,
    serviceStartTime: first.startedAt ? time.text(first.startedAt) : null,
    serviceEndTime: last.startedAt ? time.text(endOf(last)) : null,
    serviceMoney: linesFrom(world, [last], [])[0]?.fee ?? 0,
    saleCardNo: current.saleCardNo ?? null,
    reception: reception?.name ?? null,
    roomCode: current.roomCode,
    roomName: current.roomName,
    showRoomType: store.settings.showRoomType ?? '',
    companeRoom: { ...current, createTime: time.text(first.createdAt) },
  }
}

/** Minutes until the service ends, or until a booking no longer holds the technician. */
function minutesToGo({ world, time, staff }: StaffContext) {
  const now = time.now()
  const clock = clockOf(world, staff.id)
  // A clock comes before any booking. One that isn't in service yet has no end to count towards,
  // so the result is null and the booking isn't considered.
  if (clock) return clock.serviceStatus === serviceStates.inService ? minutesLeft(clock, now) : null
  const booking = bookingOf(world, staff.id, now)
  // For a booking at 22:00 that is kept for 20 minutes, the answer at 21:35 is 45.
  return booking ? minutesUntil(booking.comingAt + booking.keepMinutes * MINUTE, now) : null
}

export function workData(context: StaffContext): WorkData {
  const { world, time, store, staff } = context
  const turn = turnOf(world, staff.id)
  // A technician without services today has no entry, and the empty list lets the counts be made
  // all the same.
  const today = todaysServices(context, store).get(staff.id) ?? []
  // Without a running service `ownService` returns undefined, and spreading that adds nothing, so
  // `lineUpPO` then has just its first four fields. Without a turn, `isCompane` and `lunguo` are
  // 0.
  return {
    lineUpPO: {
      status: technicianState(world, staff.id, time.now()),
      workStatus: staff.workStatus,
      isCompane: turn?.inRotation ? 1 : 0,
      time: minutesToGo(context),
      ...ownService(context),
    },
    staffPO: {
      staffId: staff.id,
      staffName: staff.name,
      cardNo: staff.cardNo,
      ...clockCounts(kindsOf(today)),
      lunguo: turn?.passed ?? 0,
    },
    groupInfoPOList: queuePlaces(context).map(({ groupName, sort }) => ({
      groupName,
      position: sort,
    })),
  }
}
