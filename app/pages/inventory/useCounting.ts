import { same, type Id, type StockTakeLine } from '@contract'
import { ref } from 'vue'
import { useTurns } from '@/common/inTurn'
import { quantityOf, ways, type CodeField, type Way } from '@/features/stockTaking/lines'
import {
  CONFIG_FAILED,
  currentConfig,
  nextUncounted,
  saveCount,
  saveGoodsConfig,
  scanCode,
  scanLine,
} from '@/features/stockTaking/requests'
import { msg, useSubmitLock, openPage, usePage, waitFor } from '@/frame'

export interface Counting {
  detailObj: StockTakeLine
  type: Way
  warehouseId: Id
}

const SAVED = 500

/** A copy to work on, in which the boxes of what hasn't been counted read 0. */
const toCount = (line: StockTakeLine): StockTakeLine => ({
  ...line,
  auxiliaryNumber1: line.auxiliaryNumber1 ?? (line.auxiliaryUnit ? 0 : null),
  auxiliaryNumber2: line.auxiliaryNumber2 ?? 0,
})

/** The line on the counting page, and what can be done with it. `backToList` ends the page. */
export function useCounting({ detailObj, type, warehouseId }: Counting, backToList: () => void) {
  const page = usePage()
  const selectItem = ref(toCount(detailObj))

  /**
   * Each request carries all that is known of the goods, both barcodes too. So it waits to learn whether the one before it
   * stays, and reads the line anew.
   */
  const { inTurn } = useTurns()

  async function recordCode(field: CodeField) {
    // Another line may be on the page by the time of the answer.
    const line = selectItem.value
    const code = await scanCode()
    if (!code) return
    line[field] = code
    await inTurn(async () => {
      const config = await currentConfig(line, warehouseId).catch(() => msg(CONFIG_FAILED))
      if (!config) return void (line[field] = '')
      const { barcode, auxiliaryBarcode, ...units } = config
      Object.assign(line, units)
      // The other code on the page may still wait for its own turn.
      const sent = { ...line, barcode, auxiliaryBarcode, [field]: code }
      if (!(await saveGoodsConfig(sent, CONFIG_FAILED))) line[field] = ''
    })
  }

  const toUpdateSpec = useSubmitLock(async () => {
    // Its copy is to hold no barcode that may still be refused.
    await waitFor(inTurn(async () => {}))
    if (!page.active.value) return
    const corrected = await openPage('pages/inventory/updateSpecifications', { detailObj: selectItem.value })
    if (corrected) selectItem.value = toCount(corrected)
  })

  /** Which button the save under way came from. */
  const goingOn = ref(false)

  const save = useSubmitLock(async (andNext: boolean) => {
    goingOn.value = andNext
    const line = selectItem.value
    line.stockTakeNum = quantityOf(line)
    const reply = await saveCount(line)
    if (!reply) return
    if (!andNext) {
      msg('提交盘点成功')
      page.later(SAVED, backToList)
      return true
    }
    if (page.active.value) await (same(reply.data, 0) ? toSubmit(line) : toMoreFillIn())
  })

  async function toSubmit({ stockTakeId }: StockTakeLine) {
    if (await openPage('pages/inventory/submit', { warehouseId, stockTakeId })) backToList()
  }

  async function toMoreFillIn() {
    const next = await (type === ways.scan ? scanLine(warehouseId) : nextUncounted(warehouseId))
    if (next) selectItem.value = toCount(next)
  }

  return { selectItem, recordCode, toUpdateSpec, save, goingOn }
}
