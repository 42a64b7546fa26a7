import { pick, same, type Id, type StockTakeLine } from '@contract'
import { ref } from 'vue'
import { useTurns } from '@/common/inTurn'
import { ways, type CodeField, type Way } from '@/features/stockTaking/lines'
import {
  CONFIG_FAILED,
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

/** A copy that the user can change. What hasn't been counted yet stands there as 0. */
const toCount = (line: StockTakeLine): StockTakeLine => ({
  ...line,
  auxiliaryNumber1: line.auxiliaryNumber1 ?? (line.auxiliaryUnit ? 0 : null),
  auxiliaryNumber2: line.auxiliaryNumber2 ?? 0,
})

const countOf = pick('auxiliaryNumber1', 'auxiliaryNumber2', 'remark')

/** The line on the counting page, and what can be done with it. `backToList` ends the page. */
export function useCounting({ detailObj, type, warehouseId }: Counting, backToList: () => void) {
  const page = usePage()
  /** The line as it was read; `selectItem` holds what the user makes of it. */
  let shown = { ...detailObj }
  const selectItem = ref(toCount(detailObj))
  /** The first line on the page, the second, and so on. */
  const nth = ref(1)
  function show(line: StockTakeLine) {
    shown = { ...line }
    selectItem.value = toCount(line)
    nth.value++
  }

  /** Takes the goods' units and these barcodes as they were saved. What was counted so far stays. */
  function takeConfig(saved: StockTakeLine, ...codes: CodeField[]) {
    const fields = ['basicUnit', 'auxiliaryUnit', 'unitConversion', 'goodsSpec', ...codes] as const
    const config = Object.fromEntries(fields.map((field) => [field, saved[field]]))
    for (const one of [shown, selectItem.value]) Object.assign(one, config)
  }

  /**
   * Each request carries all that is known of the line, its barcodes too. So they go one after the other, and a count
   * waits for a barcode that is being saved.
   */
  const { inTurn } = useTurns()

  async function recordCode(field: CodeField) {
    const code = await scanCode()
    if (!code) return
    selectItem.value[field] = code
    await inTurn(async () => {
      const saved = await saveGoodsConfig(shown, { [field]: code }, warehouseId, CONFIG_FAILED)
      if (saved) takeConfig(saved, field)
      else selectItem.value[field] = shown[field]
    })
  }

  const toUpdateSpec = useSubmitLock(async () => {
    // The next page takes a copy of the line, which must not hold a barcode that may still be refused.
    await waitFor(inTurn(async () => {}))
    if (!page.active.value) return
    const corrected = await openPage('pages/inventory/updateSpecifications', {
      detailObj: selectItem.value,
      warehouseId,
    })
    if (corrected) takeConfig(corrected, 'barcode', 'auxiliaryBarcode')
  })

  /** Whether the line is being saved by the button that goes on to the next one. */
  const goingOn = ref(false)

  const save = useSubmitLock(async (andNext: boolean) => {
    goingOn.value = andNext
    const line = selectItem.value
    const reply = await inTurn(() => saveCount(shown, countOf(line), warehouseId))
    if (!reply) return
    // The line may stay on the page, to be counted again.
    Object.assign(shown, countOf(line))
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
    if (next) show(next)
  }

  return { selectItem, nth, recordCode, toUpdateSpec, save, goingOn }
}
