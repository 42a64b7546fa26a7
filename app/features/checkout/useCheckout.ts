import { checkoutAccepted, payKindNames, same, type BillLine, type CashierLine, type Id } from '@contract'
import { computed, shallowRef, watch } from 'vue'
import { longToast } from '@/common/feedback'
import { NoAnswer, reasonOf, Refusal, sendPost } from '@/common/request'
import { isDue } from '@/features/bills/lines'
import { tell } from '@/features/payments/scanResults'
import { usePayments } from '@/features/payments/usePayments'
import { useCheckoutLock } from '@/features/rooms/checkoutLock'
import { useSubmitLock, showModal, waitFor } from '@/frame'
import { useStoreSettings } from '@/store/settings'
import { cardShare, figuresOf, hasSameFunds } from './amounts'
import { lostChoices } from './carryOver'
import { cardFields, orderOf } from './order'
import type { Payers, Priced } from './priced'
import { useBill } from './useBill'
import { useRemark } from './useRemark'

/** What the pages for coupons, vouchers and the like get of the checkout. */
export type OpenBill = Pick<ReturnType<typeof useBill>, 'bill' | 'steps' | 'change'>
export type Checkout = ReturnType<typeof useCheckout>

/** What is owed, as a text to compare; choices such as discounts make no difference. */
const debtOf = (lines: BillLine[]) =>
  lines
    .filter(isDue)
    .map(({ id, number, originalMoney, serviceMoney }) => [id, number, originalMoney, serviceMoney].join())
    .sort()
    .join(';')

const scanKeyOf = ({ id }: BillLine) => `line ${id}`

/**
 * One visit to the checkout: the lock, the bill, its payments and the submit. `onPaid` gets the cashier's answer to
 * "结账成功！".
 */
