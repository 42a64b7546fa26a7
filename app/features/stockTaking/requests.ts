import {
  errCodes,
  fillInStates,
  isOn,
  same,
  type GoodsConfig,
  type Id,
  type StockTakeLine,
  type StockTakeQuery,
} from '@contract'
import { failing, replyOrToast } from '@/common/feedback'
import { findSent, sendOnce } from '@/common/sendOnce'
import type { ListPage } from '@/common/load'
import { dataOf, reasonOf, sendGet, sendPost } from '@/common/request'
import { amend, sendSeen } from '@/common/seen'
import { device } from '@/device'
import { msg, topPage } from '@/frame'
import { codeNames, countText, findLine, quantityOf, specOf } from './lines'

const PAGE_SIZE = 10
const LIST_FAILED = '获取盘点任务列表失败'

export type LineQuestion = Pick<StockTakeQuery, 'warehouseId'> & Partial<StockTakeQuery>

function detailPage(question: LineQuestion) {
  const everything = { searchStr: '', itemTypeId: '', fillInStatus: '', stockTakeId: '' } as const
  const params = { ...everything, offset: 1, size: PAGE_SIZE, ...question }
  return sendPost('/api/stockTakeOrder/detailPage', params)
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

/** A code from the camera. Undefined if the user gives up, or if scanning fails, of which a toast tells. */
export const scanCode = () =>
  device()
    .scan()
    .catch((error: unknown) => void msg(reasonOf(error)))

/** The line of the goods that the user holds before the camera. */
export async function scanLine(warehouseId: Id) {
  const barcode = await scanCode()
  return barcode ? firstLine({ warehouseId, barcode }) : undefined
}

/**
 * The line as it is now: another phone may have counted it, or put its goods right, since it was read. If it can't be
 * found, it stays as it was, and the backend decides whether it can still be changed.
 */
async function currentLine(line: StockTakeLine, warehouseId: Id) {
  const { stockTakeId } = line
  const searchStr = line.goodsName || line.goodsCode
  for (let offset = 1; ; offset++) {
    const { list } = await dataOf(detailPage({ warehouseId, stockTakeId, searchStr, offset }))
    const now = findLine(list, line)
    if (now || list.length < PAGE_SIZE) return now ?? line
  }
}

const COUNT_FAILED = '提交盘点失败'
type Count = Pick<StockTakeLine, 'auxiliaryNumber1' | 'auxiliaryNumber2' | 'remark'>
const boxes: (keyof Count)[] = ['auxiliaryNumber1', 'auxiliaryNumber2']

/** Saves what was counted of a line, which was `shown` when it was opened. */
export const saveCount = (shown: StockTakeLine, count: Count, warehouseId: Id) =>
  replyOrToast(
    amend({
      shown,
      change: count,
      together: boxes,
      stated: boxes,
      async read() {
        const now = await currentLine(shown, warehouseId)
        // Without cases there is nothing to count in them. A backend may call that 0 or nothing.
        return now.auxiliaryUnit ? now : { ...now, auxiliaryNumber1: shown.auxiliaryNumber1 }
      },
      rival: (now) => `${now.goodsName}已被盘点为${countText(now)}。`,
      save: (line, seen) =>
        sendSeen('POST /api/stockTakeOrder/singFillIn', { ...line, stockTakeNum: quantityOf(line) }, seen),
    }),
    failing(COUNT_FAILED),
  )

export const CONFIG_FAILED = '修改或保存商品配置失败'

/** Tells the user how somebody else has changed these fields. */
function configChangedText(now: StockTakeLine, fields: string[]) {
  const units = `单位已被改为${now.auxiliaryUnit ? specOf(now) : now.basicUnit}`
  const said = fields.map((field) =>
    field === 'barcode' || field === 'auxiliaryBarcode'
      ? `${codeNames[field]}已被改为${now[field] || '空'}`
      : units,
  )
  return `${now.goodsName}的${[...new Set(said)].join('，')}。`
}

/**
 * Saves the user's corrections of a line's units and barcodes. Returns the line with them; only its `goodsSpec`, which
 * the backend works out, is still the old one. `thrown` is the text of the toast if no result comes.
 */
export async function saveGoodsConfig(
  shown: StockTakeLine,
  change: Partial<GoodsConfig>,
  warehouseId: Id,
  thrown?: string,
) {
  let saved = shown
  const call = amend({
    shown,
    change,
    together: ['basicUnit', 'auxiliaryUnit', 'unitConversion'],
    read: () => currentLine(shown, warehouseId),
    rival: configChangedText,
    save(line, seen) {
      saved = line
      return sendSeen('POST /api/stockTakeOrder/updateGoodsConfig', line, seen)
    },
  })
  const reply = await replyOrToast(call, {
    refused: (reason, errCode) => (errCode === errCodes.barcodeTaken ? reason : CONFIG_FAILED + reason),
    thrown,
  })
  return reply && saved
}

export const getStaffCount = (warehouseId: Id) =>
  sendGet('/api/stockTakeOrder/getStaffCount', { warehouseId })

/**
 * Whether the user still is at a page of stock taking. They may have gone back to another while a count was handed in.
 */
export const isAtStockTaking = () => !!topPage()?.route.startsWith('pages/inventory/')

const handingIn = (warehouseId: Id, stockTakeId: Id) => ({
  key: `stock taking ${stockTakeId}`,
  // Once the count is handed in, the warehouse has no open task, or already the next one.
  async trace() {
    const task = await dataOf(getStaffCount(warehouseId))
    const isOpen = isOn(task?.checkStatus) && same(task?.stockTakeId, stockTakeId)
    return !isOpen && '盘点结果已提交'
  },
  certain: true,
})

/** Whether a count whose reply got lost has been handed in after all. If this can't be found out, the answer is no. */
export const isHandedIn = async (warehouseId: Id, stockTakeId: Id) =>
  !!(await findSent(handingIn(warehouseId, stockTakeId)).catch(() => undefined))

/** Hands a count in, and tells the user how that went. Resolves with true if it is in. */
export async function commit(warehouseId: Id, stockTakeId: Id) {
  const call = sendOnce({
    ...handingIn(warehouseId, stockTakeId),
    send: () => sendPost('/api/stockTakeOrder/commit', { id: stockTakeId }),
  })
  const reply = await replyOrToast(call, failing('提交盘点结果失败'))
  if (reply) msg('提交盘点结果成功')
  return !!reply
}
