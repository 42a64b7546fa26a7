import { expect, it } from 'vitest'
import { itemClockSum, itemClockTable, itemTables, staffClockSum, staffTable } from './clocks'

it('keeps the parts of clocks, and counts what is absent as none', () => {
  const sum = staffClockSum({ turnsClock: 2, chooseClock: '3', addClock: null, minorCount: 1.5 })
  expect(sum.all).toBe(6.5)
  const row = { cardNo: '08', turnsClock: 5, chooseClock: 1, addClock: 0, appointmentClock: 0, count: 6 }
  expect(
    staffTable(
      [
        { ...row, countSmall: '1.5' },
        { ...row, countSmall: '0.0' },
      ],
      sum,
    ),
  ).toMatchObject({
    rows: [{ cells: ['08', 5, 1, 0, 0, '1.5', 7.5] }, { cells: ['08', 5, 1, 0, 0, 0, 6] }],
    total: [2, '3', 0, 0, 1.5, 6.5],
  })
})

it('tells the clocks, the guests and the receipts of services', () => {
  const service = (name: string, members: number, received: number | null) => ({
    name,
    lunClock: 2,
    dianClock: '1',
    jiaClock: 0,
    yueClock: 1,
    overtimeCount: 1,
    typeList: [{ number: members }, { number: 1 }, { number: 0 }],
    saleDiscountMoney: received,
    cost: 0.1,
    profit: '0.2',
    totalRoyalty: null,
    rate: 66.67,
  })
  const totals = itemClockSum({ lunClock: 4, dianClock: 2, yueClock: 2, overtimeCount: 2 })
  const services = [service('足疗', 3, 0.3), service('SPA', 9, null)]
  const { guests, costs } = itemTables(services)
  expect(itemClockTable(services, totals)).toMatchObject({
    rows: [{ cells: ['足疗', 2, '1', 0, 1, 4, 1] }, {}],
    total: [4, 2, 0, 2, 8, 2],
  })
  expect(guests).toMatchObject({
    rows: [{ cells: ['足疗', 3, 1, 0, 4] }, {}],
    total: ['12.00', '2.00', '0.00', '14.00'],
  })
  expect(costs).toMatchObject({
    rows: [
      { cells: ['足疗', 0.3, 0.1, '0.2'], note: '提成：0 利率：66.67%' },
      { cells: ['SPA', 0, 0.1, '0.2'] },
    ],
    total: ['0.30', '0.20', '0.40'],
    totalNote: '提成：0.00 利率：--',
  })
})
