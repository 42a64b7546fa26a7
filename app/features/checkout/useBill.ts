import { computed, shallowRef } from 'vue'
import { longToast } from '@/common/feedback'
import { useTurns } from '@/common/inTurn'
import { useLoad } from '@/common/load'
import { dataOf, reasonOf, sendGet } from '@/common/request'
import { loadBill } from '@/features/bills/bill'
import { tell } from '@/features/payments/scanResults'
import { waitFor } from '@/frame'
import { useStoreSettings } from '@/store/settings'
import { figuresOf } from './amounts'
import { lostGifts } from './carryOver'
import { NO_PLAN, unpriced, type Payers, type Priced } from './priced'
import { CodeInDoubt, pricingFor, type Step } from './pricing'

/** Puts the name of the failed request before the reason. */
const named = <T>(call: Promise<T>, failure: string) =>
  call.catch((error: unknown) => {
    throw new Error(`${failure}：${reasonOf(error)}`)
  })

/**
 * The bill at the checkout. Changes run one after the other, and the page only ever shows the result of a complete
 * one. `onPriced` runs in the same moment as a new price, so that payments always match the price shown.
 */
export function useBill(payers: Payers, onPriced: (bill: Priced, before: Priced) => void) {
  const settings = useStoreSettings()
  /** Loads the lines as the backend has them now, without changing the bill that is shown. */
  const read = () => {
    const { handCodes, roomIds } = payers
    return named(loadBill(handCodes ? { handCodes } : { roomIds }), '获取房间账单失败')
  }
  const steps = pricingFor(payers, () => settings.record, read)
  const { inTurn, busy } = useTurns()
  const bill = shallowRef(unpriced)

  const run = (step: Step) =>
    inTurn(async () => {
      const before = bill.value
      bill.value = await step(before)
      onPriced(bill.value, before)
      const { unread } = bill.value
      const [reason] = Object.values(unread).filter(Boolean)
      if (reason && unread !== before.unread) longToast(reason)
    })

  /**
   * If the settings can't be loaded, the stored ones are used. Without any, the store's rounding is unknown and
   * loading fails.
   */
  const loadSettings = () =>
    dataOf(settings.load()).catch((error: unknown) => {
      if (settings.record.isWipe === undefined) throw error
    })

  const loading = useLoad(async () => {
    await run(async (former) => {
      const [lines, plans] = await Promise.all([
        read(),
        named(
          dataOf(sendGet('/api/staffApplet/room/getAllUserDiscountPlan')),
          '获取面对所有人的折扣方案失败',
        ),
        loadSettings(),
      ])
      return steps.start(lines, [NO_PLAN, ...plans])(former)
    })
    return true
  })

  /**
   * Makes a change, which shows only once the backend has accepted it. Returns true if it did; otherwise shows the
   * reason.
   */
  async function change(step: Step) {
    try {
      await waitFor(run(step))
      return true
    } catch (error) {
      if (error instanceof CodeInDoubt) await tell(error.message)
      else longToast(reasonOf(error))
      return false
    }
  }

  /** Makes a change by which vouchers pay for more, and names the gifts that the bill no longer earns then. */
  async function redeem(step: Step) {
    let before = unpriced
    const done = await change((now) => step((before = now)))
    const lost = done ? lostGifts(before, bill.value) : []
    if (lost.length) longToast(`${lost.join('、')}已取消`)
    return done
  }

  return {
    bill: computed(() => bill.value),
    loading,
    /** True while a change is running. */
    busy,
    figures: computed(() => figuresOf(bill.value.lines, settings.record.isWipe)),
    terms: computed(() => steps.termsOf(bill.value)),
    steps,
    change,
    redeem,
    read,
  }
}
