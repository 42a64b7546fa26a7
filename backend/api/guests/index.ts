/*
 * Answers what staff and owners ask about waiting guests: who waits, for how long already, and how
 * long still. Each request picks a filter, `waits` applies it to the waiting guests of the
 * caller's stores, and `waitEntry` turns each match into a row with its estimate. The counts are
 * lengths of the same lists, so they follow the same filters. Cancelling a wait is the one change
 * made here, and the booking endpoints are merged into the same table.
 */
import { isOn, same, waitEstimates, type WaitEntry } from '@contract'
import { matchesSearch } from '../../core/params'
import type { Time } from '../../core/time'
import { endpoints, storesOf, type EitherContext } from '../../endpoints'
import { change } from '../changes'
import { cancelWait } from '../../rules/waiting'
import { find, type Staff, type Waiting, type World } from '../../world'
import { clockOf, freeSeats, groupOf, minutesLeft, nextFree, waitingIn } from '../../world/derive'
import { bookingEndpoints } from './bookings'

const LONG_WAIT = 60

/**
 * 59 gives 59分钟, 60 gives 1小时0分钟 and 135 gives 2小时15分钟. A negative number would keep its sign, so
 * callers have to clamp it first.
 */
const minutesText = (minutes: number) =>
  minutes < 60 ? `${minutes}分钟` : `${Math.floor(minutes / 60)}小时${minutes % 60}分钟`

/**
 * Gives undefined for a missing id or an unknown person, which lets the rows fall back to an empty
 * code.
 */
const staffOf = (world: World, id: number | undefined) => world.staff.find((one) => one.id === id)

/**
 * How long a guest still waits. `type` says for what: 1 for a technician's clock, 2 for the rotation; 3 for either, if
 * it takes more than an hour.
 */
function estimateOf(world: World, wait: Waiting, now: number) {
  // A wait can name two technicians, but only the first one set counts for the estimate.
  const technician = wait.staffId ?? wait.preStaffId
  if (technician) {
    const clock = clockOf(world, technician)
    const minutes = clock ? minutesLeft(clock, now) : 0
    // Exactly 60 minutes still count as a wait for the technician; the long type starts at 61.
    return { type: minutes > LONG_WAIT ? waitEstimates.long : waitEstimates.technician, minutes }
  }
  const group = groupOf(world, wait.itemId)
  // 0 stands for a free seat, but also for an item without a group and for a group where no next
  // free time is known.
  const minutes = !group || freeSeats(world, group, now).length ? 0 : (nextFree(world, group, now) ?? 0)
  return { type: minutes > LONG_WAIT ? waitEstimates.long : waitEstimates.rotation, minutes }
}

export function waitEntry(world: World, time: Time, wait: Waiting): WaitEntry {
  const room = find(world.rooms, wait.roomId, '房间')
  const item = find(world.items, wait.itemId, '项目')
  const waited = time.minutesSince(wait.createdAt)
  const { type, minutes } = estimateOf(world, wait, time.now())
  // The estimate's text is clamped at 0, while `estimateTimeNum` passes the number on as it is, so
  // the two can differ if a clock has overrun.
  return {
    id: wait.id,
    roomId: room.id,
    roomCode: room.code,
    roomName: room.name,
    clockType: wait.clockType,
    sex: wait.sex ?? 2,
    staffCode: staffOf(world, wait.staffId)?.cardNo ?? '',
    preStaffCode: staffOf(world, wait.preStaffId)?.cardNo ?? '',
    itemName: item.name,
    price: item.price,
    round: item.minutes,
    transferTime: time.text(wait.createdAt),
    waitTime: minutesText(waited),
    waitTimeNum: waited,
    saleCode: staffOf(world, wait.saleId)?.cardNo ?? '',
    estimateType: type,
    estimateTime: minutesText(Math.max(minutes, 0)),
    estimateTimeNum: minutes,
  }
}

/** With `pageSelf`, only the guests whom the person who asks has brought. */
const brought = (pageSelf: unknown, staff?: Staff) => (wait: Waiting) =>
  !isOn(pageSelf) || wait.saleId === staff?.id
/**
 * Looks at both technicians of a wait, unlike the estimate, so one guest can show up for two
 * people.
 */
const waitsFor = (staff: Staff) => (wait: Waiting) => [wait.staffId, wait.preStaffId].includes(staff.id)

/** An owner's boards don't say which store they show, so look among the waiting guests of all their stores. */
const waits = (context: EitherContext, wanted: (wait: Waiting) => boolean, room?: unknown) => {
  const { world, time } = context
  return storesOf(context)
    .flatMap(({ id }) => waitingIn(world, id))
    .filter(wanted)
    .map((wait) => waitEntry(world, time, wait))
    .filter(({ roomCode, roomName }) => matchesSearch(room, roomCode, roomName))
}

/**
 * Requests whose filter needs a staff member are registered for staff, while `pageWait` also
 * serves owners, for whom `context.staff` may be missing. In `getStaffWait`, type 1 lists guests
 * by who brought them; any other type lists those waiting for the caller and ignores `pageSelf`.
 * `cancel` checks nothing itself and leaves that to `cancelWait`, run inside `change`.
 */
export const guestEndpoints = {
  ...endpoints('either', {
    'POST /api/staffApplet/customerWait/pageWait': ({ roomCode, pageSelf }, context) =>
      waits(context, brought(pageSelf, context.staff), roomCode),
  }),

  ...endpoints('staff', {
    'POST /api/staffApplet/customerWait/pageWaitCount': ({ roomCode, pageSelf }, context) =>
      waits(context, brought(pageSelf, context.staff), roomCode).length,
    'POST /api/staffApplet/customerWait/getStaffWait': ({ type, pageSelf, roomCode }, context) =>
      waits(context, same(type, 1) ? brought(pageSelf, context.staff) : waitsFor(context.staff), roomCode),
    'GET /api/staffApplet/customerWait/getStaffWaitCount': (_, context) =>
      waits(context, waitsFor(context.staff)).length,
    'POST /api/staffApplet/customerWait/getStaffWaitGroup': (_, context) => ({
      staffNum: waits(context, brought(1, context.staff)).length,
      allNum: waits(context, brought(0)).length,
    }),
    'POST /api/staffApplet/customerWait/cancel': ({ id }, context) =>
      change(context, (floor) => cancelWait(floor, id)),
  }),

  ...bookingEndpoints,
}
