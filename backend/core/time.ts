import dayjs, { type Dayjs } from 'dayjs'

export const MINUTE = 60_000
export const DAY = 24 * 60 * MINUTE

/** "YYYY-MM-DD" */
export const dateOf = (moment: number | Dayjs) => dayjs(moment).format('YYYY-MM-DD')

/** The backend's clock. Tests can set it; it then runs on from there. */
export class Time {
  private offset = 0

  now = () => Date.now() + this.offset
  set(to: string | number | Date) {
    this.offset = new Date(to).getTime() - Date.now()
  }
  advance(ms: number) {
    this.offset += ms
  }
  /** Now, as local time. */
  day = (): Dayjs => dayjs(this.now())
  /** "YYYY-MM-DD HH:mm:ss" */
  text = (at = this.now()) => dayjs(at).format('YYYY-MM-DD HH:mm:ss')
  minutesSince = (then: number) => Math.max(0, Math.floor((this.now() - then) / MINUTE))
}

/** A clock that stands still. */
export function stoppedAt(moment: number) {
  const time = new Time()
  time.now = () => moment
  return time
}
