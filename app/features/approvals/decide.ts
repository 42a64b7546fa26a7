import {
  auditStates,
  same,
  type BillDecision,
  type CardBillDecision,
  type Id,
  type ToDoItem,
  type Verdict,
} from '@contract'
import { sendOnce } from '@/common/sendOnce'
import { replyOrToast } from '@/common/feedback'
import { dataOf, NotSent, sendGet, sendPost } from '@/common/request'
import { emit, msg, showModal, waitFor } from '@/frame'
import { getBill, getTodo, isAboutBill, paths, type TodoRef } from './requests'

/** The word on one request. */
export interface Decision {
  request: TodoRef
  verdict: Verdict
  /** A bill's lines as its page has corrected them; without, it is decided as it was asked for. */
  corrected?: BillDecision | CardBillDecision
  /** Only the list names one. */
  storeId?: Id
}

export const confirmVerdict = (verdict: Verdict) =>
  showModal({ content: verdict === auditStates.approved ? '确定审核通过吗？' : '确定驳回吗？' })

function call(decision: Decision) {
  const to = paths()

  const { request, verdict, corrected, storeId } = decision
  const { id, type } = request
  if (corrected && 'saleList' in corrected) return sendPost(to.decideCardBill, corrected)
  if (corrected) return sendPost(to.decideBill, corrected)
  if (isAboutBill(request)) return sendGet(to.decideAsAsked, { id, statusType: verdict })
  return sendPost(to.decide, { type, auditFlag: verdict, id, storeId })
}

/**
 * Sends a decision and tells how it went; `true` when it was accepted. Sending it again does no harm, since the backend
 * takes one word on a request and refuses the second.
 */
async function send(decision: Decision) {
  if (!(await replyOrToast(call(decision)))) return false
  msg(decision.verdict === auditStates.approved ? '审核成功' : '驳回成功')
  emit('FreshTodos', [decision.request])
  return true
}

/**
 * Approves all that is pending of a kind, and tells how that went. `readPending` reads the present ones, and `shown` are
 * those that the user has agreed to: the backend approves whatever there is when it is asked.
 */
export async function approveAllOf(type: string, shown: ToDoItem[], readPending: () => Promise<ToDoItem[]>) {
  const isAmong = (list: { id: Id }[]) => (id: Id) => list.some((one) => same(one.id, id))
  const order = shown.map(({ id }) => id)
  const reply = await replyOrToast(
    sendOnce({
      key: `approve all ${type}`,
      order,
      async before() {
        const now = await readPending()
        if (now.length !== order.length || !order.every(isAmong(now)))
          throw new NotSent('待办事项有变化，请核对后再同意')
      },
      send: () => sendGet(paths().approveAll, { type }),
      trace: async ({ order: sent }) => !sent.some(isAmong(await readPending())) && '这些待办事项已处理',
      certain: true,
    }),
  )
  if (!reply) return false
  msg('found' in reply ? reply.found : '审核成功')
  emit('FreshTodos', [])
  return true
}

const stateOf = async (request: TodoRef) =>
  isAboutBill(request)
    ? (await dataOf(getBill(request))).checkout.statusType
    : (await dataOf(getTodo(request))).auditFlag

/**
 * Decides one request. After anything but a success it may be `settled` all the same: somebody else was quicker, or only
 * the reply got lost.
 */
export async function decide(decision: Decision): Promise<'accepted' | 'settled' | 'open'> {
  if (await send(decision)) return 'accepted'
  const state = await waitFor(stateOf(decision.request)).catch(() => auditStates.pending)
  if (same(state, auditStates.pending)) return 'open'
  msg(same(state, auditStates.approved) ? '该申请已审核通过' : '该申请已被驳回')
  emit('FreshTodos', [decision.request])
  return 'settled'
}
