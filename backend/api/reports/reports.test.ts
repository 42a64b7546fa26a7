import { cardOperations, cardScopes, moneyFlows, reportCodes, same, type DailyFigures } from '@contract'
import { expect, it } from 'vitest'
import { roundToCent, total } from '../../core/amounts'
import { DAY } from '../../core/time'
import { billOf } from '../../testing/bill'
import { floorOf } from '../../testing/floor'
import { Accounts } from '../../ledger/accounts'
import { booksOf } from '../../ledger/books'
import { bookCardOperation, bookCardSale, rulesOf } from '../../ledger/cardBills'
import type { CardOperation } from '../../ledger/memberRecords'
import { recordOf, typeOf } from '../../ledger/members'
import { methodOf } from '../../ledger/records'
import { people } from '../../seed/people'
import { regularsCardId, regularsId } from '../../seed/regulars'
import { reportsAgreeOn, reportsOf } from '../../testing/reportAgreement'

function storeOf(storeId = 11) {
  const floor = floorOf(storeId)
  return { ...floor, owner: floor.as(people.owner.phone), books: booksOf(floor.world, floor.store) }
}

it.each([11, 12, 13])(
  'two reports of store %i never tell different amounts',
  { timeout: 120_000 },
  async (storeId) => {
    const store = storeOf(storeId)
    for (const [from, to] of [['2026-03-04'], ['2026-02-01', '2026-02-28'], ['2025-12-05', '2026-03-05']])
      expect((await reportsAgreeOn(store, from!, to)).cashMoney).toBeGreaterThan(0)
  },
)

it('counts what was just paid and sold, and nothing twice', async () => {
  const store = storeOf()
  const { rule, world, books, time } = store
  const today = reportsOf(store, '2026-03-05')
  const figures = async () => {
    const detail = await today.detail()
    const pending = Number(await today.pending())
    return { ...detail, pending, sold: total((await today.days()).slice(-1), (day) => day.cashMoney) }
  }
  const before = await figures()
  const due = store.lines('901').filter(({ bill }) => !bill)
  const open = total(due, ({ price, number, fee = 0 }) => price * number + fee)
  store.pay('901')

  const card = recordOf(world, store.store, 'cards', regularsCardId(11, '8801'))!
  const instalments = rulesOf(world, typeOf(world, card)).find(
    ({ months, price }) => months && price === 1000,
  )!
  const payments = [{ methodId: methodOf('现金'), money: 1000 }]
  const receipt = {
    id: world.newId(),
    kind: 'recharge' as const,
    paidAt: time.now(),
    cashierId: 0,
    reductions: [],
  }
  rule(() =>
    bookCardSale(books, world.newId, {
      card,
      rule: instalments,
      vouchers: [],
      sellers: [],
      receipt: { ...receipt, payments },
    }),
  )

  const after = await figures()
  const grown = (field: keyof typeof before) => roundToCent(Number(after[field]) - Number(before[field]))
  expect(open).toBeGreaterThan(0)
  expect([grown('turnoverBusinessMoney'), grown('originalMoney')]).toEqual([open, open])
  expect([grown('cashMoney'), grown('sold')]).toEqual([roundToCent(open + 1000), roundToCent(open + 1000)])
  expect([grown('rechargeMoney'), grown('rechargeNumber'), grown('rechargeGive')]).toEqual([1000, 1, 150])
  // 50 of the 150 in gifts came at once; the rest is still to come.
  expect(grown('pending')).toBe(100)
})

it('counts a service that was booked three times as three clocks, and nobody in an hour to come', async () => {
  const store = storeOf()
  const { world, does, as, staff, time } = store
  time.set('2026-03-06T06:30+08:00')
  const today = reportsOf(store, '2026-03-06')
  const figures = async () => ({
    statement: (await does('POST /api/reportForm/getBusinessStatement', today.dates)).consumptionItemNumber,
    board: Number((await store.queue()).find(({ code }) => code === '08')!.lun),
    ranked: (await does('POST /api/homeAppletCommission/getPageStaffStatistics', today.dates)).list,
    own: (await as(staff('08').phone)('POST /api/staffCommission/getCommissionDetailSum', today.dates)).lun,
  })
  const before = await figures()
  expect(before.ranked).toEqual([])
  billOf(world, 11, time.now(), [['经典足疗', 3]])
  store.pay('804')
  const after = await figures()
  expect(after.ranked).toMatchObject([{ cardNo: '08', count: 3 }])
  for (const place of ['statement', 'board', 'own'] as const)
    expect(Number(after[place]) - Number(before[place]), place).toBe(3)

  // These guests were served yesterday evening.
  store.pay('901')
  const { totalClock } = await reportsAgreeOn(store, '2026-03-06')
  expect(totalClock).toBeGreaterThan(3)
  expect((await today.hours()).map(({ interval }) => interval)).toEqual(['06:00'])
})

