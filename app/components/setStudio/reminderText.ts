import { reminderTypes, type RoomReminder } from '@contract'

/** The names of the kinds of reminders, in the order of `reminderTypes`. */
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

/** A newer backend may send kinds that have no text here. */
export const hasText = ({ type }: RoomReminder) => Number(type) - 1 in reminderNames

/** A part of a reminder's text. Minutes are highlighted. */
export type Piece = string | { minutes: number }

/** Some durations arrive with a sign that has no meaning. */
const lasting = (minutes: unknown, passed: number) => ({ minutes: Math.abs(Number(minutes)) + passed })

/** Minutes until a booking is cancelled. A negative figure doesn't count down. */
export const minutesToCancel = ({ object: { minutesSinceEnd } }: RoomReminder, passed: number) =>
  Number(minutesSinceEnd) > 0 ? Math.max(Number(minutesSinceEnd) - passed, 0) : Number(minutesSinceEnd)

/** The text of a reminder, `passed` minutes after it arrived. */
export function reminderText({ type, object }: RoomReminder, passed: number): Piece[] {
  const name = reminderNames[Number(type) - 1]!
  switch (Number(type)) {
    case reminderTypes.waiting:
      return [
        '已等',
        lasting(object.waitTimeNum, passed),
        '，预计等',
        { minutes: Math.max(Number(object.estimateTimeNum) - passed, 0) },
      ]
    case reminderTypes.notReported:
      return [name, lasting(object.min, passed)]
    case reminderTypes.reserved:
      return [`预约至${object.formattedEndTime}，请尽快入客`]
    case reminderTypes.calledWaiter:
    case reminderTypes.calledTea:
      return [name, lasting(object.minutesSinceEnd, passed)]
  }
  return [name, lasting(object.leaveTime, passed)]
}
