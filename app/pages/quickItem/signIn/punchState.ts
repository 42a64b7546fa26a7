import {
  isOn,
  punchTypes,
  same,
  workStates,
  type DailyWork,
  type PunchType,
  type Shift,
  type ShiftState,
} from '@contract'
import dayjs from 'dayjs'

export interface PunchState {
  text: string
  detail: string
  /** What the button sends; nothing after the clock-out. */
  clockType?: PunchType
}

/** Guesses the next punch by the time: until an hour after the shift has begun, it is the clock-in. */
function guessByTime(shift: Shift, date: string, now: number): PunchState {
  const detail = `上班时间  ${shift.onTime}`
  return dayjs(now).diff(`${date} ${shift.onTime}`, 'hour', true) > 1
    ? { text: '打卡下班', detail, clockType: punchTypes.out }
    : { text: '未打卡上班', detail, clockType: punchTypes.in }
}

/** Where somebody stands in their shift, and what their next punch is. Nothing when there is no shift to punch for. */
export function punchState(
  { recordPO, shiftsPO: shift, staffPO }: ShiftState,
  now: number,
): PunchState | undefined {
  if (!shift) return undefined
  if (!recordPO) return { text: '未打上班卡', detail: `上班时间${shift.onTime}`, clockType: punchTypes.in }
  if (!staffPO) return undefined
  const { time, startTime, restStartTime, restEndTime, endTime } = recordPO
  if (!startTime) return { text: '未打卡上班', detail: `上班时间  ${shift.onTime}`, clockType: punchTypes.in }
  if (endTime) return { text: '已下班', detail: '' }

  const is = (workState: number) => same(staffPO.workStatus, workState)
  if (is(workStates.onBreak))
    return { text: '中休中', detail: `中休结束  ${shift.restEndTime}`, clockType: punchTypes.in }
  const guess = guessByTime(shift, time, now)
  if (!is(workStates.onDuty) && !is(workStates.overtime)) return guess

  const atWork = (detail: string, clockType?: PunchType) => ({ text: '上班中', detail, clockType })
  if (!isOn(staffPO.isCompane))
    return atWork(`排钟时间  ${restEndTime ? shift.restEndTime : shift.onTime}`, guess.clockType)
  if (isOn(shift.isRest) && !restStartTime) return atWork(`中休时间  ${shift.restStartTime}`, punchTypes.in)
  if (!isOn(shift.isRest) || restEndTime) return atWork(`下班时间  ${shift.offTime}`, punchTypes.out)
  return guess
}

/** A day's clocks by kind; kinds without any are left out. */
export function clockText({ lunClock, dianClock, jiaClock, yueClock, minClock }: DailyWork) {
  const count = (kind: string, clocks?: number) => (clocks ? kind + clocks : '')
  const counts = [
    count('轮', lunClock),
    count('  点', dianClock),
    count('  加', jiaClock),
    count('  约', yueClock),
    count('  小项', minClock),
  ]
  return counts.join('') || '无'
}
