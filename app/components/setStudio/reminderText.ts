import type { RoomReminder } from '@contract'

/** Tabs of the kinds of reminders, kind 1 first. */
export const reminderNames = [
  '等待',
  '超时未报',
  '服务超时',
  '待付款',
  '预约',
  '呼叫服务员',
  '呼叫茶水',
  '待退房',
]

/** A piece of a reminder; minutes stand out. */
export type Piece = string | { minutes: number }

/** Some figures arrive signed, but only tell how long something lasts. */
const lasting = (minutes: unknown, passed: number) => ({ minutes: Math.abs(Number(minutes)) + passed })

/** Minutes until a booking is cancelled. A negative figure doesn't move. */
export const minutesToCancel = ({ object: { minutesSinceEnd } }: RoomReminder, passed: number) =>
  Number(minutesSinceEnd) > 0 ? Math.max(Number(minutesSinceEnd) - passed, 0) : Number(minutesSinceEnd)

/** What a reminder says, so many minutes after it has arrived. */
export function reminderText({ type, object }: RoomReminder, passed: number): Piece[] {
  const name = reminderNames[Number(type) - 1] ?? ''
  switch (Number(type)) {
    case 1:
      return [
        '已等',
        lasting(object.waitTimeNum, passed),
        '，预计等',
        { minutes: Math.max(Number(object.estimateTimeNum) - passed, 0) },
      ]
    case 2:
      return [name, lasting(object.min, passed)]
    case 5:
      return [`预约至${object.formattedEndTime}，请尽快入客`]
    case 6:
    case 7:
      return [name, lasting(object.minutesSinceEnd, passed)]
  }
  return [name, lasting(object.leaveTime, passed)]
}
