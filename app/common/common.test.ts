import type { MenuNode } from '@contract'
import { describe, expect, it } from 'vitest'
import { businessDay } from './businessDay'
import { getMax, getTime, toArray } from './formats'
import { isEmpty } from './isEmpty'
import { hasRight } from './menu'
import { divided, isInteger, minus, multiplied, plus, total } from './money'

it('calculates money exactly', () => {
  expect([
    plus(0.1, 0.2),
    multiplied('3', '19.9'),
    minus(1, 1),
    divided(10, 4, 1),
    plus(1.005, 0),
    total([0.1, '0.2', 62.2]),
  ]).toEqual(['0.30', '59.70', '0.00', '2.5', '1.01', '62.50'])
  expect([isInteger('3.0'), isInteger(3.1)]).toEqual([true, false])
})

it('tells what holds nothing', () => {
  const empty = [undefined, null, '', 'undefined', 0, false, [], [''], [undefined], [[]], { length: 0 }]
  const full = ['0', ' ', NaN, true, 1, {}, ['', ''], [0]]
  expect(empty.map(isEmpty)).toEqual(empty.map(() => true))
  expect(full.map(isEmpty)).toEqual(full.map(() => false))
})

it('reads texts of the backend', () => {
  expect([toArray(''), toArray('1,3,5'), getTime('2026-03-05 10:00:00'), getTime(null)]).toEqual([
    [],
    ['1', '3', '5'],
    '2026-03-05',
    '',
  ])
  expect([getMax('1,3,5', '3'), getMax('1,3,5', '35'), getMax('1,3,5', 3), getMax('', '1')]).toEqual([
    true,
    false,
    false,
    false,
  ])
})

describe('business day', () => {
  it.each([
    ['2026-03-05 09:59:59', '10:00', '2026-03-04', '2026-03-04 10:00:00', '2026-03-05 09:59:59'],
    ['2026-03-05 10:00:00', '10:00', '2026-03-05', '2026-03-05 10:00:00', '2026-03-06 09:59:59'],
    ['2026-03-05 00:00:00', '00:00', '2026-03-05', '2026-03-05 00:00:00', '2026-03-05 23:59:59'],
    ['2026-03-01 10:29:00', '10:30:15', '2026-02-28', '2026-02-28 10:30:00', '2026-03-01 10:29:59'],
  ])('%s with a start at %s', (now, setTime, date, startTime, endTime) => {
    expect(businessDay(new Date(now), setTime)).toEqual({ date, startTime, endTime })
  })
})

it('finds rights in the permission menu', () => {
  const node = (nameCn: string, sort: number, children: MenuNode[] = []): MenuNode => ({
    nameCn,
    sort,
    children,
  })
  const menu = [
    node('其他', 1, [node('房态页面', 0)]),
    node('房态技师', 2, [node('下钟', 33)]),
    node('手牌管理', 3),
  ]
  expect(hasRight(menu, '房态技师', '房态页面')).toBe(false)
  expect(hasRight(menu, '手牌管理')).toBe(true)
})
