import type { BillLine } from '@contract'
import { expect, it } from 'vitest'
import { billSums, marksOf, type BillPlace } from './lines'
import { readLines } from './readLines'
import { lineOf } from '@/testing/line'

it('adds a bill up at its full price, with fees and without what was refunded', () => {
  const lines = [
    lineOf(3.2, { totalMoney: 1, serviceMoney: 0.1, payStatus: 3 }),
    lineOf(6.8, { payStatus: 1 }),
    lineOf(50, { payStatus: 2 }),
  ]
  expect(billSums(lines)).toEqual({ total: '10.10', unpaid: '3.30', paid: '6.80' })
})

it('takes amounts as text, and absent ones as 0', () => {
  const sent = { ...lineOf(9), freeMoney: '0', totalMoney: '9.50', tuanNumber: null } as unknown as BillLine
  expect(readLines([sent])).toMatchObject([{ freeMoney: 0, totalMoney: 9.5, tuanNumber: 0 }])
  expect(readLines(null)).toEqual([])
})

const till = { hasPlan: true, hasCard: true }
const bare = { isDiscount: false, isCard: 0, isIntegral: false }
const settled = { ...bare, payStatus: 1, discountRate: 0.88, couponMoney: 5 }

it.each<[Partial<BillLine>, BillPlace, string]>([
  [{ clockType: '1', tuanNumber: 1, tuanRealMoney: 99, groupTypeName: '新抖音店' }, 'tag', '点 抖音99'],
  [{ tuanNumber: 1, tuanRealMoney: 9.9, groupTypeName: '平台团购', ruleGiveNumber: 1 }, 'room', '平台9.9 减'],
  [{ quanNumber: 2, freeMoney: 10, discountRate: 0.88 }, 'room', '券*2 免单10'],
  [settled, 'tag', ''],
  [{ ...settled, discounted: '0.00' }, 'room', ''],
  [{ ...settled, discounted: '8.50' }, 'room', '8.50折'],
  [settled, till, '惠5 8.80折'],
  [bare, till, '不打折 不积分 不可卡付'],
  [{ ...bare, quanNumber: 1 }, { hasPlan: true, hasCard: false }, '券'],
])('marks %o at %o', (line, place, marks) => {
  expect(
    marksOf(lineOf(100, line), place)
      .map(({ text }) => text)
      .join(' '),
  ).toBe(marks)
})
