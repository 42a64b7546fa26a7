import { errCodes, fillInStates, same, type Id, type StockTakeLine, type StockTakeQuery } from '@contract'
import { failing, replyOrToast } from '@/common/feedback'
import { findSent, sendOnce } from '@/common/sendOnce'
import type { ListPage } from '@/common/load'
import { dataOf, reasonOf, sendGet, sendPost, sendPostQuery } from '@/common/request'
import { device } from '@/device'
import { msg, topPage } from '@/frame'

const PAGE_SIZE = 10
const LIST_FAILED = '获取盘点任务列表失败'

export type LineQuestion = Pick<StockTakeQuery, 'warehouseId'> & Partial<StockTakeQuery>

function detailPage(question: LineQuestion) {
  const everything = { searchStr: '', itemTypeId: '', fillInStatus: '', stockTakeId: '' } as const
  const params = { ...everything, offset: 1, size: PAGE_SIZE, ...question }
  return sendPost('/api/stockTakeOrder/detailPage', params, 'JSON')
}

/** The backend doesn't say where its list ends: behind every full page there may be another. */
export async function getDetailPage(
  offset: number,
  question: LineQuestion,
): Promise<ListPage<StockTakeLine>> {
  const { errCode, errMsg, data } = await detailPage({ ...question, offset })
  if (errCode !== errCodes.success) {
    msg(LIST_FAILED + errMsg)
    throw new Error(LIST_FAILED + errMsg)
  }
  const items = data?.list ?? []
  return { items, more: items.length >= PAGE_SIZE }
}

async function firstLine(question: LineQuestion) {
  const reply = await replyOrToast(detailPage(question), failing(LIST_FAILED))
  const line = reply?.data?.list?.[0]
  if (reply && !line) msg('该条码没有盘点任务')
  return line
}

export const nextUncounted = (warehouseId: Id) =>
  firstLine({ warehouseId, barcode: '', fillInStatus: fillInStates.uncounted })

/** A code from the camera; nothing when the user gives up, or is told why it can't be had. */
export const scanCode = () =>
  device()
    .scan()
    .catch((error: unknown) => void msg(reasonOf(error)))

/** The line of the goods that the user holds before the camera. */
export async function scanLine(warehouseId: Id) {
  const barcode = await scanCode()
  return barcode ? firstLine({ warehouseId, barcode }) : undefined
}

export const saveCount = (line: StockTakeLine) =>
  replyOrToast(sendPost('/api/stockTakeOrder/singFillIn', line, 'JSON'), failing('提交盘点失败'))

export const CONFIG_FAILED = '修改或保存商品配置失败'

/** Saves a line's units and barcodes. `thrown` is told in place of the reason why no result came. */
export const saveGoodsConfig = (line: StockTakeLine, thrown?: string) =>
  replyOrToast(sendPost('/api/stockTakeOrder/updateGoodsConfig', line, 'JSON'), {
    refused: (reason, errCode) => (errCode === errCodes.barcodeTaken ? reason : CONFIG_FAILED + reason),
    thrown,
  })

/** What a line says of its goods now: another phone may have put it right since the line was read. */
export async function currentConfig({ stockTakeId, goodsCode }: StockTakeLine, warehouseId: Id) {
  const { list } = await dataOf(detailPage({ warehouseId, searchStr: goodsCode }))
  const now = list?.find((one) => same(one.stockTakeId, stockTakeId) && same(one.goodsCode, goodsCode))
  if (!now) throw new Error('该商品已不在盘点任务中')
  const { basicUnit, auxiliaryUnit, unitConversion, goodsSpec, barcode, auxiliaryBarcode } = now
  return { basicUnit, auxiliaryUnit, unitConversion, goodsSpec, barcode, auxiliaryBarcode }
}

export const getStaffCount = (warehouseId: Id) =>
  sendGet('/api/stockTakeOrder/getStaffCount', { warehouseId }, 'JSON')

/** The user is at some page of stock taking: also one below, when they went back while the count was handed in. */
export const isAtStockTaking = () => !!topPage()?.route.startsWith('pages/inventory/')

const handingIn = (warehouseId: Id, stockTakeId: Id) => ({
  key: `stock taking ${stockTakeId}`,
  // Once a task is in, the warehouse has no open one, or the next.
  async trace() {
    const task = await dataOf(getStaffCount(warehouseId))
    const isOpen = same(task?.checkStatus, 1) && same(task?.stockTakeId, stockTakeId)
    return !isOpen && '盘点结果已提交'
  },
  certain: true,
})

/** Whether a count whose reply got lost has been handed in after all. A look that fails says no. */
export const isHandedIn = async (warehouseId: Id, stockTakeId: Id) =>
  !!(await findSent(handingIn(warehouseId, stockTakeId)).catch(() => undefined))

/** Hands a count in, and says how that went; `true` when it is in. */
export async function commit(warehouseId: Id, stockTakeId: Id) {
  const call = sendOnce({
    ...handingIn(warehouseId, stockTakeId),
    send: () => sendPostQuery('/api/stockTakeOrder/commit', { id: stockTakeId }, 'JSON'),
  })
  const reply = await replyOrToast(call, failing('提交盘点结果失败'))
  if (reply) msg('提交盘点结果成功')
  return !!reply
}
