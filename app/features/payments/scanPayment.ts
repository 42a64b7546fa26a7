import { computed, onScopeDispose, shallowRef } from 'vue'
import { longToast, toastReason } from '@/common/feedback'
import { yuanText } from '@/common/cents'
import { dataOf, NoAnswer, reasonOf, sendPost } from '@/common/request'
import { device } from '@/device'
import { chooseFrom, showModal, usePage, waitFor } from '@/frame'
import { useSession } from '@/store/session'
import { charges, paysForAny, scans, type Charge, type KeptScan } from './keptScans'
import { askForRefund, askToRemove, giveUp, resultOf, scanOf, tell, type Result } from './scanResults'

const POLLS = 15
const BETWEEN_POLLS = 1000
/** A hanging request takes up to a minute, so a round of polls ends after this time, however few there were. */
const LONGEST_ROUND = 60_000

/** The guests' payment codes by `Charge.sentAt`, kept in memory only. */
const codes = new Map<number, string>()

/** Returns true if the cashier chose "支付成功". */
const askWhetherPaid = () =>
  showModal({
    title: '提示',
    content: '支付超时，请确认是否已支付成功？',
    confirmText: '支付成功',
    cancelText: '重新支付',
  })

/**
 * Takes payments by the payment code on a guest's phone. `keys` name what is paid for. Each payment is stored under
 * these keys until `finish`, so that a page about the same things finds it again: neither a crash nor leaving the
 * page loses money.
 */
