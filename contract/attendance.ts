import { read, readOrEmpty, write, type Flag, type Id } from './base'

/** The two kinds of punches. If somebody who is at work punches `in`, their break begins or ends. */
export const punchTypes = { in: 1, out: 4 } as const
export type PunchType = (typeof punchTypes)[keyof typeof punchTypes]

/** How staff prove that they are in the store: the values of `isPunch`. */
export const punchProofs = { wifi: 0, position: 1 } as const

/** Where a store's staff may punch. */
export interface PunchPlace {
  wifiName?: string | null
  bssId?: string | null
  /** The place's name and its address, joined by ",". */
  mapAddress?: string | null
  /** How many metres from the punch point staff may punch. */
  punchRange?: Id | null
  /** The longitude of the punch point, in GCJ-02 degrees: the backend stores the two the wrong way round. */
  latitude?: number | string | null
  /** The latitude of the punch point. */
  longitude?: number | string | null
}

export interface PunchSettings extends PunchPlace {
  /** See `punchProofs`. */
  isPunch?: Id
}

/** All times are times of day. */
export interface Shift {
  id: Id
  name: string
  onTime: string
  offTime: string
  /** The shift ends on the next date. */
  isNextDay: Flag
  /** The shift has a break. */
  isRest: Flag
  restStartTime?: string | null
  restEndTime?: string | null
  /** If set, technicians join the queue when they punch in, else when the shift begins. */
  isOnWork: Flag
  /** If set, they rejoin it when they punch after the break, else all together when the break ends. */
  isRestCompane: Flag
  /** If set, coming early counts as overtime from `overtimeUp` minutes on; "0" means always. */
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
  /** For `workStatus` see `workStates`. `isCompane` is set if they take part in the rotation. */
  staffPO?: { workStatus: Id; isCompane?: Flag | null } | null
}

/** What somebody did and earned in a day. */
export interface DailyWork {
  lunClock?: number
  dianClock?: number
  jiaClock?: number
  yueClock?: number
  /** Clocks of minor items. */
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

/** Punches that somebody makes for others. The fields of a single person stay empty. */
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

/** How one punch of a batch ended. */
export const punchOutcomes = { done: 0, refused: 1, notDone: -1, noted: 5 } as const

export interface ClockInResult {
  percent: number
  list: { state: number; staffNo: string; desc: string }[]
}

/** Result codes of `getClockInResult` that come without a progress. */
export const punchJobCodes = { failed: 3, ended: 110 } as const

export const attendanceApi = {
  'POST /api/attendanceDetail/getShiftsAndRecordById': readOrEmpty<object, ShiftState>('JSON'),
  'POST /api/attendanceDetail/getShiftsListForStore': read<{ time: string }, Shift[]>('FORM', []),
  'POST /api/attendanceDetail/getMyAttendanceDetail': readOrEmpty<{ time: string }, DayDetail>('FORM QUERY'),
  /** Returns the month, or an empty list if it isn't planned. */
  'POST /api/attendanceDetail/getByUser': read<{ yearMonth: string }, MonthSchedule[]>('FORM', []),
  /** Returns null before the first punch. */
  'POST /api/staffAttendanceRecord/getRecord': read<object, DayRecord | null>('FORM'),
  /** Records one's own punch, or a batch; then it returns the key of the batch's job. */
  'POST /api/staffAttendanceRecord/createRecord': write<
    'nothing',
    { type: PunchType } & Partial<PunchBatch>,
    string | null
  >('JSON'),
  'GET /api/staffAttendanceRecord/getClockInResult': readOrEmpty<{ key: string }, ClockInResult>('FORM', {
    percent: 0,
    list: [],
  }),
  'POST /api/staffAttendanceSettings/getPunchSettingsByStore': readOrEmpty<object, PunchSettings>('JSON'),
  'POST /api/staffAttendanceSettings/updatePunchSettings': write<'record', PunchSettings & { id: Id }, null>(
    'JSON',
  ),
}
