import type { ClockInResult } from '@contract'

/** Times are times of day, "HH:mm"; one before `onTime` lies on the next date. */
export interface WorkShift {
  id: number
  storeId: number
  name: string
  onTime: string
  offTime: string
  /** Technicians join the queue with their punch, else when the shift begins. */
  queuesOnPunch: boolean
  /** The break; after it, too, technicians queue with their punch or when it ends. */
  rest?: { from: string; to: string; queuesOnPunch: boolean }
  /** Coming early and staying late count as overtime from so many minutes on. */
  overtimeEarly?: number
  overtimeLate?: number
}

/** A staff member's plan: a round of days that repeats, from the day they joined to the end of `lastMonth`. */
export interface Roster {
  staffId: number
  /** Shift ids; none is a day off. */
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
  /** Every punch that said "in". */
  starts: number[]
  restFrom?: number
  restTo?: number
  endedAt?: number
  /** It ended with its night, without a punch. */
  isForgotten?: boolean
  /** The technician waits to join the queue then. */
  queuesAt?: number
}

/** Punches made for others, kept for whoever asks how they went. */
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
