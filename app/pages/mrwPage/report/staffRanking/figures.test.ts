import type { StaffRankingRow } from '@contract'
import { expect, it } from 'vitest'
import { figureOf, personOf, totalOf } from './figures'

const rows: StaffRankingRow[] = [
  { staffId: 1, totalCommission: '0.1', totalClock: 3, dianClock: 1, jiaClock: '2', yueClock: null },
  { staffId: 2, totalCommission: 0.2, totalClock: '4' },
  { staffId: 3, totalCommission: '', totalClock: null, zhuClock: 0 },
]

it('adds money up to the cent and counts as whole numbers, whatever form they come in', () => {
  expect(totalOf(rows, 'totalCommission')).toBe('0.30')
  expect(totalOf(rows, 'cardMoney')).toBe('0.00')
  expect(totalOf(rows, 'totalClock')).toBe(7)
  expect(totalOf(rows, 'chosenClocks')).toBe(3)
})

it('leaves a figure as it came, and an empty one empty', () => {
  expect(figureOf(rows[0]!, 'totalCommission')).toBe('0.1')
  expect(rows.map((row) => figureOf(row, 'chosenClocks'))).toEqual([3, 0, 0])
  expect([figureOf(rows[2]!, 'zhuClock'), figureOf(rows[2]!, 'totalCommission')]).toEqual([0, undefined])
})

it('finds job number and name under either pair of names', () => {
  const person = { cardNo: '08', name: '林小雨' }
  expect(personOf({ staffId: 1, ...person })).toEqual(person)
  expect(personOf({ staffId: 1, cardNo: '600123', staffNo: '08', staffName: '林小雨' })).toEqual(person)
})