it('cuts the day where the store does, whatever a phone says, and counts no day that isn’t there', async () => {
  const { owner, as, time, world, store, books } = storeOf(12)
  const from = Date.parse('2026-03-04T08:00:00+08:00')
  const report = reportsOf({ owner, store }, '2026-03-04')
  const detail = await report.detail()
  const own = books.all('bills').filter(({ paidAt }) => paidAt >= from && paidAt < from + DAY)
  const cash = own.flatMap(({ payments }) => payments).filter(({ methodId }) => ![5, 8].includes(methodId))
  expect(detail.cashMoney).toBe(total(cash, ({ money }) => money))
  expect(detail.statisticalTime).toBe('2026-03-04 08:00至2026-03-05 07:59')
  const askedFor = { ...report.dates, setTime: '00:00', checkOutType: 1, offset: 1, size: 100 }
  const { total: count } = await owner('POST /api/reportForm/getCardCheckoutList', askedFor)
  expect(count).toBe(detail.cardNumber)

  const days = await reportsOf({ owner, store }, '2016-01-01', '2036-12-31').days()
  const first = books.all('bills').reduce((earliest, { paidAt }) => Math.min(earliest, paidAt), Infinity)
  expect(days[0]!.createTime).toBe(time.text(first - 8 * 60 * 60_000).slice(0, 10))
  expect([days.at(-1)!.createTime, days.length]).toEqual([
    '2026-03-05',
    new Set(days.map((day) => day.createTime)).size,
  ])
  const newStore = { owner: as(people.both.phone), store: world.storeOf(21) }
  expect(await reportsOf(newStore, '2026-03-01', '2026-03-31').days()).toEqual([])
})

it('gives nobody figures of a store that isn’t named or isn’t theirs to see', async () => {
  const { as, does, world } = storeOf()
  const dates = {
    startTime: '2026-03-05',
    endTime: '2026-03-05',
    timeStart: '2026-03-05',
    timeEnd: '2026-03-05',
  }
  const owner = as(people.owner.phone)
  const DETAIL = 'POST /api/homeAppleBusinessStatistics/getDetail'
  const SALES = 'POST /api/homeAppleBusinessStatistics/salesStatisticsCombine'
  const FLOW = 'POST /api/homeAppleBusinessStatistics/getIntervalFlow'
  await expect(owner(DETAIL, dates)).rejects.toThrow('请选择门店')
  await expect(owner(FLOW, dates)).rejects.toThrow('请选择门店')
  await expect(does(DETAIL, { ...dates, storeId: 11 })).rejects.toThrow('没有权限')
  expect((await does(FLOW, dates)).length).toBeGreaterThan(0)
  await expect(as(people.technician.phone)(FLOW, dates)).rejects.toThrow('没有权限')

  world.owners[0]!.memberships[0]!.codes = [reportCodes.businessStatistics, reportCodes.clocksOfItems]
  await expect(owner(DETAIL, { ...dates, storeId: 11 })).resolves.toBeTruthy()
  await expect(owner(SALES, { ...dates, storeId: 11 })).rejects.toThrow('没有')
  await expect(owner(FLOW, { ...dates, storeId: 11 })).resolves.toBeTruthy()
})

