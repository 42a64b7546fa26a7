import {
  auditStates,
  type BillCorrection,
  type BillDecision,
  type CardBillDecision,
  type CardCorrection,
  type Verdict,
} from '@contract'
import { ref, watch, type Ref } from 'vue'
import { yuanText } from '@/common/cents'
import { useLoad, type LoadState } from '@/common/load'
import { dataOrToast } from '@/common/feedback'
import { msg, useSubmitLock, showModal, usePage } from '@/frame'
import { confirmVerdict, decide, type Decision } from './decide'
import { refundOf } from './paymentLines'
import { getBill, getPayKinds, storeIdOf, type TodoRef } from './requests'

const LEAVE_AFTER = 1000

/**
 * For the page of one request. Both return `true` if the page is about to close: that keeps a `useSubmitLock` locked.
 */
export function useDeciding({ reload }: LoadState) {
  const page = usePage()
  function leave() {
    page.later(LEAVE_AFTER, page.closePage)
    return true
  }
  async function send(decision: Decision) {
    const outcome = await decide(decision)
    if (outcome === 'settled') await reload()
    return outcome === 'accepted' && leave()
  }
  return { send, leave }
}

async function agreesToRefund(cents: number) {
  const refund = yuanText(cents)
  const content = `扫码支付金额减少${refund}元，是否确认扫码退款${refund}元（退款将原路返回）？`
  const agreed = await showModal({ content })
  if (!agreed) msg('已取消审核')
  return agreed
}

/** A backend may leave out a bill's empty lists. */
function withLists<Bill extends BillCorrection>(bill: Bill) {
  const lists = bill as Partial<CardCorrection>
  for (const name of ['cashierList', 'giveMoneyList', 'itemList', 'extraItemList'] as const)
    lists[name] ??= []
  lists.checkout!.royaltyList ??= []
  return bill
}

/** What differs between a consumption's bill and a card's. */
interface BillRules<Bill> {
  faultOf: (bill: Bill, verdict: Verdict, now: number) => string | undefined
  decisionOf: (bill: Bill, request: TodoRef, verdict: Verdict) => BillDecision | CardBillDecision
}

/** The review of a bill's correction: `state` holds it as it was asked for, `draft` as the reviewer has it. */
export function useBillReview<Bill extends BillCorrection>(request: TodoRef, rules: BillRules<Bill>) {
  const storeId = storeIdOf(request)
  const payKinds = useLoad(() => dataOrToast(getPayKinds(storeId), {}))
  const state = useLoad(async () => withLists(await dataOrToast(getBill<Bill>(request), {})))
  void payKinds.reload()
  void state.reload()

  const draft = ref() as Ref<Bill | undefined>
  watch(state.data, (bill) => (draft.value = structuredClone(bill)), { flush: 'sync' })

  const { send } = useDeciding(state)
  const submit = useSubmitLock(async (verdict: Verdict) => {
    if (!(await confirmVerdict(verdict))) return
    const bill = draft.value!
    const fault = rules.faultOf(bill, verdict, Date.now())
    if (fault) return msg(fault)
    const refund = verdict === auditStates.approved ? refundOf(bill.cashierList) : 0
    if (refund && !(await agreesToRefund(refund))) return
    return send({ request, verdict, corrected: rules.decisionOf(bill, request, verdict) })
  })

  return { storeId, payKinds, state, draft, submit }
}
