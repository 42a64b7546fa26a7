import {
  reminderKinds,
  roomStates,
  same,
  serviceStates,
  watchedRooms,
  type RoomReminder,
  type RoomReminderSettings,
} from '@contract'
import dayjs from 'dayjs'
import { listOf } from '../../core/params'
import type { StaffContext } from '../../endpoints'
import { waitEntry } from '../guests'
import { roomDue } from '../../ledger/openBills'
import { ofStore, type Room, type Staff } from '../../world'
import { clocksIn, heldFor, minutesLeft, minutesUntil, waitingIn } from '../../world/derive'

interface Reason {
  /** For how many minutes it has lasted. Rooms are listed once this passes the user's threshold. */
  minutes: number
  shown: Omit<RoomReminder['object'], 'roomCode' | 'roomName'>
}

function isWatched({ roomType, roomTypeList }: RoomReminderSettings, room: Room, staff: Staff) {
  if (same(roomType, watchedRooms.received)) return (room.openStaffId ?? room.booking?.saleId) === staff.id
  const place = {
    [watchedRooms.byArea]: room.areaId,
    [watchedRooms.byType]: room.typeId,
    [watchedRooms.byFloor]: room.floor,
  }[Number(roomType)]
  return listOf(roomTypeList).some((chosen) => same(chosen, place))
}

/** A reason that has lasted for these minutes, of which the longest counts. Undefined if there are none. */
function lasting(minutes: number[], field: 'min' | 'leaveTime' | 'minutesSinceEnd'): Reason | undefined {
  const most = Math.max(...minutes)
  return minutes.length ? { minutes: most, shown: { [field]: most } } : undefined
}

/** The reasons why a room needs attention, by the number of their kind, from 1 on. */
function reasonsOf({ world, time }: StaffContext, room: Room): (Reason | undefined)[] {
  const now = time.now()
  const clocks = clocksIn(world, room)
  const late = clocks
    .filter((one) => one.serviceStatus === serviceStates.notReported)
    .map((one) => time.minutesSince(one.createdAt))
  const over = clocks
    .filter((one) => one.serviceStatus === serviceStates.inService)
    .map((one) => -minutesLeft(one, now))
  const ended = room.status === roomStates.serviceOver ? [time.minutesSince(room.since)] : []
  const isDue = roomDue(world, room) > 0
  const calls = world.calls.filter((call) => call.roomId === room.id && !call.handledAt)
  const called = (waiter: boolean) =>
    calls.filter((call) => call.waiter === waiter).map((call) => time.minutesSince(call.createdAt))
  return [
    waiting(),
    lasting(late, 'min'),
    lasting(
      over.filter((minutes) => minutes > 0),
      'leaveTime',
    ),
    lasting(isDue ? ended : [], 'leaveTime'),
    booked(),
    lasting(called(true), 'minutesSinceEnd'),
    lasting(called(false), 'minutesSinceEnd'),
    lasting(isDue ? [] : ended, 'leaveTime'),
  ]

  function waiting(): Reason | undefined {
    const wait = waitingIn(world, room.storeId).find((one) => one.roomId === room.id)
    if (!wait) return undefined
    const { waitTimeNum, estimateTimeNum } = waitEntry(world, time, wait)
    return { minutes: waitTimeNum, shown: { waitTimeNum, estimateTimeNum } }
  }

  function booked(): Reason | undefined {
    const until = heldFor(room, now)?.endTime
    if (!until) return undefined
    const format = dayjs(until).isSame(now, 'day') ? 'HH:mm' : 'MM-DD HH:mm'
    const formattedEndTime = dayjs(until).format(format)
    // A reservation is always listed: the threshold only decides when its end counts as near.
    return { minutes: Infinity, shown: { formattedEndTime, minutesSinceEnd: minutesUntil(until, now) } }
  }
}

/** The reminders that a person wants to see. A room appears at most once for each kind. */
export function remindersFor(context: StaffContext, settings: RoomReminderSettings): RoomReminder[] {
  const { world, store, staff } = context
  return ofStore(world.rooms, store)
    .filter((room) => isWatched(settings, room, staff))
    .flatMap((room) =>
      reasonsOf(context, room).flatMap((reason, i) => {
        const { see, minutes } = reminderKinds[i]!
        if (!reason || !settings[see] || reason.minutes < Number(settings[minutes])) return []
        return { type: i + 1, object: { roomCode: room.code, roomName: room.name, ...reason.shown } }
      }),
    )
}
