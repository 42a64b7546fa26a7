import { payKindNames, same, type CashierLine, type Id, type PayKind } from '@contract'
import { computed, onScopeDispose, shallowRef } from 'vue'
import { longToast } from '@/common/feedback'
import { sumOf, yuanText } from '@/common/cents'
import { useLoad } from '@/common/load'
import { dataOf, NoAnswer, reasonOf, sendGet } from '@/common/request'
import { holdApp, openLayer, waitFor } from '@/frame'
import { useStoreSettings } from '@/store/settings'
import { roomFor } from './keypad'
import KindChooser from './KindChooser.vue'
import PayKeypad from './PayKeypad.vue'
import PaymentWait from './PaymentWait.vue'
import { useScanPayment } from './scanPayment'
import { scanOf } from './scanResults'

/** What the cashier has taken by one kind. */
export interface PaymentLine {
  id: Id
  name: string
  cents: number
}

/** What is being paid. All amounts are in cents. */
export interface Payable {
  due: () => number
  /** What a scanned payment is kept under: the lines of a bill, a member and a type of card. */
  scanKeys: () => string[]
  /** The member card that may pay, and the most that it may. Without one its kind isn't offered. */
  card?: () => { limit: number; balance: number } | undefined
  /**
   * A last look before money is asked for; it tells the user what stands in the way. `accepted`: a submit whose reply got
   * lost has arrived after all. It calls `found` when it knows for sure of a former submit that has arrived, be it this
   * order's or another's.
   */
  check?: (found: () => void) => Promise<'ready' | 'stopped' | 'accepted'>
  /**
   * Sends the payments, which add up to what is due; rejects when they weren't accepted. `traced` when no reply says that
   * they were, but nothing is left to pay.
   */
  submit: (cashierCreateList: CashierLine[]) => Promise<'accepted' | 'traced'>
}

export const isCardKind = ({ name }: { name: string }) => name === payKindNames.card

export type Payments = ReturnType<typeof usePayments>

/**
 * Collects an amount: by lines from the keypad, by one kind that takes the rest, or by a scan. `PaymentCard` draws it.
 * The page calls `review` once its `scanKeys` are known, and `pay` for its button, within a `useSubmitLock`.
 */
