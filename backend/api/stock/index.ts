/*
 * Answers the requests that staff send about stock takings, and offers a command that orders a new
 * one. Every request about an order starts from the signed-in person's own orders; reading then
 * goes by warehouse, changing by `taskId`. An order has two identifiers: lists show its `id`,
 * which `serialCode` asks for, while `stockTakeId` and the id in a commit mean its `taskId`. The
 * stock rules do the changing, so a later read shows new counts and packings, until the commit
 * hands the order in and ends all changes to it.
 */
import { same, unitTypes, type StockTakeLine } from '@contract'
import { matchesSearch, pageOf, textOf, wholeOf, type Received } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints, type Command, type StaffContext } from '../../endpoints'
import { commitStockTake, correctPacking, countLine, orderStockTake, uncountedIn } from '../../rules/stock'
import { people } from '../../seed/people'
import { find, findIn, type CountLine, type StockTake } from '../../world'
import { stockTakeLine } from './shapes'

const ownOrders = ({ world, staff }: StaffContext) =>
  world.stockTakes.filter(({ staffId }) => staffId === staff.id)

/**
 * The warehouse is looked up within the context's store, so one that isn't there is refused
 * instead of giving an empty list.
 */
function ownOrdersIn(context: StaffContext, warehouseId: unknown) {
  const { id } = findIn(context.world.warehouses, context.store, warehouseId, '仓库')
  return ownOrders(context).filter((take) => take.warehouseId === id)
}

const isOpen = ({ doneAt }: StockTake) => !doneAt

/**
 * Finds the stock taking that a change is meant for. Refuses one of another person, or one that is already handed in.
 */
function orderToWorkIn(context: StaffContext, isMeant: (take: StockTake) => boolean) {
  // Another person's order gets the same refusal as one that doesn't exist. Only its own holder is
  // told that it was handed in.
  const take = ownOrders(context).find(isMeant) ?? refuse('盘点任务不存在')
  return isOpen(take) ? take : refuse('该盘点任务已提交')
}

/** Goods may lack a code, or share it: so their name counts, too. */
function lineToWorkOn(context: StaffContext, sent: Received<StockTakeLine>) {
  // The order is settled before the goods. A change to an order that was handed in is refused for
  // that reason, whatever goods it names.
  const take = orderToWorkIn(context, ({ taskId }) => same(taskId, sent.stockTakeId))
  function isMeant({ goodsId }: CountLine) {
    const { code, name } = find(context.world.goods, goodsId, '商品')
    return code === textOf(sent.goodsCode) && name === textOf(sent.goodsName)
  }
  return { take, line: take.lines.find(isMeant) ?? refuse('商品不存在') }
}

/** Reads a number that may be left empty. */
const numberOf = (value: unknown) => (value == null || value === '' ? null : wholeOf(value))

/** No right is needed: whoever was given a stock taking may work on it. */
export const stockEndpoints = endpoints('staff', {
  'GET /api/stockTakeOrder/getTaskWarehouseList'(_, context) {
    // Only open orders count, so a warehouse drops out of the list once its last one is handed in.
    const open = ownOrders(context).filter(isOpen)
    return context.world.warehouses
      .map(({ id, name }) => ({
        id,
        name,
        takeOrderIds: open.filter((take) => take.warehouseId === id).map((take) => take.id),
      }))
      .filter(({ takeOrderIds }) => takeOrderIds.length)
  },

  'POST /api/stockTakeOrder/detailPage'(query, context) {
    const { world } = context
    const { serialCode, stockTakeId, barcode, searchStr, itemTypeId, fillInStatus } = query
    const orders = ownOrdersIn(context, query.warehouseId).filter(
      ({ taskId }) => !stockTakeId || same(taskId, stockTakeId),
    )
    // An order named by its `id` is found even after it was handed in. Otherwise the first open
    // one is meant, which is also the one getStaffCount reports on, so that list and count agree.
    const take = serialCode ? find(orders, serialCode, '盘点单') : orders.find(isOpen)
    if (!take) return { list: [] }
    // The goods type is compared on the raw line, because the shaped record doesn't carry it. The
    // later filters need fields that only the shaped record has.
    const lines = take.lines
      .filter(({ goodsId }) => !itemTypeId || same(find(world.goods, goodsId, '商品').typeId, itemTypeId))
      .map((line) => stockTakeLine(world, take, line))
      .filter((line) => !fillInStatus || same(line.fillInStatus, fillInStatus))
      .filter((line) => !barcode || same(line.barcode, barcode) || same(line.auxiliaryBarcode, barcode))
      .filter(({ goodsName, goodsCode }) => matchesSearch(searchStr, goodsName, goodsCode))
    // `offset` counts pages from 1: of 25 lines, offset 3 with size 10 gives the last 5.
    return { list: pageOf(lines, query).list }
  },

  'GET /api/stockTakeOrder/getStaffCount'({ warehouseId }, context) {
    const take = ownOrdersIn(context, warehouseId).find(isOpen)
    if (!take) return { cnt: 0, checkStatus: 0, stockTakeId: '' }
    return { cnt: uncountedIn(take), checkStatus: 1, stockTakeId: take.taskId }
  },

  'POST /api/stockTakeOrder/singFillIn'(sent, context) {
    const { auxiliaryNumber1, auxiliaryNumber2, remark } = sent
    const { take, line } = lineToWorkOn(context, sent)
    // A number left empty goes on as 0, so 3 cases and an empty second field mean 3 cases and 0
    // pieces.
    countLine(line, {
      cases: numberOf(auxiliaryNumber1) ?? 0,
      pieces: numberOf(auxiliaryNumber2) ?? 0,
      remark: textOf(remark),
    })
    return uncountedIn(take)
  },

  'POST /api/stockTakeOrder/updateGoodsConfig': (sent, context) =>
    correctPacking(context.world, lineToWorkOn(context, sent).line, {
      basicUnit: textOf(sent.basicUnit),
      auxiliaryUnit: textOf(sent.auxiliaryUnit),
      unitConversion: numberOf(sent.unitConversion),
      barcode: textOf(sent.barcode),
      auxiliaryBarcode: textOf(sent.auxiliaryBarcode),
    }),

  'GET /api/stockTakeOrder/getUnitList': ({ type }, { world: { units } }) =>
    (same(type, unitTypes.auxiliary) ? units.auxiliary : units.basic).map((unitName) => ({ unitName })),

  'POST /api/stockTakeOrder/commit'({ id }, context) {
    const take = orderToWorkIn(context, ({ taskId }) => same(taskId, id))
    commitStockTake(context.world, take, context.time.now())
  },
})

export const stockCommand: Command = {
  usage: `[手机号] [仓库]  请一位员工盘点，例如 stock ${people.all.phone} 酒水仓`,
  // The phone is looked up among the staff of all stores, but the warehouse only in that person's
  // store, so a warehouse of the same name elsewhere is not taken.
  run({ world }, [phone = people.all.phone, name = '前台仓']) {
    const staff = world.staff.find((one) => one.phone === phone) ?? refuse(`没有手机号为 ${phone} 的员工`)
    const warehouse =
      world.warehouses.find((one) => one.storeId === staff.storeId && one.name === name) ??
      refuse(`没有名为 ${name} 的仓库`)
    const { id, lines } = orderStockTake(world, staff, warehouse)
    return `盘点单 ${id}：${staff.name}，${world.storeOf(staff.storeId).name} ${name}，${lines.length} 个商品`
  },
}
