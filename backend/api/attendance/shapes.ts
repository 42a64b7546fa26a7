/*
 * Builds the answers about a staff member's shifts, punches and daily work from the world's
 * shifts, the stays and the commissions. A stay, from the first punch in to the punch out, is what
 * most of it rests on: it yields the record with its hours and its date, and the date in turn
 * selects the commissions to count. Where there is no stay, the planned shift takes its place.
 */
import type {
  AttendanceRecord,
  DailyWork,
  DayDetail,
  DayRecord,
  MonthSchedule,
  Shift,
  ShiftState,
} from '@contract'
import dayjs from 'dayjs'
import { clocksAmong } from '../commissions/sums'
import { dateOf, MINUTE } from '../../core/time'
import type { StaffContext } from '../../endpoints'
import { commissionsIn, expected, ofKind, payOf, type Commission } from '../../ledger/commissions'
import { periodOf } from '../../ledger/period'
import { staysOf } from '../../seed/attendance'
import type { Stay, WorkShift } from '../../world'
import { isPlanned, momentIn, plannedShift, presentShift, presentStay, shiftOf } from '../../world/attendance'
import { turnOf } from '../../world/derive'

const HOUR = 60 * MINUTE

const timeOfDay = (moment: number) => dayjs(moment).format('HH:mm')

/**
 * The times are compared as text, which works because they are written with leading zeros: a shift
 * from 14:00 to 02:00 ends the next day. Overtime counts as switched on as soon as a value is set,
 * even if it is 0.
 */
export function shiftShape({ id, name, onTime, offTime, rest, ...rules }: WorkShift): Shift {
  return {
    id,
    name,
    onTime,
    offTime,
    isNextDay: offTime < onTime,
    isRest: !!rest,
    restStartTime: rest?.from ?? null,
    restEndTime: rest?.to ?? null,
    isOnWork: rules.queuesOnPunch,
    isRestCompane: !!rest?.queuesOnPunch,
    isOvertimeUp: rules.overtimeEarly !== undefined,
    overtimeUp: String(rules.overtimeEarly ?? 0),
    isOvertimeDown: rules.overtimeLate !== undefined,
    overtimeDown: String(rules.overtimeLate ?? 0),
  }
}

/**
 * The time from the first punch to the last, or to now, without the break. If the last punch was forgotten, the shift's
 * end counts.
 */
function timeWorked(shift: WorkShift, stay: Stay, now: number) {
  const { date, starts, restFrom, restTo, endedAt, isForgotten } = stay
  // If the last start came after the shift's end, that start counts instead: with an end at 02:00
  // and a last start at 02:30, the stay ends at 02:30.
  const end = endedAt ?? (isForgotten ? Math.max(momentIn(shift, date, shift.offTime), starts.at(-1)!) : now)
  // From 14:00 to 22:00 with a break from 18:00 to 19:00 makes 7 hours. A break that is still open
  // lasts until the end, so the hours stand still meanwhile.
  return end - starts[0]! - (restFrom ? (restTo ?? end) - restFrom : 0)
}

function recordShape({ world, time }: StaffContext, stay: Stay): AttendanceRecord {
  const { date, starts, restFrom, restTo, endedAt } = stay
  const shift = shiftOf(world, stay)
  // Whole minutes after the planned end of the break: back at 22:07:40 instead of 22:00 gives 7.
  // Coming back early gives a negative number, which the text below leaves out.
  const late = restTo && shift.rest ? Math.floor((restTo - momentIn(shift, date, shift.rest.to)) / MINUTE) : 0
  return {
    time: date,
    startTime: starts.map(timeOfDay).join(','),
    restStartTime: restFrom ? timeOfDay(restFrom) : null,
    restEndTime: restTo ? timeOfDay(restTo) + (late > 0 ? `(迟到${late}分钟)` : '') : null,
    endTime: endedAt ? timeOfDay(endedAt) : null,
    shiftsName: shift.name,
    workingHours: Number((timeWorked(shift, stay, time.now()) / HOUR).toFixed(1)),
  }
}

