/*
 * Picks the one block of captioned rows that fits the technician's present state. `detailsOf`
 * looks at the line-up and returns a title with rows from `clockRows`, from `bookingRows` or from
 * the queue groups, or undefined if there is nothing to show.
 */
import { techStates, type LineUp, type Reservation, type WorkData } from '@contract'
import { maskPhone } from '@/common/formats'
import { isOnClock } from '@/features/ownClock/clock'
import { itemText, roomText } from '@/features/ownClock/texts'

type Row = [caption: string, value: string | number | null | undefined]

/**
 * The hand tag row exists only if `handTags` is set. A fee of 0 still shows as ￥0, since only null
 * or undefined leaves it blank, and a missing remaining time counts as 0 minutes.
 */
const clockRows = (lineUp: LineUp, handTags: boolean): Row[] => [
  ['服务房间', roomText(lineUp)],
  ...(handTags ? [['服务手牌', lineUp.companeRoom?.handCode] satisfies Row] : []),
  ['上钟项目', itemText(lineUp)],
  ['剩余时长', `${lineUp.time || 0}分钟`],
  ['上钟时间', lineUp.serviceStartTime],
  ['预计下钟', lineUp.serviceEndTime],
  ['上钟类型', lineUp.clockType],
  ['服务费', lineUp.serviceMoney == null ? '' : `￥${lineUp.serviceMoney}`],
  ['销售', lineUp.saleCardNo],
  ['接待', lineUp.reception],
]

/**
 * Needs both parts: a code without a name, or the reverse, yields an empty value instead of half a
 * text.
 */
const staffText = (code?: string, name?: string) => code && name && `${code} ${name}`

const bookingRows = (booking: Partial<Reservation> = {}): Row[] => [
  ['预约客人', booking.people],
  ['手机号码', maskPhone(booking.phone)],
  ['预约项目', booking.itemName],
  ['保留时间', `提前${booking.beforeTime ?? ''}分钟,保留${booking.keepTime ?? ''}分钟`],
  ['抵达时间', booking.comingTime],
  ['销售', staffText(booking.saleCode, booking.saleName)],
  ['接待', staffText(booking.receptionCode, booking.receptionName)],
]

/** What stands below the operations: the clock, the booking, or the places in the queues. */
export function detailsOf({ lineUpPO, groupInfoPOList }: WorkData, handTags: boolean, booking?: Reservation) {
  if (!lineUpPO) return undefined
  const { status } = lineUpPO
  // Comes before the checks of `status`, so a running clock wins over a booking or a place in a
  // queue.
  if (isOnClock(lineUpPO)) return { title: '排钟信息', rows: clockRows(lineUpPO, handTags) }
  if (status === techStates.booked) return { title: '预约信息', rows: bookingRows(booking) }
  const isQueued = status === techStates.free || status === techStates.suspended
  // Without any group there would be a title above nothing, so the block is left out.
  if (!isQueued || !groupInfoPOList?.length) return undefined
  return {
    title: '排钟位置',
    rows: groupInfoPOList.map(({ groupName, position }): Row => [groupName, position]),
  }
}
