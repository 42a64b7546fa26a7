import { errCodes, LARGEST_COUNT, type GoodsConfig } from '@contract'
import { refuse } from '../core/refusal'
import { find, type CountLine, type Staff, type StockTake, type Warehouse, type World } from '../world'

export const packingOf = (world: World, { goodsId }: CountLine) =>
  world.packings.find((packing) => packing.goodsId === goodsId)!

export const stockOf = (world: World, { warehouseId }: StockTake, { goodsId }: CountLine) =>
  world.stocks.find((stock) => stock.warehouseId === warehouseId && stock.goodsId === goodsId)!

/**
 * What was counted, in basic units. It uses the present conversion, so a corrected one also applies to earlier counts.
 */
export function countedOf(world: World, line: CountLine) {
  if (!line.count) return null
  return line.count.cases * (packingOf(world, line).unitConversion ?? 0) + line.count.pieces
}

export const uncountedIn = ({ lines }: StockTake) => lines.filter(({ count }) => !count).length

/** Orders a staff member to count these goods of a warehouse, or all that it holds. */
export function orderStockTake(
  world: World,
  staff: Staff,
  warehouse: Warehouse,
  { goodsIds, blind }: { goodsIds?: number[]; blind?: boolean } = {},
) {
  const held = world.stocks.filter(({ warehouseId }) => warehouseId === warehouse.id)
  const take: StockTake = {
    id: world.newId(),
    taskId: world.newId(),
    warehouseId: warehouse.id,
    staffId: staff.id,
    blind,
    lines: (goodsIds ?? held.map(({ goodsId }) => goodsId)).map((goodsId) => ({
      id: world.newId(),
      goodsId,
    })),
  }
  world.stockTakes.push(take)
  return take
}

const isWithin = (number: number, least: number) => number >= least && number <= LARGEST_COUNT

export function countLine(line: CountLine, count: NonNullable<CountLine['count']>) {
  if (!isWithin(count.cases, 0) || !isWithin(count.pieces, 0)) refuse('盘点数量有误')
  line.count = count
}

export function correctPacking(world: World, line: CountLine, config: GoodsConfig) {
  const packing = packingOf(world, line)
  const { basicUnit, auxiliaryUnit, unitConversion, barcode, auxiliaryBarcode } = config
  if (!world.units.basic.includes(basicUnit)) refuse('售卖单位不存在')
  if (auxiliaryUnit && !world.units.auxiliary.includes(auxiliaryUnit)) refuse('辅助单位不存在')
  // Only goods that don't come in cases need no conversion.
  const isConversionSound = unitConversion == null ? !auxiliaryUnit : isWithin(unitConversion, 1)
  if (!isConversionSound) refuse('换算关系有误')

  const codes = [barcode, auxiliaryBarcode].filter(Boolean)
  const others = world.packings.filter((other) => other.storeId === packing.storeId && other !== packing)
  const holder = others.find(
    (other) => codes.includes(other.barcode) || codes.includes(other.auxiliaryBarcode),
  )
  if (holder)
    refuse(`该条码已被【${find(world.goods, holder.goodsId, '商品').name}】使用`, errCodes.barcodeTaken)
  Object.assign(packing, config)
}

/** Ends a stock taking: the booked stock becomes what was counted. */
export function commitStockTake(world: World, take: StockTake, now: number) {
  const left = uncountedIn(take)
  if (left) refuse(`还有${left}个商品未盘点`)
  for (const line of take.lines) stockOf(world, take, line).number = countedOf(world, line)!
  take.doneAt = now
}
