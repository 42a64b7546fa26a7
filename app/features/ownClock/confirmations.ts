import { clockOps as op, same, techStates, type ApiReply, type Id } from '@contract'
import { sendOnce } from '@/common/answers'
import { attempt, dataOf } from '@/common/request'
import { ClockChanged } from '@/features/technicians/clock'
import { outcomeOf, type Outcome } from '@/features/technicians/clockOperations'
import {
  cancelCircleCard,
  circleCard,
  staffCancelReservation,
  suspensionOf,
} from '@/features/technicians/requests'
import { msg } from '@/frame'
import type { OwnClock } from './clock'
import { getStaffInfo, nextBookingOf } from './requests'
import { briefly, failingBriefly, ownOperations, prompts, type Sequel } from './submit'

/** An operation that needs nothing but a yes. */
interface Confirmation {
  title: string
  send: () => Promise<Outcome | void>
  sequel: Sequel
}

/** The operations that end a clock, by their numbers. */
export function onClock(clock: OwnClock) {
  const { giveBack, end, endAndSuspend } = ownOperations(clock)
  const sequel = { fresh: '2', oneTry: true }
  const ended = { ...sequel, prompt: prompts.ended }
  return {
    [op.giveBack]: { title: '退钟', send: () => giveBack(failingBriefly('客人退钟失败')), sequel },
    [op.end]: { title: '下钟', send: () => end(briefly), sequel: ended },
    [op.endAndSuspend]: {
      title: '下钟停牌',
      send: () => endAndSuspend(failingBriefly('技师下钟停牌失败')),
      sequel: ended,
    },
  } satisfies Record<number, Confirmation>
}

/** Back into all their queues, at the old place. */
async function endSuspension(staffId: Id): Promise<Outcome | void> {
  const suspension = (await attempt(suspensionOf(staffId), failingBriefly('获取技师所在排钟分组失败')))?.data
  if (!suspension) return 'failed'
  const companeGroupList = suspension.companeGroupDTOS.map(({ groupId }) => groupId)
  if (!companeGroupList.length) return msg('排钟分组为必填项')
  const call = cancelCircleCard({ position: 0, rollPass: 0, staffId: suspension.staffId, companeGroupList })
  return outcomeOf(call, failingBriefly('取消停牌失败'))
}

async function bookingThatHolds(staffId: Id) {
  const [{ lineUpPO }, next] = await Promise.all([dataOf(getStaffInfo()), dataOf(nextBookingOf(staffId))])
  return lineUpPO?.status === techStates.booked ? next?.id : undefined
}

/**
 * The request names only the technician: sent again, or from an old page, it would cancel their next booking. Where the
 * screen hadn't read the booking yet, the first look says which one is meant.
 */
function cancelling(staffId: Id, meant?: Id) {
  return () =>
    sendOnce<ApiReply>({
      key: `cancel booking ${staffId}`,
      async before() {
        const holding = await bookingThatHolds(staffId)
        meant ??= holding
        if (!same(holding, meant)) throw new ClockChanged('预约已变化，请重新选择操作')
      },
      send: () => staffCancelReservation(staffId),
      trace: async () => !same(await bookingThatHolds(staffId), meant) && '预约已取消',
      certain: true,
    })
}

/** The operations on a technician's place in the queue, by their numbers. */
export function inQueue(staffId: Id, bookingId?: Id) {
  const sequel = { fresh: '3' }
  const cancel = cancelling(staffId, bookingId)
  return {
    [op.endSuspension]: {
      title: '取消停牌',
      question: '是否取消停牌？',
      send: () => endSuspension(staffId),
      sequel,
    },
    [op.suspend]: {
      title: '停牌',
      question: '是否确认停牌？',
      send: () => outcomeOf(circleCard(staffId), failingBriefly('技师停牌失败')),
      sequel,
    },
    [op.cancelBooking]: {
      title: '取消预约',
      question: '是否确认取消预约?',
      send: () => outcomeOf(cancel(), failingBriefly('技师取消预约失败')),
      sequel,
    },
  } satisfies Record<number, Confirmation & { question: string }>
}
