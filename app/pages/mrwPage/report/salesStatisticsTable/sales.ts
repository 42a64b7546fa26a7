import type { Figure, SalesCategory, SalesLine, SalesStatistics } from '@contract'
import { divided, multiplied, plus, toNumber, total } from '@/common/money'
import type { Table } from '@/components/groupTable'

/** Sales before and after discounts. */
interface Sums {
  number: number
  before: string
  after: string
}

const sumOf = (lines: SalesLine[]): Sums => ({
  number: toNumber(total(lines.map(({ number }) => number))),
  before: total(lines.map(({ foldingSale }) => foldingSale)),
  after: total(lines.map(({ afterFoldingSale }) => afterFoldingSale)),
})
const percent = (share: Figure | null) => (share ? `${share}%` : '0%')

/** The categories that sold something, each with its lines. */
function tableOf(
  heading: string,
  categories: SalesCategory[] | null = [],
  shareOf: (lines: SalesLine[], own: Sums, all: Sums) => Figure,
): { table: Table; sums: Sums } {
  const sold = (categories ?? []).map(({ typeName, children }) => ({ typeName, lines: children ?? [] }))
  const all = sumOf(sold.flatMap(({ lines }) => lines))
  const rows = sold
    .filter(({ lines }) => lines.length)
    .map(({ typeName, lines }) => {
      const own = sumOf(lines)
      const share = percent(shareOf(lines, own, all))
      return {
        group: typeName,
        cells: [`${typeName}小计`, own.number, own.before, own.after, share],
        children: lines.map(({ itemName, number, foldingSale, afterFoldingSale, saleRate }) => [
          itemName,
          number,
          foldingSale,
          afterFoldingSale,
          percent(saleRate),
        ]),
      }
    })
  return {
    table: {
      head: [heading, '数量', '折前', '折后', '占比'],
      rows,
      total: [all.number, all.before, all.after, '100%'],
    },
    sums: all,
  }
}

/** Both tables of the page, and what they come to together. */
export function salesTables({ itemList, goodsList }: SalesStatistics) {
  const items = tableOf('项目', itemList, (lines) => total(lines.map(({ saleRate }) => saleRate)))
  const goods = tableOf('商品', goodsList, (_, own, all) =>
    Number(all.after) ? divided(multiplied(own.after, 100), all.after) : 0,
  )
  const headline = (when: 'before' | 'after') => ({
    all: plus(items.sums[when], goods.sums[when]),
    items: items.sums[when],
    goods: goods.sums[when],
  })
  return {
    items: items.table,
    goods: goods.table,
    before: headline('before'),
    after: headline('after'),
  }
}