function presentRecord(context: StaffContext) {
  const { world, staff, time } = context
  const stay = presentStay(world, staff, time.now())
  // Somebody may have left and come back on the same date; the last stay is the present one.
  return stay ? recordShape(context, staysOf(world, staff)(stay.date).at(-1)!) : null
}

export function shiftState(context: StaffContext): ShiftState {
  const { world, staff, time } = context
  const { shift, date } = presentShift(world, staff, time.now())
  const stay = presentStay(world, staff, time.now())
  // The phone's button offers a break until one was taken. Once the time of the break is over, hide it, so
  // that the button offers to punch out.
  const hasMissedBreak =
    shift?.rest && stay && !stay.restFrom && time.now() >= momentIn(shift, date, shift.rest.to)
  // The override has to follow the shift's own fields to win over their isRest. If no break was
  // missed, the spread adds nothing.
  return {
    recordPO: presentRecord(context),
    shiftsPO: shift ? { ...shiftShape(shift), ...(hasMissedBreak && { isRest: false }) } : null,
    staffPO: { workStatus: staff.workStatus, isCompane: turnOf(world, staff.id)?.inRotation ? 1 : 0 },
  }
}

/** Clocks and commissions of the business day with this date, as in the day's estimate. */
function dailyWork({ world, store, staff }: StaffContext, date: string): DailyWork {
  // Start and end are the same date, and the store's setTime goes into working out the period.
  const day = periodOf({ startTime: date, endTime: date }, store.setTime)
  const commissions = commissionsIn(world, store, day, { staffId: staff.id, states: expected })
  const earned = (kind: Commission['kind']) => payOf(ofKind(commissions, kind)).toFixed(2)
  const { lun, dian, jia, yue, min } = clocksAmong(world, commissions)
  return {
    lunClock: lun,
    dianClock: dian,
    jiaClock: jia,
    yueClock: yue,
    minClock: min,
    clockCommission: earned('clock'),
    receptCommission: earned('reception'),
    saleCommission: earned('sale'),
    cardCommission: earned('card'),
  }
}

export function dayRecord(context: StaffContext): DayRecord | null {
  const recordPO = presentRecord(context)
  // Uses the date of the record, not today's, so that work after midnight still counts towards the
  // evening's day. Without a record the answer is null.
  return recordPO && { recordPO, dailyPO: dailyWork(context, recordPO.time) }
}

/** The shift that somebody worked on a date, else the one planned for it. */
const shiftOn = ({ world, staff }: StaffContext, date: string, [stay]: Stay[]) =>
  stay ? shiftOf(world, stay) : plannedShift(world, staff, date)

export function dayDetail(context: StaffContext, date: string): DayDetail {
  // A date can have several stays. Each gets its own record, but the shift is taken from the
  // first.
  const stays = staysOf(context.world, context.staff)(date)
  return {
    attendanceDetailBO: { day: shiftOn(context, date, stays)?.id ?? null },
    attendanceRecordPOS: stays.map((stay) => recordShape(context, stay)),
  }
}

export function monthSchedules(context: StaffContext, yearMonth: string): MonthSchedule[] {
  const { world, staff } = context
  // A month without a plan gives an empty list, not a month full of days off.
  if (!isPlanned(world, staff, yearMonth)) return []
  const staysOn = staysOf(world, staff)
  const first = dayjs(`${yearMonth}-01`)
  const schedule: MonthSchedule = { yearMonth }
  // Days that were worked show the shift of the stay, the others the planned one, so past and
  // future share one schedule. In April the keys run from nameDay1 to nameDay30.
  for (let day = 1; day <= first.daysInMonth(); day++) {
    const date = dateOf(first.date(day))
    schedule[`nameDay${day}`] = shiftOn(context, date, staysOn(date))?.name ?? '休息'
  }
  return [schedule]
}
