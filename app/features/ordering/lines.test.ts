import { expect, it } from 'vitest'
import { isSameEntry, totalOf, typedPrice, type Line } from './lines'

it.each([
  ['12', '12.00'],
  [' 12.5 ', '12.50'],
  ['.5', '0.50'],
  ['7.', '7.00'],
  ['0', '0.00'],
  ...['', '.', '-5', '+5', '1.005', '1e3', '1,5', '0x10', '十'].map((typed) => [typed, undefined]),
])('reads the price %j as %j', (typed, price) => expect(typedPrice(typed!)).toBe(price))

it('adds up to the cent, each price rounded first', () => {
  const lines = [
    { number: 3, price: 16.8 },
    { number: 3, price: '0.10' },
    { number: 2, price: 1.005 },
  ]
  expect(totalOf(lines as Line[])).toBe('52.72')
})

it('tells goods from a service with the same id', () => {
  expect(isSameEntry({ itemId: 7, itemType: 2 }, { itemId: '7', itemType: 2 })).toBe(true)
  expect(isSameEntry({ itemId: 7, itemType: 2 }, { itemId: 7, itemType: 1 })).toBe(false)
})