export function usePayments(payable: Payable) {
  const settings = useStoreSettings()
  const scan = useScanPayment(payable.scanKeys)
  const lines = shallowRef<PaymentLine[]>([])

  const kindList = useLoad(() =>
    dataOf(sendGet('/api/staffApplet/room/getListForPay')).catch((error: unknown) => {
      throw new Error(`获取支付方式失败：${reasonOf(error)}`)
    }),
  )
  void kindList.reload()
  const kindNamed = (name: string) => kindList.data.value?.findLast((kind) => kind.name === name)
  const kinds = computed(() =>
    (kindList.data.value ?? []).filter((kind) => !isCardKind(kind) || payable.card?.()),
  )

  const received = computed(() => sumOf([...lines.value, ...scan.paid.value], ({ cents }) => cents))
  const rest = computed(() => Math.max(payable.due() - received.value, 0))
  const excess = computed(() => Math.max(received.value - payable.due(), 0))
  const scans = computed(() => same(settings.record.clockSetting?.isScanPayment, 1))
  const buttonText = computed(() => {
    if (excess.value) return `多收了￥${yuanText(excess.value)}`
    return rest.value && scans.value ? '扫呗付款' : '结账'
  })

  /** The scans alone are more than is due, and no cashier can lower them. */
  const isOverScanned = computed(() => sumOf(scan.paid.value, ({ cents }) => cents) > payable.due())
  /** "现金￥98.00、扫呗支付￥100.00" */
  const summary = computed(() =>
    [
      ...lines.value.filter(({ cents }) => cents).map(({ name, cents }) => `${name}￥${yuanText(cents)}`),
      ...scan.paid.value.map(scanOf),
    ].join('、'),
  )

  const takenBy = (name: string) => lines.value.find((line) => line.name === name)?.cents

  /** A kind has one line, which keeps its place. */
  function put({ id, name }: PayKind, cents: number) {
    const line = { id, name, cents }
    lines.value =
      takenBy(name) === undefined
        ? [...lines.value, line]
        : lines.value.map((one) => (one.name === name ? line : one))
  }
  const remove = (name: string) => void (lines.value = lines.value.filter((line) => line.name !== name))

  async function key(kind: PayKind) {
    const own = takenBy(kind.name) ?? 0
    const card = isCardKind(kind) ? payable.card?.() : undefined
    const most = Math.min(roomFor(payable.due(), received.value - own, own), card?.limit ?? Infinity)
    const props = { name: kind.name, start: Math.min(own, most), most, balance: card?.balance }
    const cents = await openLayer<number>(PayKeypad, props)
    if (cents) put(kind, cents)
  }

  let letGo = () => {}
  onScopeDispose(() => letGo())
  /** Nothing leads away from the page meanwhile. */
  async function held<T>(work: () => Promise<T>) {
    letGo = holdApp(PaymentWait, { scanning: scan.waiting })
    try {
      return await work()
    } finally {
      letGo()
    }
  }

  async function chooseForRest() {
    const cents = rest.value
    const byCard = (takenBy(payKindNames.card) ?? 0) + cents
    const able = kinds.value.filter((kind) => !isCardKind(kind) || byCard <= (payable.card?.()?.limit ?? 0))
    const kind = await openLayer<PayKind>(KindChooser, { kinds: able, cents })
    if (kind) put(kind, (takenBy(kind.name) ?? 0) + cents)
    return !!kind
  }

  function cashierLines(): CashierLine[] {
    const lineOf = ({ id, name, cents }: PaymentLine) => ({
      paymentId: id,
      paymentName: name,
      receiptsMoney: yuanText(cents),
    })
    const scanned = scan.paid.value.map(({ cents, terminal_trace, terminal_time }) => ({
      ...lineOf({ ...kindNamed(payKindNames.scan)!, cents }),
      payTrace: terminal_trace,
      payTime: terminal_time,
    }))
    return [...lines.value.map(lineOf), ...scanned]
  }

  async function submit() {
    if (rest.value || excess.value) return false
    const takeBack = scan.send()
    try {
      const outcome = await waitFor(payable.submit(cashierLines()))
      await scan.finish({ traced: outcome === 'traced' })
      return true
    } catch (error) {
      if (!(error instanceof NoAnswer)) takeBack()
      longToast(reasonOf(error))
      return false
    }
  }

  /** Whether every payment can be booked under its kind. */
  async function hasKinds() {
    if (!kindList.data.value) await waitFor(kindList.reload())
    const needsScanKind = scan.paid.value.length > 0 || (scans.value && rest.value > 0)
    if (!kindList.data.value) longToast(kindList.failed.value || '获取支付方式失败')
    else if (needsScanKind && !kindNamed(payKindNames.scan)) longToast('门店没有“扫呗支付”这一支付方式')
    else return true
    return false
  }

  async function prepare() {
    let isFound = false
    const state = payable.check ? await waitFor(payable.check(() => (isFound = true))) : 'ready'
    if (state === 'accepted') await scan.finish({ traced: true, sent: isFound })
    else if (isFound) await scan.giveUpSent()
    if (state !== 'ready') return state
    // The guest may have confirmed a scan since it was last asked for.
    await scan.review()
    return !excess.value && (await hasKinds()) ? 'ready' : 'stopped'
  }

  /** Collects what is missing and submits. True when that was accepted. */
  async function pay() {
    const state = await held(prepare)
    if (state !== 'ready') return state === 'accepted'
    if (rest.value && !scans.value && !(await chooseForRest())) return false
    return held(async () => {
      if (rest.value && scans.value && !(await scan.collect(rest.value))) return false
      return submit()
    })
  }

  return {
    kindList,
    /** Those that are offered. */
    kinds,
    kindNamed,
    lines,
    scan,
    received,
    rest,
    excess,
    isOverScanned,
    summary,
    buttonText,
    takenBy,
    put,
    remove,
    key,
    held,
    /** Asks what has become of the scans that are kept for this. */
    review: scan.review,
    pay,
  }
}