export function useScanPayment(keys: () => string[]) {
  const { pause } = usePage()
  const storeId = useSession().storeInfo.id
  const kept = computed(() => scans.payingFor(storeId, keys()))
  const inState = (state: KeptScan['state']) =>
    computed(() => kept.value.filter((one) => one.state === state))
  /** The payments that `finish` has taken out of the storage; the page still shows them. */
  const spent = shallowRef<KeptScan[]>()
  const stillKept = inState('paid')
  const paid = computed(() => spent.value ?? stillKept.value)
  const open = inState('open')
  const unpaid = () => kept.value.filter(({ state }) => state === 'open' || state === 'refused')
  const waiting = shallowRef(false)
  const unanswered = computed(() => charges.payingFor(storeId, keys()))
  /** The payments that this page has seen come in, or has looked up since it opened. */
  const confirmed = new Set<string>()
  /** Payments that weren't confirmed when last asked for, and charges without a reply. */
  const unconfirmed = computed(() => [...open.value, ...unanswered.value])

  // The cashier leaves without an accepted order, though a guest has paid or still may. Unless they come back to the same
  // bill or sale, nobody would see these payments again.
  onScopeDispose(() => {
    const listed = (all: { cents: number }[]) => all.map(scanOf).join('、')
    const notices = [
      stillKept.value.length &&
        `${listed(stillKept.value)}已到账，但尚未确认计入订单。请返回继续完成，或核对后为顾客退款。`,
      unconfirmed.value.length &&
        `${listed(unconfirmed.value)}尚未确认。请查看顾客的手机：如已扣款，请返回继续完成，或为顾客退款。`,
    ].filter(Boolean)
    if (!spent.value && notices.length) void tell(notices.join('\n'))
  })

  async function whileWaiting<T>(work: () => Promise<T>) {
    waiting.value = true
    try {
      return await work()
    } finally {
      waiting.value = false
    }
  }

  /**
   * Asks for the result of a payment that isn't made yet, and stores it. A refused payment is asked for again before
   * another code is scanned, because the failure may have been the payment service's own.
   */
  async function look(scan: KeptScan): Promise<Result> {
    if (scan.state === 'paid') return { state: 'paid' }
    const result = await resultOf(scan)
    if (result.state === 'refused') scans.keep({ ...scan, state: 'refused' })
    if (result.state === 'pending') scans.keep({ ...scan, state: 'open' })
    if (result.state === 'paid') {
      confirmed.add(scan.terminal_trace)
      scans.keep({ ...scan, state: 'paid' })
      for (const other of open.value) scans.keep({ ...other, state: 'replaced' })
    }
    return result
  }

  /**
   * Asks whether a payment still stands, and once more after a refusal: the service may just be busy, and a guest whose
   * payment is removed by mistake pays again.
   */
  async function lookAgain(scan: KeptScan) {
    const result = await resultOf(scan)
    if (result.state !== 'refused') return result
    await pause(BETWEEN_POLLS)
    return resultOf(scan)
  }

  async function pollRound(scan: KeptScan): Promise<Result> {
    const end = Date.now() + LONGEST_ROUND
    for (let polls = 0; polls < POLLS && Date.now() < end; polls++) {
      const result = await look(scan)
      if (result.state !== 'pending' && result.state !== 'silent') return result
      await pause(BETWEEN_POLLS)
    }
    return { state: 'pending' }
  }

  /**
   * Waits until a payment is decided, or the cashier gives up waiting. `overdue`: it has been waited for before, so
   * the cashier is asked first. Returns true if something was paid.
   */
  async function follow(scan: KeptScan, cents: number, overdue = false): Promise<boolean> {
    const waitOn = !overdue || (await askWhetherPaid())
    const result = await whileWaiting(() => (waitOn ? pollRound(scan) : look(scan)))
    if (result.state === 'paid') return true
    if (waitOn && result.state === 'pending') return follow(scan, cents, true)
    if ('reason' in result) longToast(result.reason)
    // No new scan unless the old payment's state is known: it may have been paid.
    return !waitOn && (result.state === 'pending' || result.state === 'refused') && scanAnew(cents)
  }

  function forget(charge: Charge) {
    charges.forget(charge)
    codes.delete(charge.sentAt)
  }

  async function prePay(charge: Charge, authNo: string) {
    const { cents, keys: paysFor } = charge
    const asked = { totalFee: yuanText(cents), authNo, type: 1 } as const
    const { terminal_trace, terminal_time } = await whileWaiting(() =>
      dataOf(sendPost('/api/billCheckout/checkoutPrePay', asked)),
    )
    // The guest's phone showed the same code again. That is the same payment, which may have been paid already.
    const known = paid.value.find((one) => one.terminal_trace === terminal_trace)
    if (known) longToast('该付款码已经付过款，请顾客刷新后再试')
    const scan = known ?? { terminal_trace, terminal_time, storeId, keys: paysFor, cents, state: 'open' }
    scans.keep(scan)
    forget(charge)
    return scan
  }

  /** The app can't find out whether this charge was paid, so the cashier has to look at the guest's phone. */
  async function leaveToCashier(charge: Charge, reason = `此前的${scanOf(charge)}没有收到答复。`) {
    await tell(`${reason}\n请查看顾客的手机：如已扣款，请手动录入“扫呗支付”。`)
    forget(charge)
    return false
  }

  /**
   * A charge without a reply has no id to ask for. A code pays only once, so the same code can safely be sent again,
   * but only for the amount that is still asked for.
   */
  async function repeat(charge: Charge, cents: number) {
    const code = codes.get(charge.sentAt)
    if (!code || charge.cents !== cents) return leaveToCashier(charge)
    await askWhetherPaid()
    try {
      return await follow(await prePay(charge, code), cents)
    } catch (error) {
      if (!(error instanceof NoAnswer)) return leaveToCashier(charge, reasonOf(error))
      longToast(error.message)
      return false
    }
  }

  async function scanAnew(cents: number): Promise<boolean> {
    const code = await device().scan().catch(toastReason)
    if (!code) return false
    const charge = { storeId, keys: keys(), cents, sentAt: Date.now() }
    charges.keep(charge)
    codes.set(charge.sentAt, code)
    try {
      return await follow(await prePay(charge, code), cents)
    } catch (error) {
      if (error instanceof NoAnswer) return repeat(charge, cents)
      forget(charge)
      longToast(reasonOf(error))
      return false
    }
  }

  return {
    paid,
    unconfirmed,
    /** True while the app waits for the backend or the guest. */
    waiting,

    /**
     * Asks once for the result of each payment that isn't made yet, and whether those of an earlier visit were refunded.
     * `formerKeys` name things that may no longer be due: a stored payment for them that pays for nothing still due goes to
     * `giveUp`.
     */
    async review(formerKeys: string[] = []) {
      // Whoever left with a paid scan was told to finish the order or to refund the guest.
      for (const scan of paid.value.filter(({ terminal_trace }) => !confirmed.has(terminal_trace))) {
        const result = await waitFor(lookAgain(scan))
        // Without an answer it is asked for again before the bill is paid.
        if (result.state === 'silent' || result.state === 'failed') continue
        confirmed.add(scan.terminal_trace)
        if (result.state === 'refused') await askToRemove(scan, result.reason)
      }
      for (const { terminal_trace } of unpaid()) {
        // As soon as one is paid, the others count as replaced and needn't be asked for.
        const scan = unpaid().find((one) => one.terminal_trace === terminal_trace)
        if (!scan) continue
        const result = await waitFor(look(scan))
        if (result.state === 'refused' && scan.state === 'open')
          longToast(`${scanOf(scan)}：${result.reason}`)
      }
      for (const charge of unanswered.value) if (!codes.has(charge.sentAt)) await leaveToCashier(charge)

      const isLeft = (one: KeptScan | Charge) => !paysForAny(one, keys())
      await giveUp(
        scans.payingFor(storeId, formerKeys).filter(isLeft),
        charges.payingFor(storeId, formerKeys).filter(isLeft),
      )
    },

    /**
     * Collects this amount, after settling what an earlier try has left open. Resolves with true if something was
     * paid.
     */
    collect(cents: number) {
      const [charge] = unanswered.value
      const former = open.value.at(-1)
      if (charge) return repeat(charge, cents)
      return former ? follow(former, cents, true) : scanAnew(cents)
    },

    /**
     * Call this when the checkout or the sale is done. Payments that aren't part of it belong to the guest, and the
     * cashier is told. `traced`: no reply has confirmed the order, so it may not include the paid scans. `sent`: it
     * certainly includes those that were sent with it.
     */
    async finish({ traced = false, sent = false } = {}) {
      spent.value = paid.value
      paid.value.filter((one) => !traced || (sent && one.sent)).forEach(scans.forget)
      await giveUp(kept.value, unanswered.value)
    },

    /**
     * Marks the paid scans as sent with an order. Returns a function that undoes this; call it if the order is
     * refused.
     */
    send() {
      const before = paid.value
      for (const scan of before) scans.keep({ ...scan, sent: true })
      return () => before.forEach(scans.keep)
    },
    /**
     * For when an earlier order turns out to have arrived, but this is another one: the scans sent with the earlier
     * one can't pay for this one.
     */
    giveUpSent: () => giveUp(paid.value.filter(({ sent }) => sent)),
    /**
     * For when nobody can look up any more what became of an earlier order: the scans sent with it may have paid for it.
     * Resolves with false if the cashier doesn't say.
     */
    async askForSent() {
      for (const scan of paid.value.filter(({ sent }) => sent)) {
        const title = `${scanOf(scan)}可能已计入此前的订单，请核对会员卡的交易记录`
        const answer = await chooseFrom(['未计入，用于本次收款', '已计入，不再使用'], title)
        if (answer === undefined) return false
        if (answer) scans.forget(scan)
        else scans.keep({ ...scan, sent: false })
      }
      return true
    },
    /** Asks the payment service whether the paid scans have been refunded. */
    async askForRefunds() {
      for (const scan of paid.value) await askForRefund(scan)
    },
  }
}
