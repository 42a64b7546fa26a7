import { isOn, type AttendanceRecord, type Shift } from '@contract'
import { toArray } from '@/common/formats'

const overtime = (side: string, minutes: string, punch: string) =>
  `${side}${String(minutes) === '0' ? '' : `${minutes}分钟`}${punch}算加班；`

/** Three lines on a shift: its hours, when its technicians join the queue, and what counts as overtime, if anything. */
export function shiftRules(shift: Shift): string[] {
  const hours = [`${shift.name} ${shift.onTime}-${isOn(shift.isNextDay) ? '次日' : ''}${shift.offTime}`]
  const queueing = [isOn(shift.isOnWork) ? '刷卡上班自动排钟；' : '上班开始排钟；']
  if (isOn(shift.isRest)) {
    hours.push(`中休${shift.restStartTime}-${shift.restEndTime}`)
    queueing.push(isOn(shift.isRestCompane) ? '休息刷卡排钟；' : '休息结束统一排钟；')
  }
  const early = isOn(shift.isOvertimeUp) ? overtime('提前', shift.overtimeUp, '上班') : ''
  const late = isOn(shift.isOvertimeDown) ? overtime('延迟', shift.overtimeDown, '下班') : ''
  return [hours.join('  '), queueing.join(''), early + late].filter(Boolean)
}

const firstOf = (times: string) => toArray(times)[0]

/**
 * A day's punches in their order. `leaving` makes the text of the clock-out, whose `endTime` may hold several times.
 */
export const punchSteps = (
  records: AttendanceRecord[],
  leaving = (endTime: string) => `下班 ${firstOf(endTime)}`,
): string[] =>
  records
    .flatMap(({ startTime, restStartTime, restEndTime, endTime }) => [
      startTime && `上班 ${firstOf(startTime)}`,
      restStartTime && `中休下班 ${restStartTime}`,
      restEndTime && `中休上班 ${restEndTime}`,
      endTime && leaving(endTime),
    ])
    .filter((step): step is string => !!step)
