import dayjs from 'dayjs'
import { dateOf } from '../core/time'
import { find, type Staff, type Stay, type WorkShift, type World } from './index'

/** No shift reaches beyond this hour of the next date, and none begins before it. */
const NIGHT_ENDS = 6

/** The date of the shifts that a moment belongs to: the small hours are those of the evening before. */
export const workDateOf = (moment: number) => dateOf(dayjs(moment).subtract(NIGHT_ENDS, 'hour'))

/** When one of a shift's times of day comes, in the shift of this date. */
export const momentIn = (shift: WorkShift, date: string, timeOfDay: string) =>
  dayjs(`${date} ${timeOfDay}`)
    .add(timeOfDay < shift.onTime ? 1 : 0, 'day')
    .valueOf()

export const rosterOf = (world: World, staff: Staff) => world.rosters.find((one) => one.staffId === staff.id)

export const shiftOf = (world: World, { shiftId }: Stay) => find(world.shifts, shiftId, '班次')

export function isPlanned(world: World, staff: Staff, month: string) {
  const roster = rosterOf(world, staff)
  return !!roster && month >= staff.entryTime.slice(0, 7) && month <= roster.lastMonth
}

/** Nothing on a day off, and beyond the plan. */
export function plannedShift(world: World, staff: Staff, date: string) {
  const roster = rosterOf(world, staff)
  if (!roster || date < staff.entryTime || !isPlanned(world, staff, date.slice(0, 7))) return undefined
  const shiftId = roster.round.at(dayjs(date).diff(roster.firstDate, 'day') % roster.round.length)
  return world.shifts.find(({ id }) => id === shiftId)
}

/** The stay that somebody is in; after it, the same until its day and the night that follows are over. */
export function presentStay(world: World, staff: Staff, now: number) {
  const last = world.stays.findLast((stay) => stay.staffId === staff.id)
  const isOpen = !last?.endedAt && !last?.isForgotten
  return last && (isOpen || last.date >= workDateOf(now)) ? last : undefined
}

/** The shift that a punch would be for, and its date: that of the present stay, else the one planned for this date. */
export function presentShift(world: World, staff: Staff, now: number) {
  const stay = presentStay(world, staff, now)
  const date = stay?.date ?? dateOf(now)
  return { date, shift: stay ? shiftOf(world, stay) : plannedShift(world, staff, date) }
}
