import { computed, shallowRef } from 'vue'
import { longToast } from '@/common/feedback'
import { useTurns } from '@/common/inTurn'
import { useLoad } from '@/common/load'
import { dataOf, reasonOf, sendGet } from '@/common/request'
import { loadBill } from '@/features/bills/bill'
import { waitFor } from '@/frame'
import { useStoreSettings } from '@/store/settings'
import { figuresOf } from './amounts'
import { NO_PLAN, unpriced, type Payers, type Priced } from './priced'
import { pricingFor, type Step } from './pricing'

/** A request whose failure goes by a name of its own. */
const named = <T>(call: Promise<T>, failure: string) =>
  call.catch((error: unknown) => {
    throw new Error(`${failure}：${reasonOf(error)}`)
  })

/**
 * The bill at the till, and the one queue of all that changes it. What is shown is always the end of a whole step.
 * `onPriced` runs in the same breath, so that no payment line is ever of another price.
 */
export function useBill(payers: Payers, onPriced: (bill: Priced, before: Priced) => void) {
  const settings = useStoreSettings()
  const steps = pricingFor(payers, () => settings.record)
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

  const read = () => {
    const { handCodes, roomIds } = payers
    return named(loadBill(handCodes ? { handCodes } : { roomIds }), '获取房间账单失败')
  }

  /** Those that were last read will do; without any, nobody knows how this store rounds. */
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

  /** A choice shows once it is accepted; otherwise its reason does. True when it is. */
  async function change(step: Step) {
    try {
      await waitFor(run(step))
      return true
    } catch (error) {
      longToast(reasonOf(error))
      return false
    }
  }

  return {
    bill: computed(() => bill.value),
    loading,
    /** A price is under way. */
    busy,
    figures: computed(() => figuresOf(bill.value.lines, settings.record.isWipe)),
    terms: computed(() => steps.termsOf(bill.value)),
    steps,
    change,
    /** The lines as the backend has them now; nothing that is chosen is touched. */
    read,
  }
}
