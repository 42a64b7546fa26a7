import dayjs from 'dayjs'
import { formatDate, formatDateTime } from './formats'

/**
 * The business day that a moment belongs to. It begins at the store's `setTime` ("HH:mm"; seconds are ignored, and an
 * unreadable time counts as midnight) and ends one second before that time on the next date.
 */
export function businessDay(now: Date | number, setTime: string) {
  const [hour = 0, minute = 0] = setTime.split(':').map((part) => Number(part) || 0)
  const today = dayjs(now).hour(hour).minute(minute).second(0).millisecond(0)
  const start = dayjs(now).isBefore(today) ? today.subtract(1, 'day') : today
  return {
    date: formatDate(start),
    startTime: formatDateTime(start),
    endTime: formatDateTime(start.add(1, 'day').subtract(1, 'second')),
  }
}
