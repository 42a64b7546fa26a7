import type { SalesCategory } from '@contract'
import { settledIn } from '../business/figures'
import { divide, total } from '../../core/amounts'
import { grouped } from '../../core/grouped'
import { numberIn } from '../../ledger/commissions'
import { termsOf } from '../../ledger/lines'
import type { Period } from '../../ledger/period'
import { costOf, type Line } from '../../ledger/records'
import { find, type Store, type World } from '../../world'

/** A table of what was sold by category, the best seller first. The shares add up to 100. */
function table(world: World, lines: Line[]): SalesCategory[] {
  const sold = grouped(lines, ({ itemId, goodsId }) => itemId ?? goodsId)
    .map(([, own]) => {
      const { sold, isService } = termsOf(world, own[0]!)
      return {
        typeName: find(isService ? world.itemTypes : world.goodsTypes, sold.typeId, '分类').name,
        itemName: sold.name,
        number: numberIn(own),
        foldingSale: total(own, costOf),
        afterFoldingSale: total(own, ({ paid = 0 }) => paid),
      }
    })
    .sort((a, b) => b.afterFoldingSale - a.afterFoldingSale)
  const after = sold.map(({ afterFoldingSale }) => afterFoldingSale)
  const shares = after.some((money) => money > 0) ? divide(100, after) : after
  const rows = sold.map((row, i) => ({ ...row, saleRate: shares[i]! }))
  return grouped(rows, ({ typeName }) => typeName).map(([typeName, own]) => ({
    typeName,
    children: own.map(({ typeName: _, ...line }) => line),
  }))
}

/** What was sold and paid in a period: one table for services, one for goods. */
export function salesTables(world: World, store: Store, period: Period) {
  const { lines } = settledIn(world, store, period)
  return {
    itemList: table(
      world,
      lines.filter(({ itemId }) => itemId),
    ),
    goodsList: table(
      world,
      lines.filter(({ itemId }) => !itemId),
    ),
  }
}
