import { expect, it } from 'vitest'
import { gridPages } from './layout'
import { compareVersion } from './version'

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

it.each([
  ['1.0.24', '1.0.25', -1],
  ['1.0.24', '1.1', -1],
  ['1.0.9', '1.0.10', -1],
  ['1.0', '1.0.1', -1],
  ['1.0.0', '1.0', 0],
  ['1.0.25', '1.0.24', 1],
  ['2', '1.9.9', 1],
])('version %s against %s', (installed, latest, older) => {
  expect(compareVersion(installed, latest)).toBe(older)
})
