import type { Call, Flag, Id } from './base'

/** What a punch says. Of somebody who is at work, `in` means the next step: into the break, or back from it. */
export const punchTypes = { in: 1, out: 4 } as const
export type PunchType = (typeof punchTypes)[keyof typeof punchTypes]

/** How a store has its staff prove that they are there: the values of `isPunch`. */
export const punchProofs = { wifi: 0, position: 1 } as const

/** Where a store's staff may punch. */
export interface PunchPlace {
  wifiName?: string | null
  bssId?: string | null
  /** The place's name and its address, joined by ",". */
  mapAddress?: string | null
  /** Metres around the punch point. */
  punchRange?: Id | null
  /** The punch point is stored crosswise, in GCJ-02 degrees: this is its longitude. */
  latitude?: number | string | null
  /** The punch point's latitude. */
  longitude?: number | string | null
}

export interface PunchSettings extends PunchPlace {
  /** See `punchProofs`. */
  isPunch?: Id
}

/** Times are times of day. */
export interface Shift {
  id: Id
  name: string
  onTime: string
  offTime: string
  /** It ends on the next date. */
  isNextDay: Flag
  /** It has a break. */
  isRest: Flag
  restStartTime?: string | null
  restEndTime?: string | null
  /** Technicians join the queue with their punch, else when the shift begins. */
  isOnWork: Flag
  /** They rejoin it with their punch after the break, else all together when the break ends. */
  isRestCompane: Flag
  /** Coming early counts as overtime, from so many minutes on ("0": always). */
  isOvertimeUp: Flag
  overtimeUp: string
  /** The same for staying late. */
  isOvertimeDown: Flag
  overtimeDown: string
}

/** One stay at work, from punching in to punching out. */
export interface AttendanceRecord {
  /** The date of its shift, "YYYY-MM-DD". */
  time: string
  /** Times of day, several joined by ",". */
  startTime?: string | null
  endTime?: string | null
  /** These two may carry a remark in brackets. */
  restStartTime?: string | null
  restEndTime?: string | null
  shiftsName: string
  workingHours: number | string
}

/** Where a staff member stands in their present shift. */
export interface ShiftState {
  recordPO?: AttendanceRecord | null
  shiftsPO?: Shift | null
  /** `workStatus`: see `workStates`. `isCompane`: stands in the rotation. */
  staffPO?: { workStatus: Id; isCompane?: Flag | null } | null
}

/** What somebody did and earned in a day. */
export interface DailyWork {
  lunClock?: number
  dianClock?: number
  jiaClock?: number
  yueClock?: number
  /** Small items. */
  minClock?: number
  clockCommission?: number | string
  receptCommission?: number | string
  saleCommission?: number | string
  cardCommission?: number | string
}

export interface DayRecord {
  recordPO: AttendanceRecord
  dailyPO?: DailyWork | null
}

export interface DayDetail {
  /** `day` is the id of the day's shift. */
  attendanceDetailBO?: { day?: Id | null } | null
  attendanceRecordPOS?: AttendanceRecord[] | null
}

/** `nameDay1` to `nameDay31` name each day's shift. */
export interface MonthSchedule {
  /** "YYYY-MM" */
  yearMonth: string
  [day: `nameDay${number}`]: string | null
}

/** Punches made for others. The single person's fields stay empty. */
export interface PunchBatch {
  type: PunchType
  recordIds: Id[]
  recordList: { staffId: Id; staffNo: string; name: string; groupId?: Id }[]
  cardTime: ''
  groupId: ''
  staffId: ''
  staffNo: ''
  name: ''
}

/** What has become of one punch of a batch. */
export const punchOutcomes = { done: 0, refused: 1, notDone: -1, noted: 5 } as const

export interface ClockInResult {
  percent: number
  list: { state: number; staffNo: string; desc: string }[]
}

/** What `getClockInResult` says in place of a progress. */
export const punchJobCodes = { failed: 3, ended: 110 } as const

export interface AttendanceApi {
  'POST /api/attendanceDetail/getShiftsAndRecordById': Call<object, ShiftState>
  'POST /api/attendanceDetail/getShiftsListForStore': Call<{ time: string }, Shift[]>
  'POST /api/attendanceDetail/getMyAttendanceDetail': Call<{ time: string }, DayDetail>
  /** One month, or none when it isn't planned. */
  'POST /api/attendanceDetail/getByUser': Call<{ yearMonth: string }, MonthSchedule[]>
  /** Nothing before the first punch. */
  'POST /api/staffAttendanceRecord/getRecord': Call<object, DayRecord | null>
  /** One's own punch, or a batch, which is answered with the key of its job. */
  'POST /api/staffAttendanceRecord/createRecord': Call<
    { type: PunchType } & Partial<PunchBatch>,
    string | null
  >
  'GET /api/staffAttendanceRecord/getClockInResult': Call<{ key: string }, ClockInResult>
  'POST /api/staffAttendanceSettings/getPunchSettingsByStore': Call<object, PunchSettings>
  'POST /api/staffAttendanceSettings/updatePunchSettings': Call<PunchSettings & { id: Id }, null>
}
