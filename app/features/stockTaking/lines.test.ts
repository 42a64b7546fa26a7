import type { StockTakeLine } from '@contract'
import { expect, it } from 'vitest'
import { findLine } from './lines'

it('finds a line that was counted since, and the right one of goods that are called alike', () => {
  const line = (goodsName: string, more: object = {}) =>
    ({ stockTakeId: 7, goodsCode: null, goodsName, remark: '', ...more }) as never as StockTakeLine
  const [bath, towel, twin] = [line('浴巾'), line('毛巾', { sort: 1 }), line('毛巾', { sort: 2 })]
  const counted = { ...bath, goodsCode: '', remark: '两条破损' } as StockTakeLine
  const now = [line('毛巾架'), line('浴巾', { stockTakeId: 8 }), towel, twin, counted]
  expect([bath, towel, twin, line('茶')].map((one) => findLine(now, one))).toEqual([
    counted,
    towel,
    twin,
    undefined,
  ])
})
