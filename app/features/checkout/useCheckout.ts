import { checkoutAccepted, payKindNames, same, type BillLine, type CashierLine } from '@contract'
import { computed, shallowRef, watch } from 'vue'
import { longToast } from '@/common/feedback'
import { NoAnswer, orOnceMore, reasonOf, Refusal, sendPost } from '@/common/request'
import { useCheckoutLock } from '@/features/bills/checkoutLock'
import { isDue } from '@/features/bills/lines'
import { tell } from '@/features/payments/scanResults'
import { usePayments } from '@/features/payments/usePayments'
import { useSubmitLock, showModal, waitFor } from '@/frame'
import { useStoreSettings } from '@/store/settings'
import { cardShare, figuresOf, hasSameFunds } from './amounts'
import { isOfOtherGuests, isSameBill, lostChoices, owesTheSame } from './carryOver'
import { cardFields, orderOf } from './order'
import type { Payers, Priced } from './priced'
import { areSettled, unansweredCheckouts } from './unanswered'
import { useBill } from './useBill'
import { useRemark } from './useRemark'

/** What the pages for coupons, vouchers and the like get of the checkout. */
export type OpenBill = Pick<ReturnType<typeof useBill>, 'bill' | 'steps' | 'change' | 'redeem'>
export type Checkout = ReturnType<typeof useCheckout>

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
  const open = useBill(payers, adaptPayments)
  const { bill, loading, figures, terms, steps } = open

  /** The keys of the lines that were due when the bill was loaded. A new price may show some of them as settled. */
  const scanKeys = shallowRef<string[]>([])
  const unanswered = unansweredCheckouts()
  /** False for a bill that was found settled, perhaps by a colleague. */
  let isConfirmed = false
  const payments = usePayments({
    due: () => figures.value.due,
    scanKeys: () => scanKeys.value,
    card: () => terms.value,
    check,
    submit,
    refused: reload,
  })

  /** True while the bill is loaded and its scanned payments are checked. */
  const opening = shallowRef(false)
  /** Loads the bill anew with the cashier's choices. Returns true if they have been told of a change. */
  async function reload() {
    opening.value = true
    const before = loading.data.value && bill.value
    await loading.reload()
    const { lines, stored } = bill.value
    // The bill may show that a checkout without a reply can't arrive any more.
    if (!loading.failed.value) unanswered.noteBill(stored)
    const formerKeys = [...scanKeys.value, ...lines.map(scanKeyOf)]
    scanKeys.value = lines.filter(isDue).map(scanKeyOf)
    const hasChanged = !!before && (await tellChanges(before))
    await payments.review(formerKeys)
    opening.value = false
    return hasChanged
  }
  // Loaded only after locking: before that, others can still change the bill.
  void lock.locked.then(reload)

  /**
   * Tries again to get everything that is missing. The bill is reloaded in any case, because somebody else may have
   * held the lock and changed it.
   */
  const retry = useSubmitLock(async () => {
    // Before anything else: a reloaded bill has another price, and with it other payments.
    if (unanswered.isOpen() && (await payments.held(hasArrived))) return conclude()
    readRemark()
    const kinds = payments.kindList
    const [isHeld] = await Promise.all([waitFor(lock.lock()), kinds.data.value || kinds.reload()])
    await reload()
    if (!isHeld) longToast(lockFailure.value)
    return false
  })

  /**
   * Tells the cashier that another phone has changed the bill, and which choices were lost by that. Returns false if
   * there is nothing to tell.
   */
  async function tellChanges(before: Priced) {
    const lost = lostChoices(before, bill.value)
    const hint = '账单已变化，请核对后再结账'
    if (lost.length) await tell(`${hint}。已取消：${lost.join('、')}。`)
    else if (loading.failed.value) longToast(loading.failed.value)
    else if (!owesTheSame(bill.value.stored, before.stored) || !isSamePrice(bill.value, before))
      longToast(hint)
    else if (!isSameCard(bill.value, before)) longToast('会员卡余额已变化，请核对后再结账')
    else return false
    return true
  }

  const isSameCard = (now: Priced, before: Priced) =>
    !before.choice || hasSameFunds(now.choice?.card, before.choice.card)

  const isSamePrice = (now: Priced, before: Priced) => {
    const [one, other] = [now, before].map(({ lines }) => figuresOf(lines, settings.record.isWipe))
    return one!.due === other!.due && one!.memberCardCanPay === other!.memberCardCanPay
  }

  /** Keeps the payments in step with a new price: the amount on the card, and whose money it is. */
  function adaptPayments(now: Priced, before: Priced) {
    if (isOfOtherGuests(now.lines, before.lines)) payments.lines.value = []
    const name = payKindNames.card
    const [card, former] = [now.choice?.card, before.choice?.card]
    // What the cashier has entered stands, whatever another till does with the card meanwhile.
    const stands = hasSameFunds(card, former) || (same(card?.id, former?.id) && payments.isTyped(name))
    if (!stands) payments.remove(name)
    const kind = payments.kindNamed(name)
    if (!terms.value || !kind) return
    if (payments.isSetToNothing(name)) return
    const was = payments.takenBy(name)
    const others = payments.received.value - (was ?? 0)
    // As long as the price stays the same, so does the amount that the cashier has entered.
    const share =
      was !== undefined && isSamePrice(now, before)
        ? Math.min(was, terms.value.limit)
        : cardShare(terms.value, figures.value.due, others, was)
    if (share === undefined) payments.remove(name)
    else if (share !== was) payments.put(kind, share)
  }
  watch(payments.kindList.data, () => adaptPayments(bill.value, bill.value))

  /** True if it is certain that the payments shown have settled the bill, though no reply has said so. */
  const isBooked = () => unanswered.outcome(payments.summary.value) === 'booked'

  /** Looks whether a checkout without a reply has settled the bill. */
  async function hasArrived() {
    const isSettled = await waitFor(open.read().then(unanswered.noteBill, () => false))
    if (isSettled) await payments.scan.finish({ traced: true, sent: isBooked() })
    return isSettled
  }

  /** The bill at its present price. Nothing if the backend refuses by now what the cashier has chosen. */
  function presentPrice() {
    const priced = orOnceMore(() => steps.priceAgain(bill.value)).catch((error: unknown) => {
      if (!(error instanceof Refusal)) throw error
      return undefined
    })
    // If the bill has changed, nobody waits for its price.
    priced.catch(() => {})
    return priced
  }

  /** True if the price is the one that the cashier sees, and the card still has what it is to pay. */
  function isAsShown(priced?: Priced) {
    const byCard = payments.takenBy(payKindNames.card) ?? 0
    return !!priced && isSamePrice(priced, bill.value) && byCard <= (steps.termsOf(priced)?.limit ?? 0)
  }

  /**
   * Locks and compares the bill again before money is taken: somebody may have broken the lock by hand, and settled
   * the bill elsewhere.
   */
  async function check(found: () => void) {
    try {
      const isHeld = await lock.lock()
      if (!isHeld && !unanswered.isOpen()) throw new Error(lockFailure.value)
      // The price is asked for together with the lines. It counts if they are still those that the cashier sees.
      const priced = presentPrice()
      const now = await open.read()
      if (unanswered.noteBill(now)) {
        if (isBooked()) found()
        return 'accepted'
      }
      if (!isHeld) throw new Error(lockFailure.value)
      const isCurrent = isSameBill(now, bill.value) && isAsShown(await priced)
      if (isCurrent || !(await reload())) return 'ready'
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
      isConfirmed = true
      return 'accepted'
    } catch (error) {
      const sent = checkoutCreateDTO.discountList.map(({ id }) => id)
      const isLost = error instanceof NoAnswer
      if (isLost) unanswered.lost(sent, payments.summary.value)
      // Checked after a refusal as well: an earlier submit may have arrived late, or the browser has sent this one
      // twice by itself. What comes back is then the refusal of the second.
      const isPaid = await open.read().then(
        (now) => (isLost ? unanswered.noteBill(now) : areSettled(sent, now)),
        () => false,
      )
      if (!isPaid) throw error
      // Right after a lost reply, it was this submit that settled the bill; unless an earlier one with other payments did.
      isConfirmed = isLost && isBooked()
      return isConfirmed ? 'accepted' : 'traced'
    }
  }

  /**
   * The bill may have been settled by other payments: by a checkout that had no reply, before the cashier took the money
   * in another way, or by a colleague while the guest was paying here.
   */
  function outcome() {
    if (isConfirmed) return '结账成功！'
    const taken = payments.summary.value
    const isDoubtful = taken && unanswered.outcome(taken) === 'doubtful'
    const settled = unanswered.hasMore() ? '上次结账已成功，此后新增的消费还未结！' : '消费已结清！'
    return isDoubtful ? `${settled}本次的${taken}可能未入账，请核对收款。` : settled
  }

  /**
   * Tells the outcome and ends the visit. The next step is to vacate the room or to return the tag, which the lock would
   * prevent. So it is released while the cashier reads.
   */
  async function conclude() {
    const released = lock.release()
    const confirmed = await showModal({ title: '提示', content: outcome() })
    await payments.held(() => waitFor(released))
    // A later attempt may have succeeded while the cashier was reading.
    if (!lock.isFree()) longToast('解锁房间失败')
    onPaid(confirmed)
    return true
  }

  /** True if the figures shown are final: nothing is loading or being priced. */
  const isSteady = computed(() => !!loading.data.value && !opening.value && !open.busy.value)

  const checkOut = useSubmitLock(async () => {
    if (!isSteady.value) return false
    if (!unanswered.isOpen()) {
      if (payments.excess.value) return false
      if (!bill.value.lines.some(isDue))
        return void (await showModal({ title: '提示', content: `${payer}无待结消费！` }))
    }
    if (!(await payments.pay())) return false
    return conclude()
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
