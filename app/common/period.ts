import type { Id } from '@contract'
import dayjs, { type Dayjs } from 'dayjs'
import { businessDay } from './businessDay'
import { formatDate } from './formats'

/** A period that the user has chosen. Only the dates of its two times count. */
export interface TimeRangeChoice {
  /** Passed through from the page that asked: what it needs the period for. */
  type: Id
  startTime: string
  endTime: string
}

export const presets = { yesterday: 0, today: 1, lastMonth: 2, thisMonth: 3, custom: 4, tenDays: 10 } as const

export const presetNames: Record<number, string> = {
  [presets.yesterday]: '昨日',
  [presets.today]: '今日',
  [presets.lastMonth]: '上月',
  [presets.thisMonth]: '本月',
  [presets.custom]: '自定义',
  [presets.tenDays]: '近十天',
}

/** The first and the last business date, as "YYYY-MM-DD"; both are included. */
export interface Dates {
  first: string
  last: string
}

/** The dates of a page's figures, and the preset that is marked as chosen. */
export interface Period extends Dates {
  preset: number
}

/** The dates of a preset (other than "自定义") at the moment `now`, in a store whose business day begins at `setTime`. */
export type PeriodRule = (preset: number, now: number, setTime: string) => Period

/** Days are business days. "本月" is the whole month of `inMonth`, including the days still to come. */
function periodFor(preset: number, businessDate: Dayjs, inMonth: Dayjs): Period {
  const all = (unit: 'day' | 'month', of: Dayjs) => ({
    preset,
    first: formatDate(of.startOf(unit)),
    last: formatDate(of.endOf(unit)),
  })
  if (preset === presets.yesterday) return all('day', businessDate.subtract(1, 'day'))
  if (preset === presets.today) return all('day', businessDate)
  // Ten days before the present one, so eleven dates.
  if (preset === presets.tenDays)
    return { ...all('day', businessDate), first: formatDate(businessDate.subtract(10, 'day')) }
  return all('month', preset === presets.lastMonth ? inMonth.subtract(1, 'month') : inMonth)
}

/** Months follow the calendar: early on the 1st "本月" is already the new month, while "今日" still lies in the old one. */
export const calendarMonths: PeriodRule = (preset, now, setTime) =>
  periodFor(preset, dayjs(businessDay(now, setTime).date), dayjs(now))

/** Months follow the business date: early on the 1st "本月" is still the old month. */
export const businessMonths: PeriodRule = (preset, now, setTime) => {
  const date = dayjs(businessDay(now, setTime).date)
  return periodFor(preset, date, date)
}

/**
 * "本月" holds the business day in progress and the rest of the calendar month: early on the 1st it is the old month
 * and the new one.
 */
export const monthsInProgress: PeriodRule = (preset, now, setTime) => {
  const period = calendarMonths(preset, now, setTime)
  if (preset === presets.lastMonth) return period
  return { ...period, first: businessMonths(preset, now, setTime).first }
}

/**
 * "本月" ends with the present business day. "上月" is the month before the calendar month, so early on the 1st the two
 * are the same.
 */
export const monthsToDate: PeriodRule = (preset, now, setTime) => {
  if (preset === presets.lastMonth) return calendarMonths(preset, now, setTime)
  const period = businessMonths(preset, now, setTime)
  return preset === presets.thisMonth ? { ...period, last: businessDay(now, setTime).date } : period
}

/** The same preset at the moment `now`: after a night "今日" is another day. Dates of the user's own stay. */
export function periodNow(period: Period, rule: PeriodRule, now: number, setTime: string) {
  if (period.preset === presets.custom) return period
  const { first, last } = rule(period.preset, now, setTime)
  return first === period.first && last === period.last ? period : { ...period, first, last }
}

/** True if the period begins more than three months ago, which the user may not choose. */
export const isTooLongAgo = (first: string, now: number) =>
  dayjs(first).isBefore(dayjs(now).subtract(3, 'month'))

/** From the first second of the first business day to the last second of the last one. */
export function businessWindow({ first, last }: Dates, setTime: string) {
  // The last second of a date always belongs to the business day that began on that date.
  const dayOf = (date: string) => businessDay(dayjs(date).endOf('day').valueOf(), setTime)
  return { startTime: dayOf(first).startTime, endTime: dayOf(last).endTime }
}
