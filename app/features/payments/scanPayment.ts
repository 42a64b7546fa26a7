import { errCodes, SCAN_PENDING } from '@contract'
import { computed, shallowRef } from 'vue'
import { say } from '@/common/answers'
import { dataOf, NoAnswer, reasonOf, sendPost } from '@/common/request'
import { device } from '@/device'
import { showModal, usePage, waitFor } from '@/frame'
import { useSession } from '@/store/session'
import { yuanText } from './cents'
import { forgetScan, keepScan, keptScans, type KeptScan } from './keptScans'

const POLLS = 15
const BETWEEN_POLLS = 1000
/** Polls that hang take a minute each; nobody is held for fifteen of them. */
const LONGEST_ROUND = 60_000

/** A code that was scanned, for this amount. */
interface Charge {
  code: string
  cents: number
  keys: string[]
}
/** Charges that were sent without an answer. A payment code is the guest's secret, so these aren't stored. */
const unanswered = new Set<Charge>()

/** `silent`: no answer came. `failed`: the question was refused, which says nothing of the payment. */
type Result = { state: 'paid' | 'pending' } | { state: 'silent' | 'failed' | 'refused'; reason: string }

async function resultOf({ terminal_time: payTime, terminal_trace: payTrace }: KeptScan): Promise<Result> {
  try {
    const asked = { payTime, payTrace, terminalTrace: payTrace }
    const { errCode, errMsg } = await sendPost('/api/billCheckout/getResult', asked, 'JSON')
    if (errCode === errCodes.success) return { state: 'paid' }
    if (errCode === SCAN_PENDING) return { state: 'pending' }
    const loginEnded = errCodes.loginEnded.some((code) => code === errCode)
    return { state: loginEnded ? 'failed' : 'refused', reason: errMsg || '支付失败' }
  } catch (error) {
    return { state: error instanceof NoAnswer ? 'silent' : 'failed', reason: reasonOf(error) }
  }
}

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
  const { later } = usePage()
  const storeId = useSession().storeInfo.id
  const kept = computed(() => keptScans(storeId, keys()))
  const inState = (state: KeptScan['state']) =>
    computed(() => kept.value.filter((one) => one.state === state))
  /** What an accepted bill has taken is kept no longer, but its page goes on showing it. */
  const spent = shallowRef<KeptScan[]>()
  const stillKept = inState('paid')
  const paid = computed(() => spent.value ?? stillKept.value)
  const open = inState('open')
  const waiting = shallowRef(false)
  const unansweredHere = () => [...unanswered].filter((one) => one.keys.some((key) => keys().includes(key)))

  async function whileWaiting<T>(work: () => Promise<T>) {
    waiting.value = true
    try {
      return await work()
    } finally {
      waiting.value = false
    }
  }

  /** Asks for a payment's result, and keeps what it learns. */
  async function look(scan: KeptScan) {
    const result = await resultOf(scan)
    if (result.state === 'refused') forgetScan(scan)
    if (result.state === 'paid' && scan.state === 'open') {
      keepScan({ ...scan, state: 'paid' })
      for (const other of open.value) keepScan({ ...other, state: 'replaced' })
    }
    return result
  }

  async function pollRound(scan: KeptScan): Promise<Result> {
    const end = Date.now() + LONGEST_ROUND
    for (let polls = 0; polls < POLLS && Date.now() < end; polls++) {
      const result = await look(scan)
      if (result.state !== 'pending' && result.state !== 'silent') return result
      await new Promise<void>((resolve) => later(BETWEEN_POLLS, resolve))
    }
    return { state: 'pending' }
  }

  /** Waits for a payment until it is decided or the cashier gives it up. `overdue`: its first round is over. */
  async function follow(scan: KeptScan, cents: number, overdue = false): Promise<boolean> {
    const waitOn = !overdue || (await askWhetherPaid())
    const result = await whileWaiting(() => (waitOn ? pollRound(scan) : look(scan)))
    if (result.state === 'paid') return true
    if (waitOn && result.state === 'pending') return follow(scan, cents, true)
    if ('reason' in result) say(result.reason)
    // Nothing is scanned while the old payment can't be asked for: it may be paid.
    return !waitOn && (result.state === 'pending' || result.state === 'refused') && scanAnew(cents)
  }

  async function prePay(charge: Charge) {
    const { code: authNo, cents, keys: paysFor } = charge
    unanswered.add(charge)
    try {
      const asked = { totalFee: yuanText(cents), authNo, type: 1 } as const
      const { terminal_trace, terminal_time } = await whileWaiting(() =>
        dataOf(sendPost('/api/billCheckout/checkoutPrePay', asked)),
      )
      unanswered.delete(charge)
      // The same code again is the same payment, which may be among the paid ones.
      const known = kept.value.find((one) => one.terminal_trace === terminal_trace)
      const state = known?.state === 'paid' ? 'paid' : 'open'
      const scan: KeptScan = { terminal_trace, terminal_time, storeId, keys: paysFor, cents, state }
      keepScan(scan)
      return scan
    } catch (error) {
      if (!(error instanceof NoAnswer)) unanswered.delete(charge)
      throw error
    }
  }

  /** A charge without an answer has left no trace. Its code pays only once, so sending it again is safe. */
  async function repeat(charge: Charge, cents: number) {
    await askWhetherPaid()
    try {
      return await follow(await prePay(charge), cents)
    } catch (error) {
      if (error instanceof NoAnswer) say(error.message)
      else {
        const content = `${reasonOf(error)}\n请查看顾客的手机：如已扣款，请手动录入“扫呗支付”。`
        await showModal({ title: '提示', content, showCancel: false })
      }
      return false
    }
  }

  async function scanAnew(cents: number): Promise<boolean> {
    let charge: Charge | undefined
    try {
      const code = await device().scan()
      if (!code) return false
      charge = { code, cents, keys: keys() }
      return await follow(await prePay(charge), cents)
    } catch (error) {
      if (charge && error instanceof NoAnswer) return repeat(charge, cents)
      say(reasonOf(error))
      return false
    }
  }

  return {
    paid,
    /** Payments that the guest hadn't confirmed when they were last asked for. */
    open,
    /** The backend or the guest is being waited for. */
    waiting,

    /** Asks once for the result of each payment that is kept. */
    async review() {
      for (const { terminal_trace } of kept.value) {
        const scan = kept.value.find((one) => one.terminal_trace === terminal_trace)
        if (!scan || scan.state === 'replaced') continue
        const result = await look(scan)
        if (result.state === 'refused') say(result.reason)
      }
    },

    /** Takes this amount, but first settles what a former try has left open. True when something was paid. */
    collect(cents: number) {
      const [charge] = unansweredHere()
      const former = open.value.at(-1)
      if (charge) return repeat(charge, cents)
      return former ? follow(former, cents, true) : scanAnew(cents)
    },

    /** The checkout or the sale was accepted. Money that has come in beside it is the guest's. */
    async finish() {
      const scans = kept.value
      spent.value = paid.value
      scans.forEach(forgetScan)
      for (const charge of unansweredHere()) unanswered.delete(charge)
      for (const scan of scans.filter(({ state }) => state !== 'paid')) {
        if ((await waitFor(resultOf(scan))).state !== 'paid') continue
        const content = `此前超时的扫呗支付￥${yuanText(scan.cents)}也已到账，未计入本单，请为顾客退款。`
        await showModal({ title: '提示', content, showCancel: false })
      }
    },
  }
}
