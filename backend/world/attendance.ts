import dayjs from 'dayjs'
import { dateOf } from '../core/time'
import { find, type Staff, type Stay, type WorkShift, type World } from './index'

/** The hour at which one working day ends and the next begins: no shift crosses it. */
const NIGHT_ENDS = 6

/** The date to whose shifts a moment belongs: the small hours belong to the evening before. */
export const workDateOf = (moment: number) => dateOf(dayjs(moment).subtract(NIGHT_ENDS, 'hour'))

/** The moment of a shift's time of day ("HH:mm"), for the shift that begins on this date. */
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

/** Returns undefined on a day off, and outside of the plan. */
export function plannedShift(world: World, staff: Staff, date: string) {
  const roster = rosterOf(world, staff)
  if (!roster || date < staff.entryTime || !isPlanned(world, staff, date.slice(0, 7))) return undefined
  const shiftId = roster.round.at(dayjs(date).diff(roster.firstDate, 'day') % roster.round.length)
  return world.shifts.find(({ id }) => id === shiftId)
}

/** Returns the stay that somebody is in. One that has ended is returned until its working day is over. */
export function presentStay(world: World, staff: Staff, now: number) {
  const last = world.stays.findLast((stay) => stay.staffId === staff.id)
  const isOpen = !last?.endedAt && !last?.isForgotten
  return last && (isOpen || last.date >= workDateOf(now)) ? last : undefined
}

/** The shift that a punch would count for, and its date: that of the present stay, else the one planned for today. */
export function presentShift(world: World, staff: Staff, now: number) {
  const stay = presentStay(world, staff, now)
  const date = stay?.date ?? dateOf(now)
  return { date, shift: stay ? shiftOf(world, stay) : plannedShift(world, staff, date) }
}
