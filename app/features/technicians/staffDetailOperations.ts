import { boardOps as op, queuePlaces, type ApiReply, type Id, type TechQueueEntry } from '@contract'
import { reactive, watch } from 'vue'
import { replyOrLongToast, toastOutcome, prefixed, longToast, wasAnswered } from '@/common/feedback'
import { clockOf } from '@/features/technicians/clock'
import { clockDialogs, type ClockHost } from '@/features/technicians/clockDialogs'
import { senders, type Outcome } from '@/features/technicians/clockOperations'
import EndSuspension, { type Return } from '@/features/technicians/EndSuspension.vue'
import { queueOperations } from '@/features/technicians/queueOperations'
import * as requests from '@/features/technicians/requests'
import { ifStillHere, useSubmitLock, openLayer, openPage, showModal, usePage } from '@/frame'

const worded = (done: string, failed: string) => ({ done, ...prefixed(failed) })
const noItems = prefixed('获取技师项目失败')
const texts: ClockHost['texts'] = {
  giveBack: worded('退钟成功', '客人退钟失败'),
  end: worded('下钟成功', '技师下钟失败'),
  endAndSuspend: worded('下钟停牌成功', '技师下钟停牌失败'),
  report: {
    ...worded('技师报钟成功!', '技师报钟失败,'),
    duration: 1500,
    missing: '请先选择一个手牌!',
    lookUp: prefixed('获取手牌失败'),
  },
  add: {
    ...worded('加钟成功!', '加钟失败'),
    noCount: '请选择加钟数量!',
    missing: '请选择加钟项目!',
    lookUp: noItems,
  },
  changeItem: { ...worded('更换项目成功!', '更换项目失败'), missing: '请选择更换项目!', lookUp: noItems },
  moveTag: { ...worded('手牌换房成功!', '手牌换房失败'), missing: '请输入需要更换的房间号!' },
  moveTechnician: { ...worded('技师换房成功!', '技师换房失败'), missing: '请输入需要更换的房间号' },
}

/** After these operations the page stays open. */
const staying: number[] = [op.changeItem, op.moveTag, op.moveTechnician]

interface StaffHost {
  /** Called whenever the page stays open after a try. */
  readAgain: () => unknown
  /** Reads the technician's record in the queue. */
  readStaff: () => Promise<TechQueueEntry | undefined>
  /** The technician as the page shows them, if it offers to cancel their booking. */
  booked: () => TechQueueEntry | undefined
}

/** What the front desk can do with a technician. */
export function useStaffOperations({ readAgain, readStaff, booked }: StaffHost) {
  const page = usePage()
  const place: Return = reactive({ bellsType: -1, position: queuePlaces.former, rollPass: 0 })
  let leaving = false

  function follows(outcome: Outcome, operation: number) {
    leaving = outcome === 'blocked' || (outcome === 'done' && !staying.includes(operation))
    if (leaving) page.later(operation === op.endClock ? 2000 : 1000, page.closePage)
    else readAgain()
  }

  /** Waits for an operation on the technician's place in the queue. Returns `true` if it succeeded. */
  async function inQueue(operation: number, call: Promise<ApiReply>, done: string, failed: string) {
    const isDone = await toastOutcome(call, done, prefixed(failed))
    follows(isDone ? 'done' : 'failed', operation)
    return isDone
  }
  const queueOf = (staffId: Id) => queueOperations(staffId, async () => (await readStaff())?.status)
  /** Looked at when the page offers it: by the time that somebody taps, the next guest's booking may hold them. */
  let booking: ReturnType<ReturnType<typeof queueOf>['seeBooking']> | undefined
  watch(booked, (staff) => (booking = staff && queueOf(staff.id).seeBooking()), { immediate: true })
  const confirmed = (content: string) => showModal({ title: '提示', content })

  async function endSuspension({ id }: TechQueueEntry) {
    const lookUp = async () => {
      const reply = await replyOrLongToast(requests.suspensionOf(id), prefixed('获取技师所在排钟分组失败'))
      // Somebody else may have ended it.
      if (!reply) readAgain()
      return reply?.data
    }
    const suspension = await ifStillHere(lookUp())
    if (!suspension) return
    const submit = async (companeGroupList: Id[]) => {
      if (!companeGroupList.length) return longToast('排钟分组为必填项')
      const { position, rollPass } = place
      const end = { position, rollPass: Number(rollPass), staffId: suspension.staffId, companeGroupList }
      const call = queueOf(id).endSuspension(end)
      if (await inQueue(op.endSuspension, call, '取消停牌成功!', '取消停牌失败'))
        Object.assign(place, { position: queuePlaces.former, rollPass: 0 })
      // A refusal means that somebody else has ended it.
      return wasAnswered(call)
    }
    await openLayer(EndSuspension, { suspension, place, submit })
  }

  const withoutClock: Record<number, (staff: TechQueueEntry) => unknown> = {
    [op.bookTechnician]: ({ id, staffName, code }) =>
      openPage('pages/storeOperations/register', { type: 1, id, name: staffName, cardNo: code }),
    [op.endSuspension]: endSuspension,
    [op.suspend]: async ({ id, code }) => {
      if (await confirmed(`是否确认将【${code}】号技师停牌?`))
        await inQueue(op.suspend, queueOf(id).suspend(), '停牌成功', '技师停牌失败')
    },
    [op.cancelBooking]: async ({ id, code, staffName }) => {
      const { seeBooking, cancelBooking } = queueOf(id)
      const seen = booking ?? seeBooking()
      if (await confirmed(`是否确认取消【${code}${staffName}】技师的预约?`))
        await inQueue(op.cancelBooking, cancelBooking(seen), '取消预约成功', '技师取消预约失败')
    },
  }

  const onOperationSelect = useSubmitLock(async (id: number, staff: TechQueueEntry) => {
    const clock = clockOf(staff)
    if (withoutClock[id]) await withoutClock[id](staff)
    else if (clock) await clockDialogs(clock, { texts, sender: senders.frontDesk, follows })[id]?.()
    return leaving
  })

  return { place, onOperationSelect }
}
