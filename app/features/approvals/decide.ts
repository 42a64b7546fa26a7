import { auditStates, same, type BillDecision, type CardBillDecision, type Id, type Verdict } from '@contract'
import { attempt, dataOf, sendGet, sendPost } from '@/common/request'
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

/** The approval of all that is pending of a kind. */
interface Wholesale {
  allOfType: string
  verdict: typeof auditStates.approved
}

export const confirmVerdict = (verdict: Verdict) =>
  showModal({ content: verdict === auditStates.approved ? '确定审核通过吗？' : '确定驳回吗？' })

function call(decision: Decision | Wholesale) {
  const to = paths()
  if ('allOfType' in decision) return sendGet(to.approveAll, { type: decision.allOfType }, 'JSON')
  const { request, verdict, corrected, storeId } = decision
  const { id, type } = request
  if (corrected && 'saleList' in corrected) return sendPost(to.decideCardBill, corrected, 'JSON')
  if (corrected) return sendPost(to.decideBill, corrected, 'JSON')
  if (isAboutBill(request)) return sendGet(to.decideAsAsked, { id, statusType: verdict }, 'JSON')
  return sendPost(to.decide, { type, auditFlag: verdict, id, storeId }, 'JSON')
}

/**
 * Sends a decision and tells how it went; `true` when it was accepted. Sending it again does no harm, since the backend
 * takes one word on a request and refuses the second.
 */
export async function send(decision: Decision | Wholesale) {
  if (!(await attempt(call(decision)))) return false
  msg(decision.verdict === auditStates.approved ? '审核成功' : '驳回成功')
  emit('FreshTodos', 'request' in decision ? [decision.request] : [])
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
