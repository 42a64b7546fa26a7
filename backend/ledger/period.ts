import dayjs, { type Dayjs } from 'dayjs'
import { textOf } from '../core/params'
import { refuse } from '../core/refusal'
import { DAY } from '../core/time'

/** From the moment `from` until just before `to`. */
export interface Period {
  from: number
  to: number
}

export const within = ({ from, to }: Period, time: number) => time >= from && time < to

/** The moment at which a store's business day begins on a date. Seconds of `setTime` are ignored. */
function beginOf(date: Dayjs, setTime: string) {
  const [hour = 0, minute = 0] = setTime.split(':').map(Number)
  return date.hour(hour).minute(minute).second(0).millisecond(0)
}

/** The business day that a moment belongs to. */
export function businessDay(now: number, setTime: string): Period {
  const today = beginOf(dayjs(now), setTime)
  const from = today.valueOf() > now ? today.subtract(1, 'day') : today
  return { from: from.valueOf(), to: from.add(1, 'day').valueOf() }
}

/**
 * The first moment of each business day of a period, from the one that `begin` belongs to until today. A phone may ask for
 * ten years: looking up every day's limits would take seconds, so the days are found by counting on from the first one.
 */
export function businessDays({ from, to }: Period, begin: number, now: number, setTime: string) {
  const first = businessDay(Math.max(from, begin), setTime).from
  const count = Math.max(0, Math.ceil((Math.min(to, now + 1) - first) / DAY))
  return Array.from({ length: count }, (_, i) => first + i * DAY)
}

/** The index of the business day to which a moment belongs. */
export const dayAt = (days: number[], moment: number) => Math.floor((moment - days[0]!) / DAY)

/** The month that a moment belongs to, from its first business day to its last. */
export function businessMonth(now: number, setTime: string): Period {
  const first = dayjs(businessDay(now, setTime).from).date(1)
  return { from: first.valueOf(), to: first.add(1, 'month').valueOf() }
}

interface Asked {
  startTime?: unknown
  endTime?: unknown
  timeStart?: unknown
  timeEnd?: unknown
}

const isDate = (text: string) => /^\d{4}-\d{1,2}-\d{1,2}$/.test(text)

/**
 * The period that a request names, under either pair of names. Both ends are included: a date stands for its whole
 * business day, a time for its whole second.
 */
export function periodOf({ startTime, endTime, timeStart, timeEnd }: Asked, setTime: string): Period {
  const [first, last] = [textOf(startTime || timeStart), textOf(endTime || timeEnd)]
  const start = isDate(first) ? beginOf(dayjs(first), setTime) : dayjs(first)
  const end = isDate(last) ? beginOf(dayjs(last), setTime).add(1, 'day') : dayjs(last).add(1, 'second')
  if (!start.isValid() || !end.isValid() || !end.isAfter(start)) refuse('统计时间有误')
  return { from: start.valueOf(), to: end.valueOf() }
}
