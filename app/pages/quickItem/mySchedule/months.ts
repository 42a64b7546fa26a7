import dayjs from 'dayjs'

/** The present month in the middle of the three before and the three after it, as "YYYY-MM". */
export const monthsAround = (now: number) =>
  [-3, -2, -1, 0, 1, 2, 3].map((months) => dayjs(now).add(months, 'month').format('YYYY-MM'))

/** Today's day of the month, as a date in another month. If that is too short, there is none. */
export function sameDayIn(month: string, now: number) {
  const today = dayjs(now)
  return today.date() <= dayjs(month).daysInMonth() ? `${month}-${today.format('DD')}` : undefined
}
