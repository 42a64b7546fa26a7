import { expect, it } from 'vitest'
import { operationLines, sumCardChanges, sumCoupons } from './cardChanges'

const change = (type: number, realMoney: number | string | null, giveMoney: number | string | null = 0) => ({
  type,
  realMoney,
  giveMoney,
})

it.each([
  {
    case: 'sales and consumption',
    changes: [change(1, 800, 200), change(2, -500)],
    sum: { net: '500.00', ratio: '2.00', spent: '-500.00', other: undefined },
  },
  {
    case: 'an import doesn’t count as growth',
    changes: [change(11, 100, 20)],
    sum: { net: '0.00', ratio: 1, other: '120.00', otherRows: [['导入总额', 100, 20, '120.00']] },
  },
  {
    case: 'a deduction of principal alone',
    changes: [change(9, -30, null)],
    sum: { net: '-30.00', other: '-30.00', otherRows: [['冲减总额', -30, 0, '-30.00']] },
  },
  {
    case: 'deleted and restored cards, a reopened bill, texts and cents',
    changes: [change(3, '0.1', '0.2'), change(6, 0, 0.1), change(16, -50), change(17, 20), change(7, 12)],
    sum: { paid: 0.1, given: 0.3, net: '-17.60', returned: '12.00', other: '-30.00' },
  },
  { case: 'nothing', changes: [change(8, 5), change(2, 0)], sum: { net: '0.00', ratio: 1, otherRows: [] } },
])('card changes: $case', ({ changes, sum }) => {
  expect(sumCardChanges(changes)).toMatchObject(sum)
})

it('adds the coupons that were given, and tells what became of others without a sign', () => {
  const changes = [
    { sourceType: 1, number: 5, money: 50 },
    { sourceType: '2', number: '3', money: '30' },
    { sourceType: 3, number: -4, money: -120.5 },
    { sourceType: 7, number: 9, money: 9 },
  ]
  expect(sumCoupons(changes).map(({ number, money }) => [number, money])).toEqual([
    [8, 80],
    [4, 120.5],
    [0, 0],
    [0, 0],
  ])
})

it('names the operations on cards in the order in which they come', () => {
  const operation = (type: number) => ({ type, number: 2, changeMoney: 300 })
  expect(operationLines([4, 3, 9].map(operation))).toEqual([
    { name: '余额充减', text: '2笔' },
    { name: '转账', text: '2笔，金额300' },
  ])
})
