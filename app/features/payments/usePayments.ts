import { isOn, payKindNames, type CashierLine, type Id, type PayKind } from '@contract'
import { computed, onScopeDispose, shallowRef } from 'vue'
import { longToast } from '@/common/feedback'
import { sumOf, yuanText } from '@/common/cents'
import { useLoad } from '@/common/load'
import { dataOf, NoAnswer, reasonOf, sendGet } from '@/common/request'
import { holdApp, msg, openLayer, waitFor } from '@/frame'
import { useStoreSettings } from '@/store/settings'
import { roomFor } from './keypad'
import KindChooser from './KindChooser.vue'
import PayKeypad from './PayKeypad.vue'
import PaymentWait from './PaymentWait.vue'
import { useScanPayment } from './scanPayment'
import { scanOf } from './scanResults'

/** For money that was sent without a reply: the next tap looks whether it has arrived. */
const UNKNOWN = '尚不清楚是否已入账，请勿重复收款，再点“结账”核对'

/** The amount that the cashier has taken by one kind of payment. */
export interface PaymentLine {
  id: Id
  name: string
  cents: number
  /** The cashier has typed this amount. */
  typed?: boolean
}

/** What a page has to tell about the thing that is paid for. All amounts are in cents. */
export interface Payable {
  due: () => number
  /**
   * Names what is paid for: each line of a bill, the card that is recharged, or the member who gets a new one. Scanned
   * payments are stored under these keys.
   */
  scanKeys: () => string[]
  /**
   * The chosen member card's balance, and the most that it may pay. Without a card, this kind of payment isn't
   * offered.
   */
  card?: () => { limit: number; balance: number } | undefined
  /**
   * A last check before money is asked for; tells the user itself if something is wrong. Returns `accepted` if an
   * earlier submit has arrived although its reply got lost. Calls `found` if it is certain that an earlier submit has
   * arrived, be it for this order or another.
   */
  check?: (found: () => void) => Promise<'ready' | 'stopped' | 'accepted'>
  /**
   * Sends the payments, which add up to the amount due. Rejects if they weren't accepted. Returns `traced` if no
   * reply has confirmed them, but nothing is left to pay.
   */
  submit: (cashierCreateList: CashierLine[]) => Promise<'accepted' | 'traced'>
  /** Called when they were refused, to find out what has changed. */
  refused?: () => Promise<unknown>
}

export const isCardKind = ({ name }: { name: string }) => name === payKindNames.card

export type Payments = ReturnType<typeof usePayments>

/**
 * Collects an amount: with the keypad, by one kind that pays the whole rest, or by a scan. `PaymentCard` shows it.
 * The page calls `review` as soon as its `scanKeys` are known, and `pay` when its button is tapped, within a
 * `useSubmitLock`.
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
  /** What is missing is taken by scanning the guest's payment code; else the cashier chooses a kind for it. */
  const restIsScanned = computed(() => isOn(settings.record.clockSetting?.isScanPayment))
  const buttonText = computed(() => {
    if (excess.value) return `多收了￥${yuanText(excess.value)}`
    return rest.value && restIsScanned.value ? '扫呗付款' : '结账'
  })

  /** The scans alone exceed the amount due. The cashier can't lower them, unlike other payments. */
  const isOverScanned = computed(() => sumOf(scan.paid.value, ({ cents }) => cents) > payable.due())
  /** "现金￥98.00、扫呗支付￥100.00" */
  const summary = computed(() =>
    [
      ...lines.value.filter(({ cents }) => cents).map(({ name, cents }) => `${name}￥${yuanText(cents)}`),
      ...scan.paid.value.map(scanOf),
    ].join('、'),
  )

  const takenBy = (name: string) => lines.value.find((line) => line.name === name)?.cents

  /** Sets the amount of a kind. There is one line for each, which keeps its place. */
  function put({ id, name }: PayKind, cents: number, typed = false) {
    const line = { id, name, cents, typed }
    lines.value =
      takenBy(name) === undefined
        ? [...lines.value, line]
        : lines.value.map((one) => (one.name === name ? line : one))
  }
  const remove = (name: string) => void (lines.value = lines.value.filter((line) => line.name !== name))

  /** Lets the cashier type what this kind pays. */
  async function enterAmount(kind: PayKind) {
    const own = takenBy(kind.name) ?? 0
    const card = isCardKind(kind) ? payable.card?.() : undefined
    const most = Math.min(roomFor(payable.due(), received.value - own, own), card?.limit ?? Infinity)
    const props = { name: kind.name, start: Math.min(own, most), most, balance: card?.balance }
    const cents = await openLayer(PayKeypad, props)
    if (cents === undefined || cents === takenBy(kind.name)) return
    // The card may be there for its discount alone, so its line stays.
    if (cents || isCardKind(kind)) put(kind, cents, true)
    else remove(kind.name)
  }
  const isTyped = (name: string) => lines.value.some((line) => line.name === name && line.typed)
  /** The cashier doesn't want this kind to pay anything, whatever the price. */
  const isSetToNothing = (name: string) => isTyped(name) && !takenBy(name)

  let letGo = () => {}
  onScopeDispose(() => letGo())
  /** Covers the app until `work` has ended, so that the user can't leave the page meanwhile. */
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
    if (!able.length) return longToast('门店没有可用的支付方式')
    const kind = await openLayer(KindChooser, { kinds: able, cents })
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
      if (error instanceof NoAnswer) msg(`${error.message}。${UNKNOWN}`, 4000)
      else {
        takeBack()
        await payable.refused?.()
        longToast(reasonOf(error))
      }
      return false
    }
  }

  /** True if the store has a kind for each payment; otherwise tells the user. */
  async function hasKinds() {
    const isLate = !kindList.data.value
    if (isLate) await waitFor(kindList.reload())
    const needsScanKind = scan.paid.value.length > 0 || (restIsScanned.value && rest.value > 0)
    if (!kindList.data.value) longToast(kindList.failed.value || '获取支付方式失败')
    else if (needsScanKind && !kindNamed(payKindNames.scan)) longToast('门店没有“扫呗支付”这一支付方式')
    // The kinds have come only now, and with them what the card pays: the cashier has to see that first.
    else return !(isLate && payable.card?.())
    return false
  }

  async function prepare() {
    let isFound = false
    const state = payable.check ? await waitFor(payable.check(() => (isFound = true))) : 'ready'
    if (state === 'accepted') await scan.finish({ traced: true, sent: isFound })
    else if (isFound) await scan.giveUpSent()
    if (state !== 'ready') return state
    // The guest may have confirmed a payment since the last check.
    await scan.review()
    return !excess.value && (await hasKinds()) ? 'ready' : 'stopped'
  }

  /** Collects the missing amount and submits. Returns true if the order was accepted. */
  async function pay() {
    const state = await held(prepare)
    if (state !== 'ready') return state === 'accepted'
    if (rest.value && !restIsScanned.value && !(await chooseForRest())) return false
    return held(async () => {
      if (rest.value && restIsScanned.value && !(await scan.collect(rest.value))) return false
      return submit()
    })
  }

  return {
    kindList,
    /** The kinds of payment on offer. */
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
    isTyped,
    isSetToNothing,
    put,
    remove,
    enterAmount,
    held,
    /** See `useScanPayment`. */
    review: scan.review,
    pay,
  }
}
