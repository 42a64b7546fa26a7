import type { ClockInResult } from '@contract'

/** Times are times of day, "HH:mm"; one before `onTime` lies on the next date. */
export interface WorkShift {
  id: number
  storeId: number
  name: string
  onTime: string
  offTime: string
  /** True if technicians join the queue when they punch in, false if they join when the shift begins. */
  queuesOnPunch: boolean
  /** The break. Its `queuesOnPunch` says the same for the return from it. */
  rest?: { from: string; to: string; queuesOnPunch: boolean }
  /** From how many minutes on coming early, or staying late, counts as overtime. */
  overtimeEarly?: number
  overtimeLate?: number
}

/** A staff member's plan: a round of days that repeats, from the day they joined to the end of `lastMonth`. */
export interface Roster {
  staffId: number
  /** Shift ids; null is a day off. */
  round: (number | null)[]
  /** The date of the round's first day. The world's stays begin on it. */
  firstDate: string
  /** "YYYY-MM" */
  lastMonth: string
}

/** Somebody at work, from punching in to punching out. */
export interface Stay {
  staffId: number
  shiftId: number
  /** The date on which the shift begins. */
  date: string
  /** The times of all punches for coming to work. */
  starts: number[]
  restFrom?: number
  restTo?: number
  endedAt?: number
  /** The stay ended with its night, because nobody punched out. */
  isForgotten?: boolean
  /** When the technician will join the queue, if they still wait for that. */
  queuesAt?: number
}

/** Punches that one person made for others. The phone asks later how they went. */
export interface PunchJob {
  id: number
  /** Who started it. */
  staffId: number
  startedAt: number
  outcomes: ClockInResult['list']
}

export const attendanceRecords = () => ({
  shifts: [] as WorkShift[],
  rosters: [] as Roster[],
  stays: [] as Stay[],
  punchJobs: [] as PunchJob[],
})
