import { displayFlags, type CommissionBreakdown, type CommissionSet } from '@contract'
import { expect, it } from 'vitest'
import { displayOf } from './display'
import { totalOf } from './figures'
import { cardsOf, tablesOf } from './statement'

it.each<[CommissionSet, string]>([
  [
    { setType: 1, payrollSet: { clockCommission: '8,12', otherCommission: '2,3' } },
    'clockShow saleShow cardShow clockMoney',
  ],
  [
    {
      setType: '1',
      payrollSet: { clockCommission: '18, 8,10', otherCommission: '12,7', basicCommission: '1,3' },
    },
    'clockStepShow cardStepShow baseShow punishShow',
  ],
  [{ setType: 1, payrollSet: { clockCommission: '' }, staffSet: { clockShow: 1 } }, ''],
  [{ setType: 2, staffSet: null }, 'clockShow saleShow cardShow receptionShow'],
  [{ setType: 2, staffSet: { callShow: '1', saleMoney: 1, cardShow: 0 } }, 'callShow saleMoney'],
  [{ setType: 3, payrollSet: { clockCommission: '8' } }, ''],
])('%j shows "%s"', (set, flags) => {
  const display = displayOf(set)
  expect(displayFlags.filter((flag) => display[flag]).join(' ')).toBe(flags)
})

const sum = {
  beforeClockMoney: 200,
  clockMoney: 176,
  consumeRoyalty: '70.1',
  overtimeRoyalty: 10,
  beforeSaleMoney: 0,
  saleRoyalty: 0.2,
  beforeReceptionMoney: 50,
  receptionRoyalty: 1,
  cardRoyalty: null,
  punishNumber: 1,
  punishRoyalty: 12.5,
}

it('adds every kind up to the cent, and what a month pays beside them', () => {
  expect(totalOf(sum)).toBe('68.80')
  expect(totalOf(sum, { clockLadder: 30, salary: 3000 })).toBe('3098.80')
  expect(totalOf({})).toBe('0.00')
  expect(totalOf({ ...sum, punishRoyalty: '-12.5' })).toBe('93.80')
})

it('has a card for what is shown and was done', () => {
  const staffSet = { clockShow: 1, clockMoney: 1, saleShow: 1, punishShow: 1 }
  const cards = cardsOf(sum, { clockLadder: 0, salary: 3000 }, displayOf({ setType: 2, staffSet }))
  expect(
    cards.map(({ title, figures }) => [title, ...figures.map(({ name, figure }) => name + figure)].join(' ')),
  ).toEqual(['上钟提成 折后业绩176 提成80.10 阶梯提成0', '惩罚 数量1 金额-12.5', '基本工资 金额3000'])
})

it('shows the rows of a reply that leaves the sums of its tables out', () => {
  const punishList = [{ typeName: '考勤', rewardTypeName: '迟到', rewardMoney: 20 }]
  const reply = { punishList } as Partial<CommissionBreakdown> as CommissionBreakdown
  const [punishments] = tablesOf(reply, displayOf({ setType: 2 }))
  expect(punishments!.table.rows).toEqual([{ cells: ['考勤', '迟到', -20] }])
})