export function useCheckout(payers: Payers, onPaid: (confirmed: boolean) => void) {
  const settings = useStoreSettings()
  const payer = payers.handCodes ? '手牌' : '房间'
  const lock = useCheckoutLock(payers)
  const lockFailure = computed(() => lock.failed.value && `锁定${payer}失败：${lock.failed.value}`)
  const { remark, readRemark } = useRemark(payers.roomCodes)
  const open = useBill(payers, placeCardLine)
  const { bill, loading, figures, terms } = open

  /** The keys of the lines that were due when the bill was loaded. A new price may show some of them as settled. */
  const scanKeys = shallowRef<string[]>([])
  /** The due lines of a checkout that had no reply. */
  let unanswered: Id[] | undefined
  /** The payments of each checkout that had no reply, as texts. */
  const unansweredPayments = new Set<string>()
  const payments = usePayments({
    due: () => figures.value.due,
    scanKeys: () => scanKeys.value,
    card: () => terms.value,
    check,
    submit,
  })

  /** True while the bill is loaded and its scanned payments are checked. */
  const opening = shallowRef(false)
  async function reload() {
    opening.value = true
    const before = loading.data.value && bill.value
    await loading.reload()
    const { lines } = bill.value
    const formerKeys = [...scanKeys.value, ...lines.map(scanKeyOf)]
    scanKeys.value = lines.filter(isDue).map(scanKeyOf)
    if (before) await tellChanges(before)
    await payments.review(formerKeys)
    opening.value = false
  }
  // Loaded only after locking: before that, others can still change the bill.
  void lock.locked.then(reload)

  /**
   * Tries again to get everything that is missing. The bill is reloaded in any case, because somebody else may have
   * held the lock and changed it.
   */
  const retry = useSubmitLock(async () => {
    readRemark()
    const kinds = payments.kindList
    const [isHeld] = await Promise.all([waitFor(lock.lock()), kinds.data.value || kinds.reload()])
    await reload()
    if (!isHeld) longToast(lockFailure.value)
  })

  /** Tells the cashier that another phone has changed the bill, and which choices were lost by that. */
  async function tellChanges(before: Priced) {
    const lost = lostChoices(before, bill.value)
    const hint = '账单已变化，请核对后再结账'
    if (lost.length) await tell(`${hint}。以下优惠已取消：${lost.join('、')}。`)
    else if (loading.failed.value) longToast(loading.failed.value)
    else if (debtOf(before.stored) !== debtOf(bill.value.stored)) longToast(hint)
  }

  const isSamePrice = (now: Priced, before: Priced) => {
    const [one, other] = [now, before].map(({ lines }) => figuresOf(lines, settings.record.isWipe))
    return one!.due === other!.due && one!.memberCardCanPay === other!.memberCardCanPay
  }

  function placeCardLine(now: Priced, before: Priced) {
    const name = payKindNames.card
    if (!hasSameFunds(now.choice?.card, before.choice?.card)) payments.remove(name)
    const kind = payments.kindNamed(name)
    if (!terms.value || !kind) return
    const was = payments.takenBy(name)
    const others = payments.received.value - (was ?? 0)
    // As long as the price stays the same, so does the amount that the cashier has entered.
    const share =
      was !== undefined && isSamePrice(now, before)
        ? Math.min(was, terms.value.limit)
        : cardShare(terms.value, figures.value.due, others, was)
    if (share === undefined) payments.remove(name)
    else payments.put(kind, share)
  }
  watch(payments.kindList.data, () => placeCardLine(bill.value, bill.value))

  const wasAccepted = (now: BillLine[]) =>
    !!unanswered && !now.some((line) => isDue(line) && unanswered?.some((id) => same(id, line.id)))

  /**
   * Locks and compares the bill again before money is taken: somebody may have broken the lock by hand, and settled
   * the bill elsewhere.
   */
  async function check() {
    try {
      const isHeld = await lock.lock()
      if (!isHeld && !unanswered) throw new Error(lockFailure.value)
      const now = await open.read()
      if (wasAccepted(now)) return 'accepted'
      if (!isHeld) throw new Error(lockFailure.value)
      if (debtOf(now) === debtOf(bill.value.stored)) return 'ready'
      await reload()
    } catch (error) {
      longToast(reasonOf(error))
    }
    return 'stopped'
  }

  async function submit(taken: CashierLine[]) {
    const { choice } = bill.value
    const checkoutCreateDTO = orderOf(bill.value, payers, remark.value, settings.record.isWipe)
    const cashierCreateList = taken.map((line) =>
      choice && line.paymentName === payKindNames.card ? { ...line, ...cardFields(choice) } : line,
    )
    try {
      const asked = { cashierCreateList, checkoutCreateDTO }
      const reply = await sendPost('/api/staffApplet/room/createCheckout', asked)
      if (!checkoutAccepted.includes(reply.errCode)) throw new Refusal(reply)
      unansweredPayments.clear()
      return 'accepted'
    } catch (error) {
      if (error instanceof NoAnswer) {
        unanswered = checkoutCreateDTO.discountList.map(({ id }) => id)
        unansweredPayments.add(payments.summary.value)
      }
      // Checked after a refusal as well: an earlier submit without a reply may have arrived late, and be the reason
      // for the refusal.
      const isSettled = unanswered && (await open.read().then(wasAccepted, () => false))
      if (!isSettled) throw error
      // Under the lock nobody else can have settled the bill, so one of this page's submits did. If there were
      // several, it may have been one with other payments.
      return unansweredPayments.size === 1 && error instanceof NoAnswer ? 'accepted' : 'traced'
    }
  }

  /**
   * The cashier may have believed that a checkout had failed, and have taken the money in another way since: tells
   * them which payments were booked.
   */
  async function tellWhatWasBooked() {
    const tries = [...unansweredPayments]
    if (tries.every((sent) => sent === payments.summary.value)) return
    const booked = tries.map((sent) => sent || '￥0.00').join('，或')
    await tell(`此前没有收到答复的结账已生效，收款为：${booked}。请核对：如已另行收款，请退还顾客。`)
  }

  /** True if the figures shown are final: nothing is loading or being priced. */
  const isSteady = computed(() => !!loading.data.value && !opening.value && !open.busy.value)

  const checkOut = useSubmitLock(async () => {
    if (!isSteady.value) return false
    if (!unanswered) {
      if (payments.excess.value) return false
      if (!bill.value.lines.some(isDue))
        return void (await showModal({ title: '提示', content: `${payer}无待结消费！` }))
    }
    if (!(await payments.pay())) return false
    // Unlocked right away, because the next steps are to vacate the room or to return the tag, which the lock would
    // prevent.
    if (!(await payments.held(() => waitFor(lock.release())))) longToast('解锁房间失败')
    await tellWhatWasBooked()
    onPaid(await showModal({ title: '提示', content: '结账成功！' }))
    return true
  })

  return {
    ...open,
    loading: { ...loading, reload: retry },
    payments,
    remark,
    isSteady,
    lockFailure,
    retry,
    checkOut,
  }
}
