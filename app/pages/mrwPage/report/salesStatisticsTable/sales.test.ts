import { expect, it } from 'vitest'
import type { Figure } from '@contract'
import { salesTables } from './sales'

const line = (
  itemName: string,
  number: Figure,
  before: Figure | null,
  after: Figure,
  saleRate: Figure | null,
) => ({
  itemName,
  number,
  foldingSale: before,
  afterFoldingSale: after,
  saleRate,
})

it('adds up the lines of each category and of each table to the cent', () => {
  const tables = salesTables({
    statisticalTime: '',
    itemList: [
      {
        typeName: '足疗',
        children: [line('经典', 1, 0.1, '0.1', '33.33'), line('草本', '2', 0.2, 0.2, 66.67)],
      },
      { typeName: 'SPA', children: [] },
    ],
    goodsList: [
      { typeName: '酒水', children: [line('啤酒', 3, 40, 30, null)] },
      { typeName: '小食', children: [line('果盘', 1, 100, 90, 75)] },
      { typeName: '赠品', children: [line('毛巾', 1, 10, 0, 0)] },
      { typeName: '用品' },
    ],
  })
  expect(tables.items).toMatchObject({
    rows: [{ cells: ['足疗小计', 3, '0.30', '0.30', '100.00%'] }],
    total: [3, '0.30', '0.30', '100%'],
  })
  expect(tables.goods.rows.map(({ cells }) => cells)).toEqual([
    ['酒水小计', 3, '40.00', '30.00', '25.00%'],
    ['小食小计', 1, '100.00', '90.00', '75.00%'],
    ['赠品小计', 1, '10.00', '0.00', '0.00%'],
  ])
  expect(tables.goods.rows[0]!.children).toEqual([['啤酒', 3, 40, 30, '0%']])
  expect(tables.before).toEqual({ all: '150.30', items: '0.30', goods: '150.00' })
  expect(tables.after).toEqual({ all: '120.30', items: '0.30', goods: '120.00' })
})

it('counts an amount that is missing as none', () => {
  const itemList = [
    { typeName: '足疗', children: [line('经典', 1, null, 5, 100), line('草本', 1, 3, '', 0)] },
  ]
  expect(salesTables({ statisticalTime: '', itemList }).items.total).toEqual([2, '3.00', '5.00', '100%'])
})

it('shares nothing out where nothing was paid', () => {
  const { items, goods } = salesTables({
    statisticalTime: '',
    goodsList: [{ typeName: '赠品', children: [line('毛巾', 1, 10, 0, 0)] }],
  })
  expect(goods.rows[0]!.cells).toEqual(['赠品小计', 1, '10.00', '0.00', '0%'])
  expect(items).toMatchObject({ rows: [], total: [0, '0.00', '0.00', '100%'] })
})