it('moves money, points, vouchers and holders by what staff do to cards', async () => {
  const store = storeOf()
  const { world, time, books, does, staff } = store
  const today = reportsOf(store, '2026-03-05')
  const cardOf = (no: string) => recordOf(world, store.store, 'cards', regularsCardId(11, no))!
  const [gold, silver] = [cardOf('8801'), cardOf('8803')]
  const accounts = () => new Accounts(world, store.store, time.now())
  const voucher = accounts()
    .vouchersOf(gold)
    .find((one) => accounts().leftOf(one) === 3)!
  const held = () => ({
    gold: accounts().purseOf(gold),
    silver: accounts().purseOf(silver),
    points: total(accounts().pointsOf(gold), ({ points }) => points),
    uses: accounts().leftOf(voucher),
  })
  const before = {
    held: held(),
    totals: await does('POST /api/staffApplet/member/flowStatistics', {
      userId: regularsId(11, 1),
      cardId: silver.id,
    }),
  }
  const operate = (kind: number, more: Partial<CardOperation>) =>
    bookCardOperation(books, {
      id: world.newId(),
      kind,
      at: time.now(),
      by: staff('901').id,
      cardId: gold.id,
      ...more,
    })

  operate(cardOperations.transferred, { toCardId: silver.id, principal: 80, gift: 20 })
  operate(cardOperations.writtenOff, { principal: 10 })
  operate(cardOperations.points, { points: -30 })
  operate(cardOperations.vouchers, { voucherId: voucher.id, number: 1 })
  operate(cardOperations.replaced, {})
  const { held: was, totals } = before
  expect(held()).toEqual({
    gold: {
      principal: roundToCent(was.gold.principal - 90),
      gift: roundToCent(was.gold.gift - 20),
      balance: roundToCent(was.gold.balance - 110),
    },
    silver: {
      principal: was.silver.principal + 80,
      gift: was.silver.gift + 20,
      balance: was.silver.balance + 100,
    },
    points: was.points - 30,
    uses: was.uses - 1,
  })
  // A transfer doesn't count as a recharge.
  expect(
    await does('POST /api/staffApplet/member/flowStatistics', {
      userId: regularsId(11, 1),
      cardId: silver.id,
    }),
  ).toEqual({ ...totals, balance: totals.balance + 100 })
  operate(cardOperations.handedOver, { toMemberId: regularsId(11, 1) })
  const { cardList } = await does('POST /api/staffApplet/member/get', { id: regularsId(11, 1) })
  expect(cardList.map(({ id }) => id)).toContain(gold.id)

  const changes = await today.changes(cardScopes.own)
  expect(changes.filter(({ type }) => type === moneyFlows.writtenOff)).toEqual([
    { type: moneyFlows.writtenOff, realMoney: -10, giveMoney: 0 },
  ])
  const operations = await today.operations(cardScopes.own)
  expect(operations.map(({ type, number, changeMoney }) => [type, number, changeMoney])).toEqual([
    [1, 1, 0],
    [2, 1, 0],
    [3, 1, 100],
    [4, 1, 10],
    [5, 1, 0],
    [6, 1, 0],
  ])
})

it('settles between stores what their cards did in each other, to the cent', async () => {
  const { world, owner } = storeOf()
  world.companies[0]!.settlement.consumptionRatio = 33
  const sums = await Promise.all(
    [11, 12, 13].map((id) =>
      reportsOf({ owner, store: world.storeOf(id) }, '2026-01-01', '2026-03-05').settlement(),
    ),
  )
  for (const field of [
    'settlementAmountRealBalance',
    'settlementAmountGiveBalance',
    'settlementBalance',
  ] as const)
    expect(total(sums, (sum) => Number(sum[field]))).toBe(0)
  for (const sum of sums)
    for (const amount of [
      sum.rechargeMoney,
      sum.consumptionCrossMoney,
      sum.transferMoney,
      sum.settlementBalance,
    ])
      expect(amount).not.toBe(0)
  expect(total(sums, (sum) => Number(sum.deductMoney))).toBeGreaterThan(0)
})

it('tells what the owner’s home and the daily messages tell', async () => {
  const { world, owner } = storeOf()
  const incomeOf = async (storeId: number, from: string, to = from) => {
    const found = await reportsOf({ owner, store: world.storeOf(storeId) }, from, to).detail()
    const { cashMoney, turnoverBusinessMoney, nonBusinessMoney } = found
    return { cashMoney, turnoverBusinessMoney, nonBusinessMoney }
  }
  const { storeTotal } = await owner('POST /api/reportForm/homeTotalIncome')
  for (const home of storeTotal)
    expect(home).toMatchObject(await incomeOf(Number(home.id), '2026-03-01', '2026-03-31'))

  const { list } = await owner('POST /api/staffAppletUser/getStaffMsgPage', { offset: 1, size: 100 })
  const reported = list.filter(({ dataCode }) => same(dataCode, 804))
  expect(reported.length).toBeGreaterThan(9)
  for (const { ext, storeId } of reported.slice(0, 9)) {
    const { cash, business, noBusiness, businessDate } = JSON.parse(ext!) as DailyFigures
    const told = { cashMoney: cash, turnoverBusinessMoney: business, nonBusinessMoney: noBusiness }
    expect(told).toEqual(await incomeOf(Number(storeId), businessDate.slice(0, 10)))
  }
})
