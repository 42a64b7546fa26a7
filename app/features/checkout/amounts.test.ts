import type { BillLine, MemberCard } from '@contract'
import { expect, it } from 'vitest'
import { centsOf } from '@/common/cents'
import { lineOf } from '@/testing/line'
import { cardShare, cardTerms, figuresOf } from './amounts'
import { orderOf } from './order'
import { unpriced } from './priced'

it.each([
  [123.45, 0, 12345, 0],
  [123.45, 1, 12300, 45],
  [123.99, '1', 12300, 99],
  [10.49, 2, 1000, 49],
  [123.5, 2, 12400, -50],
  [100, 2, 10000, 0],
])('rounds %d by the rule %s', (money, isWipe, due, putOut) => {
  expect(figuresOf([lineOf(money)], isWipe)).toMatchObject({ due, putOut })
})

const cash = { isCard: false }
const planned = (totalMoney: number) => lineOf(100, { totalMoney, discountMoney: 100 - totalMoney })

interface Case {
  lines: BillLine[]
  card: [balance: number, rule: number, balanceNotEnough: number, principal?: number]
  isWipe?: number
  isMiniReal?: true
  others?: number
  was?: number
  pays: number | undefined
  losesPlan?: true
}

it.each<[string, Case]>([
  ['only what a card may pay', { lines: [lineOf(60), lineOf(40, cash)], card: [70, 1, 1], pays: 60 }],
  [
    'no more than is due when it is short of the full price',
    { lines: [planned(88)], card: [95, 2, 1], pays: 88 },
  ],
  ['the same when priced twice', { lines: [planned(80)], card: [90, 3, 2], was: 80, pays: 80 }],
  [
    'its full share again after a new price',
    { lines: [planned(80)], card: [500, 1, 1], others: 30, was: 50, pays: 80 },
  ],
  ['what it did when it is short', { lines: [lineOf(100)], card: [70, 1, 1], was: 20, pays: 20 }],
  [
    'minor items from its principal',
    {
      lines: [lineOf(80, { isMinorItems: 1 }), lineOf(20)],
      card: [60, 1, 1, 10],
      isMiniReal: true,
      pays: 30,
    },
  ],
  ['nothing that is only rounding', { lines: [lineOf(10.6, cash)], card: [50, 1, 1], isWipe: 2, pays: 0 }],
  [
    'its part rounded like the whole',
    { lines: [lineOf(5.2), lineOf(5.4, cash)], card: [50, 1, 1], isWipe: 2, pays: 6 },
  ],
  ['nothing when too much was taken', { lines: [lineOf(100)], card: [500, 1, 1], others: 130, pays: 0 }],
  ['by no line when empty under rule 3', { lines: [planned(80)], card: [0, 3, 2], pays: undefined }],
  ['with the plan when it covers that price', { lines: [planned(88)], card: [90, 1, 2], pays: 88 }],
  [
    'without it when it must cover the full price',
    { lines: [planned(88)], card: [90, 2, 2], pays: 88, losesPlan: true },
  ],
  [
    'without it when the principal must',
    { lines: [planned(88)], card: [200, 4, 2, 80], pays: 88, losesPlan: true },
  ],
  ['with it under rule 3, however short', { lines: [planned(88)], card: [10, 3, 2], pays: 10 }],
])('a card pays %s', (_, { lines, card, isWipe, isMiniReal, others = 0, was, pays, losesPlan }) => {
  const [balance, balanceNotEnoughRule, balanceNotEnough, realMoney = balance] = card
  const held = { cardNo: '118801', balance, realMoney, balanceNotEnough, balanceNotEnoughRule } as MemberCard
  const figures = figuresOf(lines, isWipe)
  const terms = cardTerms(held, figures, !!isMiniReal)
  expect(cardShare(terms, figures.due, centsOf(others), was && centsOf(was))).toBe(pays && centsOf(pays))
  expect(terms.losesPlan).toBe(!!losesPlan)
  expect(terms.minorNotice).toBe(isMiniReal ? '小项80元已配置只能从本金中扣除，卡8801本金10，本金不足!' : '')
})

it('shows all but refunded lines in its figures, and sends the due ones in a sum that closes', () => {
  const lines = [
    lineOf(33.3, { id: 1, totalMoney: 29.3, discountMoney: 4, serviceMoney: 1.1 }),
    lineOf(86.6, { id: 2, payStatus: 3, itemType: 2, isIntegral: 0, totalMoney: 66.2, quanMoney: 20.4 }),
    lineOf(198, { id: 3, payStatus: 1, totalMoney: 10, tuanMoney: 188, tuanRealMoney: 158 }),
    lineOf(50, { id: 4, payStatus: 2, discountMoney: 5 }),
  ]
  const shown = { total: 31900, paid: 1000, preferential: 21240, paidToPlatforms: 15800, due: 9700 }
  expect(figuresOf(lines, 2)).toMatchObject(shown)

  const bill = { ...unpriced, lines, plan: { id: 7, name: '八八折' } }
  const order = (isWipe: number) => orderOf(bill, { roomIds: [5, 6], roomCodes: ['801', '802'] }, '', isWipe)
  expect(order(2)).toMatchObject({
    detailIds: '1,2',
    roomIds: '5,6',
    handIds: '',
    discountId: 7,
    discountList: [1, 2].map((detailId) => ({ detailId, discountId: 7 })),
    buyMoney: '119.90',
    serviceMoney: '1.10',
    tuanRealMoney: '0.00',
    discountMoney: 4,
    quanMoneyItem: 0,
    quanMoneyGoods: 20.4,
    notIntegralMoney: 66.2,
    realMoney: 97,
    zeroMoney: '-0.40',
  })
  expect([order(1), order(0)]).toMatchObject([
    { realMoney: 96, zeroMoney: 0.6 },
    { realMoney: 96.6, zeroMoney: 0 },
  ])
})
