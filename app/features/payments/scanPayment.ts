import { computed, onScopeDispose, shallowRef } from 'vue'
import { longToast, toastReason } from '@/common/feedback'
import { yuanText } from '@/common/cents'
import { dataOf, NoAnswer, reasonOf, sendPost } from '@/common/request'
import { device } from '@/device'
import { showModal, usePage, waitFor } from '@/frame'
import { useSession } from '@/store/session'
import { charges, paysForAny, scans, type Charge, type KeptScan } from './keptScans'
import { askForRefund, giveUp, resultOf, scanOf, tell, type Result } from './scanResults'

const POLLS = 15
const BETWEEN_POLLS = 1000
/** Polls that hang take a minute each; nobody is held for fifteen of them. */
const LONGEST_ROUND = 60_000

/** The codes of the charges, by the time of their sending, for as long as the app runs. */
const codes = new Map<number, string>()

/** True for "支付成功". */
const askWhetherPaid = () =>
  showModal({
    title: '提示',
    content: '支付超时，请确认是否已支付成功？',
    confirmText: '支付成功',
    cancelText: '重新支付',
  })

/**
 * Payment by the code on a guest's phone. `keys` name what is paid for. A payment is kept under them from the moment it
 * is known until `finish`, and every page that names one of them finds it: no crash and no way back loses money.
 */
export function useScanPayment(keys: () => string[]) {
  const { pause } = usePage()
  const storeId = useSession().storeInfo.id
  const kept = computed(() => scans.payingFor(storeId, keys()))
  const inState = (state: KeptScan['state']) =>
    computed(() => kept.value.filter((one) => one.state === state))
  /** What an accepted bill has taken is kept no longer, but its page goes on showing it. */
  const spent = shallowRef<KeptScan[]>()
  const stillKept = inState('paid')
  const paid = computed(() => spent.value ?? stillKept.value)
  const open = inState('open')
  const unpaid = () => kept.value.filter(({ state }) => state === 'open' || state === 'refused')
  const waiting = shallowRef(false)
  const unanswered = computed(() => charges.payingFor(storeId, keys()))

  // They wait for the same bill or sale; whoever turns to another one would never see them again.
  onScopeDispose(() => {
    if (!spent.value && stillKept.value.length)
      void tell(
        `${stillKept.value.map(scanOf).join('、')}已到账，但尚未确认计入订单。请返回继续完成，或核对后为顾客退款。`,
      )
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
   * Asks for the result of a payment that the guest hasn't made yet, and keeps what it learns. A refused one is asked for
   * again before another code is scanned: the reason may have been the service's own.
   */
  async function look(scan: KeptScan): Promise<Result> {
    if (scan.state === 'paid') return { state: 'paid' }
    const result = await resultOf(scan)
    if (result.state === 'refused') scans.keep({ ...scan, state: 'refused' })
    if (result.state === 'pending') scans.keep({ ...scan, state: 'open' })
    if (result.state === 'paid') {
      scans.keep({ ...scan, state: 'paid' })
      for (const other of open.value) scans.keep({ ...other, state: 'replaced' })
    }
    return result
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

  /** Waits for a payment until it is decided or the cashier gives it up. `overdue`: its first round is over. */
  async function follow(scan: KeptScan, cents: number, overdue = false): Promise<boolean> {
    const waitOn = !overdue || (await askWhetherPaid())
    const result = await whileWaiting(() => (waitOn ? pollRound(scan) : look(scan)))
    if (result.state === 'paid') return true
    if (waitOn && result.state === 'pending') return follow(scan, cents, true)
    if ('reason' in result) longToast(result.reason)
    // Nothing is scanned while the old payment can't be asked for: it may be paid.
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
    // The same code again is the same payment, which may be among the paid ones.
    const known = paid.value.find((one) => one.terminal_trace === terminal_trace)
    if (known) longToast('该付款码已经付过款，请顾客刷新后再试')
    const scan = known ?? { terminal_trace, terminal_time, storeId, keys: paysFor, cents, state: 'open' }
    scans.keep(scan)
    forget(charge)
    return scan
  }

  /** Only the guest's phone knows what has become of this one. */
  async function leaveToCashier(charge: Charge, reason = `此前的${scanOf(charge)}没有收到答复。`) {
    await tell(`${reason}\n请查看顾客的手机：如已扣款，请手动录入“扫呗支付”。`)
    forget(charge)
    return false
  }

  /** A charge without an answer has left no trace. Its code pays only once, so sending it again is safe. */
  async function repeat(charge: Charge, cents: number) {
    const code = codes.get(charge.sentAt)
    if (!code) return leaveToCashier(charge)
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
    /** Payments that the guest hadn't confirmed when they were last asked for, and charges without an answer. */
    unconfirmed: computed(() => [...open.value, ...unanswered.value]),
    /** The backend or the guest is being waited for. */
    waiting,

    /**
     * Asks once for the result of each payment that isn't made yet. `formerKeys` name what may have ceased to be due: a
     * payment for nothing else is given up.
     */
    async review(formerKeys: string[] = []) {
      for (const { terminal_trace } of unpaid()) {
        // Once one is paid, the others are replaced.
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

    /** Takes this amount, but first settles what a former try has left open. True when something was paid. */
    collect(cents: number) {
      const [charge] = unanswered.value
      const former = open.value.at(-1)
      if (charge) return repeat(charge, cents)
      return former ? follow(former, cents, true) : scanAnew(cents)
    },

    /**
     * The checkout or the sale is done. Money that has come in beside it is the guest's. `traced`: no reply has said so,
     * and it may have been done without the paid scans, except for what is known to have been `sent` with it.
     */
    async finish({ traced = false, sent = false } = {}) {
      spent.value = paid.value
      paid.value.filter((one) => !traced || (sent && one.sent)).forEach(scans.forget)
      await giveUp(kept.value, unanswered.value)
    },

    /** The paid scans go with an order now. Call what this returns when the order is refused. */
    send() {
      const before = paid.value
      for (const scan of before) scans.keep({ ...scan, sent: true })
      return () => before.forEach(scans.keep)
    },
    /** A former order has arrived after all, and this is another one: what went with the former can't pay for it. */
    giveUpSent: () => giveUp(paid.value.filter(({ sent }) => sent)),
    /** Asks whether the paid scans were given back. */
    async askForRefunds() {
      for (const scan of paid.value) await askForRefund(scan)
    },
  }
}
