/*
 * Turns one line of a stock taking into the record that is sent out, joining the goods, their
 * packing, the known stock and the count.
 */
import { fillInStates, type StockTakeLine } from '@contract'
import { countedOf, packingOf, stockOf } from '../../rules/stock'
import { find, type CountLine, type StockTake, type World } from '../../world'

export function stockTakeLine(world: World, take: StockTake, line: CountLine): StockTakeLine {
  const { goodsId, count } = line
  const { code, name, picture = '' } = find(world.goods, goodsId, '商品')
  const { basicUnit, auxiliaryUnit, unitConversion, barcode, auxiliaryBarcode } = packingOf(world, line)
  // A blind order withholds the known stock: `goodsNum` is null. A line without a count has null
  // in both numbers, which keeps it apart from a count of 0.
  return {
    stockTakeId: take.taskId,
    goodsCode: code,
    goodsName: name,
    mainPicture: picture,
    fillInStatus: count ? fillInStates.counted : fillInStates.uncounted,
    checkType: take.blind ? 2 : 1,
    goodsNum: take.blind ? null : stockOf(world, take, line).number,
    barcode,
    auxiliaryBarcode,
    goodsSpec: unitConversion ? `1${auxiliaryUnit}=${unitConversion}${basicUnit}` : '',
    basicUnit,
    auxiliaryUnit,
    unitConversion,
    auxiliaryNumber1: count?.cases ?? null,
    auxiliaryNumber2: count?.pieces ?? null,
    remark: count?.remark ?? '',
    stockTakeNum: countedOf(world, line),
  }
}
