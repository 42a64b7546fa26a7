import { expect, it } from 'vitest'
import { cellAt, moved } from './dragSort'

it('finds the cell under a dragged thing, and never one behind the last', () => {
  const grid = { columns: 5, width: 80, height: 90 }
  expect(cellAt(1.6 * 80, 100, { ...grid, count: 10 })).toBe(7)
  expect(cellAt(320, 180, { ...grid, count: 12 })).toBe(11)
  expect(cellAt(0, 75, { columns: 1, width: 366, height: 40, count: 5 })).toBe(2)
})

it('moves a thing forwards and backwards', () => {
  const list = ['a', 'b', 'c', 'd']
  expect([moved(list, 2, 0), moved(list, 0, 2), moved(list, 0, 3)].map((order) => order.join(''))).toEqual([
    'cabd',
    'bcad',
    'bcda',
  ])
})
