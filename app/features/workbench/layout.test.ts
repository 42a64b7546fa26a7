import { expect, it } from 'vitest'
import { gridPages } from './layout'

it.each([
  [14, '14+'],
  [15, '15 0+'],
  [29, '15 14+'],
  [30, '15 15 0+'],
  [44, '15 15 13+'],
])('spreads %i operations over pages', (count, pages) => {
  const spread = gridPages([...Array(count).keys()])
  expect(spread.map(({ tiles, all }) => tiles.length + (all ? '+' : '')).join(' ')).toBe(pages)
  expect(spread.flatMap(({ tiles }) => tiles)).toEqual([...Array(Math.min(count, 43)).keys()])
})
