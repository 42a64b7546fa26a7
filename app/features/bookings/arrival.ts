import dayjs from 'dayjs'
import { formatDate, formatDateTime } from '@/common/formats'

/* When guests can be expected. Times are local texts, "YYYY-MM-DD HH:mm:ss", so `<` and `>` compare them rightly. */

const STEP = 10
const MINUTES_A_DAY = 24 * 60

/** A part of the day with the times that it offers, each "HH:mm". */
export interface Half {
  label: string
  slots: string[]
}

const twoDigits = (number: number) => String(number).padStart(2, '0')
const slotsOfDay = Array.from(
  { length: MINUTES_A_DAY / STEP },
  (_, i) => `${twoDigits(Math.floor((i * STEP) / 60))}:${twoDigits((i * STEP) % 60)}`,
)
const half = (first: string, last: string): Half => ({
  label: `${first}-${last}`,
  slots: slotsOfDay.filter((slot) => slot >= first && slot <= last),
})

/** The times that the front desk can choose, and those that technicians can choose for their own bookings. */
export const deskHalves = [half('00:00', '17:50'), half('18:00', '23:50')]
export const ownHalves = [half('00:00', '17:30'), half('18:00', '23:00')]

export const dateOf = (time: string) => time.slice(0, 10)
export const slotOf = (time: string) => time.slice(11, 16)
export const timeAt = (date: string, slot: string) => `${date} ${slot}:00`

/** The days that can be chosen. */
export const daysFrom = (now: number) =>
  ['今天', '明天', '后天'].map((name, i) => ({ name, date: formatDate(dayjs(now).add(i, 'day')) }))

export const hasPassed = (time: string, now: number) => time <= formatDateTime(now)

/** The first slot that is still to come, today or tomorrow. */
export function firstOpen(halves: Half[], now: number) {
  const slots = halves.flatMap((one) => one.slots)
  const times = daysFrom(now).flatMap(({ date }) => slots.map((slot) => timeAt(date, slot)))
  return times.find((time) => !hasPassed(time, now))!
}

/** A time that has passed gives way to the first open slot; any other stays, on a slot or between two. */
export const upcoming = (time: string, halves: Half[], now: number) =>
  hasPassed(time, now) ? firstOpen(halves, now) : time

/** The index of the half that a time belongs to. */
export const halfOf = (time: string, halves: Half[]) =>
  halves.filter(({ slots }) => slots[0]! <= slotOf(time)).length - 1

/** Until when a booking is kept, "HH:mm". */
export const keptUntil = (comingTime: string, keepTime: number) =>
  dayjs(comingTime).add(keepTime, 'minute').format('HH:mm')
