import { clockOps as op, queuePlaces, type Id } from '@contract'
import type { Ref } from 'vue'
import { replyOrToast } from '@/common/feedback'
import { dataOf } from '@/common/request'
import { outcomeOf, type Outcome } from '@/features/technicians/clockOperations'
import { queueOperations } from '@/features/technicians/queueOperations'
import { suspensionOf } from '@/features/technicians/requests'
import { msg } from '@/frame'
import type { OwnClock } from './clock'
import { getStaffInfo } from './requests'
import { briefly, failingBriefly, ownOperations, prompts, type Sequel } from './submit'

/** An operation that the technician only has to confirm. */
interface Confirmation {
  title: string
  send: () => Promise<Outcome | void>
  sequel?: Sequel
}

/** The operations that end a clock, by their numbers. */
export function onClock(clock: Readonly<Ref<OwnClock>>) {
  const operations = () => ownOperations(clock.value)
  const sequel = { oneTry: true }
  const ended = { ...sequel, prompt: prompts.ended }
  return {
    [op.giveBack]: {
      title: '退钟',
      send: () => operations().giveBack(failingBriefly('客人退钟失败')),
      sequel,
    },
    [op.end]: { title: '下钟', send: () => operations().end(briefly), sequel: ended },
    [op.endAndSuspend]: {
      title: '下钟停牌',
      send: () => operations().endAndSuspend(failingBriefly('技师下钟停牌失败')),
      sequel: ended,
    },
  } satisfies Record<number, Confirmation>
}

const ownQueue = (staffId: Id) =>
  queueOperations(staffId, async () => (await dataOf(getStaffInfo())).lineUpPO?.status)

/** Puts the technician back into all their queues, at their old place. */
async function endSuspension(staffId: Id): Promise<Outcome | void> {
  const queue = ownQueue(staffId)
  const wording = failingBriefly('取消停牌失败')
  const former = await queue.findFormerEnd().catch(() => undefined)
  if (former) return outcomeOf(Promise.resolve(former), wording)
  const suspension = (await replyOrToast(suspensionOf(staffId), failingBriefly('获取技师所在排钟分组失败')))
    ?.data
  if (!suspension) return 'failed'
  const companeGroupList = suspension.companeGroupDTOS.map(({ groupId }) => groupId)
  if (!companeGroupList.length) return msg('排钟分组为必填项')
  const end = { position: queuePlaces.former, rollPass: 0, staffId: suspension.staffId, companeGroupList }
  return outcomeOf(queue.endSuspension(end), wording)
}

/** The operations on a technician's place in the queue, by their numbers. */
export function inQueue(staffId: Id, bookingId?: Id) {
  const { suspend, seeBooking, cancelBooking } = ownQueue(staffId)
  return {
    [op.endSuspension]: () => ({
      title: '取消停牌',
      question: '是否取消停牌？',
      send: () => endSuspension(staffId),
    }),
    [op.suspend]: () => ({
      title: '停牌',
      question: '是否确认停牌？',
      send: () => outcomeOf(suspend(), failingBriefly('技师停牌失败')),
    }),
    [op.cancelBooking]() {
      const booking = seeBooking(bookingId)
      return {
        title: '取消预约',
        question: '是否确认取消预约?',
        send: () => outcomeOf(cancelBooking(booking), failingBriefly('技师取消预约失败')),
      }
    },
  } satisfies Record<number, () => Confirmation & { question: string }>
}
