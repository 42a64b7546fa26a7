import dayjs, { type Dayjs } from 'dayjs'

export const MINUTE = 60_000

/** The time of the whole backend. Tests set it; it then runs on from there. */
export class Clock {
  private offset = 0

  now = () => Date.now() + this.offset
  set(time: string | number | Date) {
    this.offset = new Date(time).getTime() - Date.now()
  }
  advance(ms: number) {
    this.offset += ms
  }
  /** Now, as local time. */
  day = (): Dayjs => dayjs(this.now())
  /** "YYYY-MM-DD HH:mm:ss" */
  text = (time = this.now()) => dayjs(time).format('YYYY-MM-DD HH:mm:ss')
  minutesSince = (time: number) => Math.max(0, Math.floor((this.now() - time) / MINUTE))
}
