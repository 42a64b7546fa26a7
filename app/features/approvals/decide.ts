import {
  auditStates,
  same,
  type BillDecision,
  type CardBillDecision,
  type Id,
  type ToDoItem,
  type Verdict,
} from '@contract'
import { foundIn, sendOnce } from '@/common/sendOnce'
import { replyOrToast } from '@/common/feedback'
import { dataOf, NotSent, sendGet, sendPost } from '@/common/request'
import { emit, msg, showModal, waitFor } from '@/frame'
import { getBill, getTodo, isAboutBill, paths, type TodoRef } from './requests'

/** A decision on one request. */
export interface Decision {
  request: TodoRef
  verdict: Verdict
  /** A bill as the reviewer has corrected it. Without this, the correction is decided as it was asked for. */
  corrected?: BillDecision | CardBillDecision
  /** Sent only when the request is decided in the list. */
  storeId?: Id
}

/** `about` names the request where the page behind the question shows others, too. */
export const confirmVerdict = (verdict: Verdict, about?: string) =>
  showModal({ content: verdict === auditStates.approved ? '确定审核通过吗？' : '确定驳回吗？', about })

function requestFor(decision: Decision) {
  const to = paths()
  const { request, verdict, corrected, storeId } = decision
  const { id, type } = request
  if (corrected && 'saleList' in corrected) return sendPost(to.decideCardBill, corrected)
  if (corrected) return sendPost(to.decideBill, corrected)
  if (isAboutBill(request)) return sendGet(to.decideAsAsked, { id, statusType: verdict })
  return sendPost(to.decide, { type, auditFlag: verdict, id, storeId })
}

/**
 * Sends a decision and tells the user how it went. Returns `true` if it was accepted. Sending it again does no harm,
 * because the backend refuses a second decision on the same request.
 */
async function send(decision: Decision) {
  if (!(await replyOrToast(requestFor(decision)))) return false
  msg(decision.verdict === auditStates.approved ? '审核成功' : '驳回成功')
  emit('FreshTodos', [decision.request])
  return true
}

/**
 * Approves all pending requests of a type, and tells the user how it went. The backend approves whatever is pending at
 * that moment, so `readPending` reads it first: it must be the same as `shown`, to which the user has agreed.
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
  msg(foundIn(reply) || '审核成功')
  emit('FreshTodos', [])
  return true
}

const stateOf = async (request: TodoRef) =>
  isAboutBill(request)
    ? (await dataOf(getBill(request))).checkout.statusType
    : (await dataOf(getTodo(request))).auditFlag

/**
 * Decides one request. Even if that doesn't succeed, the request may be `settled`: somebody else was quicker, or only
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
