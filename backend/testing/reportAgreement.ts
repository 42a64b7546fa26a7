/*
 * Asks a store's report endpoints for one period and expects figures that appear in several
 * replies to match. The period's detail reply is the hub: it is fetched once, its own parts are
 * checked against its totals, and it is then handed on to be compared with sales, clocks and
 * cards. Commissions are compared with the staff members' own statements instead. Amounts go
 * through the shared summing helpers before they are compared, because the matchers want exact
 * numbers.
 */
import { cardChanges, cardKinds, cardScopes, timeBases, type MethodSum, type SalesCategory } from '@contract'
import { expect } from 'vitest'
import { roundToCent, total } from '../core/amounts'
import type { floorOf } from './floor'
import { booksOf } from '../ledger/books'
import { ofStore } from '../world'
import { hasTags } from '../world/derive'

/* Two pages that show the same figure for the same store and period must agree to the cent. */

/** A store, with somebody at its front desk and an owner. */
type Floor = Pick<ReturnType<typeof floorOf>, 'world' | 'store' | 'does'> & {
  /**
   * The same kind of caller as `does`, but bound to an owner's account; the report endpoints are
   * asked through it.
   */
  owner: ReturnType<typeof floorOf>['does']
}

const sum = (...amounts: unknown[]) => total(amounts, Number)
/**
 * A missing or null field counts as 0, and numeric text is converted. Other text would give NaN
 * and fail the comparison.
 */
const sumOf = <Row>(rows: Row[], field: keyof Row) => total(rows, (row) => Number(row[field] ?? 0))
/**
 * The default covers an absent list, but not null.
 */
const sumsOf = (list: MethodSum[] = []) => sumOf(list, 'paymentMoney')

/** Calls the report endpoints as an owner who looks at a store from one business date to another. */
export function reportsOf({ store, owner: ask }: Pick<Floor, 'store' | 'owner'>, from: string, to = from) {
  const storeId = store.id
  // The period stands under both pairs of names, so that one object serves endpoints that read
  // either.
  const dates = { storeId, timeStart: from, timeEnd: to, startTime: from, endTime: to }
  const path = '/api/homeAppleBusinessStatistics'
  // Sums over these rows can match the totals only while the rows fit on one page of 100.
  const clocks = { ...dates, setTime: store.setTime, selectType: 0, offset: 1, size: 100 } as const
  const scoped = (queryType: number) => ({ ...dates, queryType })
  return {
    dates,
    ask,
    detail: () => ask(`POST ${path}/getDetail`, dates),
    days: async () => (await ask(`POST ${path}/getPage`, dates)).list,
    commissions: () => ask('POST /api/commissionDaily/getPageSumNew', dates),
    // The default page is short; comparisons that need the whole list pass a size of 10,000.
    bills: (checkOutType: number, offset = 1, size = 10) =>
      ask('POST /api/reportForm/getCardCheckoutList', { ...dates, checkOutType, offset, size }),
    billSum: () => ask(`POST ${path}/getCardCheckoutSum`, dates),
    sales: () => ask(`POST ${path}/salesStatisticsCombine`, dates),
    items: async () => (await ask(`POST ${path}/getItemPage`, clocks)).list,
    itemSum: () => ask(`POST ${path}/getItemPageSum`, clocks),
    // Without `wordState` the list includes people who have left; with 0 it leaves them out.
    staff: async (wordState?: 0) =>
      (await ask('POST /api/homeAppletStaffStatistics/getPage', { ...clocks, wordState })).list,
    staffSum: (wordState?: 0) =>
      ask('POST /api/homeAppletStaffStatistics/getStaffCountInfo', { ...clocks, wordState }),
    hours: () => ask(`POST ${path}/getIntervalFlow`, dates),
    changes: (scope: number) => ask('POST /api/homeAppleMemberCard/getUserSumByType', scoped(scope)),
    coupons: (scope: number) => ask('POST /api/homeAppleMemberCard/getQuanSumByType', scoped(scope)),
    points: (scope: number) => ask('POST /api/homeAppleMemberCard/getIntegralSumByType', scoped(scope)),
    operations: (scope: number) => ask('POST /api/homeAppleMemberCard/getByType', scoped(scope)),
    pending: async () => (await ask('POST /api/homeAppleMemberCard/getTimerMoney', dates)).timerMoney,
    // The first row of the reply. A null reply throws here, while an empty one gives undefined.
    settlement: async () => (await ask('POST /api/homeAppleMemberCard/getCrossStorePage', dates))![0]!,
  }
}
type Reports = ReturnType<typeof reportsOf>
type Detail = Awaited<ReturnType<Reports['detail']>>

async function incomesAgree({ does }: Floor, { detail, days, dates, billSum, bills }: Reports) {
  const found = await detail()
  const { cashMoney, turnoverBusinessMoney, nonBusinessMoney, reservationIncomeMoney: reserved } = found
  expect(sum(found.cashCardMoney, found.cashRechargeMoney, found.cashConsumptionMoney, reserved)).toBe(
    cashMoney,
  )
  expect(sumsOf(found.cashList)).toBe(cashMoney)
  expect(sumsOf(found.businessList)).toBe(turnoverBusinessMoney)
  expect(sumsOf(found.ignoreBusinessList)).toBe(found.noTurnoverBusinessMoney)
  expect(sumsOf(found.nonBusinessList)).toBe(nonBusinessMoney)
  // Reservation income is part of both this sum and the cash sum above, so the two totals overlap
  // and can't be added up.
  expect(sum(found.cardMoney, found.rechargeMoney, reserved)).toBe(nonBusinessMoney)
  // The refund is added, so it must come with a minus sign to lower the income: 200 and -50 give
  // 150.
  expect(sum(found.reservationMoney, found.reservationRefundMoney)).toBe(reserved)

  const incomes = { cashMoney, turnoverBusinessMoney, nonBusinessMoney }
  const rows = await days()
  // The rows of the single days must add up to the figures of the whole period.
  expect({
    cashMoney: sumOf(rows, 'cashMoney'),
    turnoverBusinessMoney: sumOf(rows, 'turnoverBusinessMoney'),
    nonBusinessMoney: sumOf(rows, 'nonBusinessMoney'),
  }).toEqual(incomes)
  // The front desk's page must show the same three incomes; other fields of its reply are ignored.
  expect(await does('POST /api/businessStatistics/getDetailCombine', dates)).toMatchObject(incomes)

  const head = await billSum()
  const { cardMoney, cardNumber, cardGive, cardGiveQuanMoney } = found
  const { rechargeMoney, rechargeNumber, rechargeGive, rechargeGiveQuanMoney } = found
  expect(head).toMatchObject({ cardMoney, cardNumber, cardGive, cardGiveQuanMoney })
  expect(head).toMatchObject({ rechargeMoney, rechargeNumber, rechargeGive, rechargeGiveQuanMoney })
  // Checkout type 1 lists cards sold and type 2 recharges. The rows must add up to the money and
  // gifts of the detail, and the list's own total must equal the number of sales.
  for (const [type, money, gift, number] of [
    [1, cardMoney, cardGive, cardNumber],
    [2, rechargeMoney, rechargeGive, rechargeNumber],
  ]) {
    const { list, total: count } = await bills(type!, 1, 10_000)
    expect([sumOf(list, 'realMoney'), sumOf(list, 'totalGiveMoney'), count]).toEqual([money, gift, number])
  }
  return found
}

async function salesAgree(found: Detail, { sales, items }: Reports) {
  const { itemList, goodsList } = await sales()
  const linesOf = (categories?: SalesCategory[] | null) =>
    (categories ?? []).flatMap(({ children }) => children ?? [])
  const [services, goods] = [linesOf(itemList), linesOf(goodsList)]
  const all = [...services, ...goods]
  // Whatever was taken off the original price, plus what was still paid, gives the original price
  // back. With 20 discount, 30 coupons, 50 outside turnover and 200 turnover, the original is 300
  // and the sales after deductions are 250.
  const parts = [
    found.freeMoney,
    found.discountMoney,
    found.zeroMoney,
    found.quanItemMoney,
    found.quanGoodsMoney,
    found.detailCouponMoney,
    found.noTurnoverBusinessMoney,
    found.turnoverBusinessMoney,
  ]
  expect([sum(...parts), sumOf(all, 'foldingSale')]).toEqual([found.originalMoney, found.originalMoney])
  expect(sumOf(all, 'afterFoldingSale')).toBe(sum(found.turnoverBusinessMoney, found.noTurnoverBusinessMoney))
  // Goods are left out, as the item page lists services only.
  expect(sumOf(services, 'afterFoldingSale')).toBe(sumOf(await items(), 'saleDiscountMoney'))
  // Shares add up to 100, or to 0 for a table without sales.
  for (const table of [services, goods]) expect([0, 100]).toContain(sumOf(table, 'saleRate'))
}

async function clocksAgree({ world, store, does }: Floor, found: Detail, reports: Reports) {
  const rows = await reports.items()
  const kinds = ['lunClock', 'dianClock', 'jiaClock', 'yueClock'] as const
  const clocksIn = (some: typeof rows) => total(kinds, (kind) => sumOf(some, kind))
  // Names of the main items: a small one yields an empty array, which `flatMap` drops. Rows are
  // matched by name, so a small item that shared a main item's name would be counted too.
  const mains = new Set(ofStore(world.items, store).flatMap(({ small, name }) => (small ? [] : name)))
  // `totalClock` leaves out small items, while `sumTotalClock` below includes them.
  expect(clocksIn(rows.filter(({ name }) => mains.has(name)))).toBe(found.totalClock)
  expect([clocksIn(rows), clocksIn([(await reports.itemSum()) as (typeof rows)[number]])]).toEqual([
    found.sumTotalClock,
    found.sumTotalClock,
  ])

  const everybody = await reports.staff()
  expect([sumOf(everybody, 'count'), sumOf(everybody, 'countSmall')]).toEqual([
    found.totalClock,
    found.smallTotalClock,
  ])
  // Job numbers of former staff, needed to work out who should remain in the list of present
  // staff.
  const left = new Set(
    booksOf(world, store)
      .all('formerStaff')
      .map(({ cardNo }) => cardNo),
  )
  const present = await reports.staff(0)
  // The order must match as well as the rows.
  expect(present).toEqual(everybody.filter(({ cardNo }) => !left.has(cardNo)))
  // Small clocks are taken out first; whatever else the reply holds is summed as main clocks, so a
  // new numeric field there would join the sum.
  const { minorCount, ...mainKinds } = await reports.staffSum(0)
  expect([sum(...Object.values(mainKinds)), minorCount]).toEqual([
    sumOf(present, 'count'),
    sumOf(present, 'countSmall'),
  ])

  const hours = await reports.hours()
  // The same number of guests must result from three splits: by hour, by kind of guest and by
  // item.
  const guests = sumOf(hours, 'firstClockCounts')
  expect(sum(sumOf(hours, 'sanCounts'), sumOf(hours, 'tuanCounts'), sumOf(hours, 'huiCounts'))).toBe(guests)
  expect(total(rows, ({ typeList }) => sumOf(typeList, 'number'))).toBe(guests)
  const platforms = hours.flatMap(({ groupTypeList }) => groupTypeList ?? [])
  expect(sumOf(platforms, 'number')).toBe(sumOf(hours, 'tuanCounts'))
  if (hasTags(store)) {
    const statement = await does('POST /api/reportForm/getBusinessStatement', reports.dates)
    expect(sumOf(hours, 'handCounts')).toBe(statement.sendCardCount)
  }
}

async function commissionsAgree({ world, store }: Floor, { commissions, ask, dates }: Reports) {
  const { totalCommission, ...parts } = await commissions()
  // The rest pattern takes in each other field of the reply, so a new kind of commission is
  // included by itself.
  expect(sum(...Object.values(parts))).toBe(totalCommission)
  const fields = [
    'consumeRoyalty',
    'overtimeRoyalty',
    'receptionRoyalty',
    'saleRoyalty',
    'cardRoyalty',
  ] as const
  // People who have left still earned commission in the period; without them the statements would
  // fall short of the total.
  const everybody = [...ofStore(world.staff, store), ...booksOf(world, store).all('formerStaff')]
  const statements = await Promise.all(
    everybody.map(({ id: staffId }) =>
      ask('POST /api/staffCommission/getCommissionDetailSum', {
        ...dates,
        staffId,
        timeType: timeBases.checkout,
      }),
    ),
  )
  expect(total(statements, (one) => sum(...fields.map((field) => one[field])))).toBe(totalCommission)
}

async function cardsAgree({ world }: Floor, found: Detail, reports: Reports) {
  const { own, ownHere, ownElsewhere, othersHere, allHere } = cardScopes
  const { changes, coupons, points, operations, bills } = reports
  /** All amounts of a reply by their names. The name of an entry begins with its kind. */
  async function amounts(of: (scope: number) => Promise<object>, ...scopes: number[]) {
    // Adds up the scopes under keys of kind and field: entries of kind 1 with `realMoney` 50 and
    // 30 become "1 realMoney" with 80. A key with 0 differs from a missing key, so both sides must
    // report the same kinds.
    const sums = new Map<string, number>()
    for (const scope of scopes) {
      const reply = await of(scope)
      for (const entry of Array.isArray(reply) ? (reply as object[]) : [reply]) {
        // `sourceType` names the kind if present, else `type`. Both are taken out of the fields,
        // so neither is summed as an amount.
        const { type = '', sourceType = type, ...fields } = entry as Record<string, unknown>
        for (const [field, amount] of Object.entries(fields)) {
          const name = `${String(sourceType)} ${field}`
          // Rounding at each step keeps binary fractions from piling up: 0.1 and 0.2 give 0.3.
          sums.set(name, roundToCent((sums.get(name) ?? 0) + Number(amount)))
        }
      }
    }
    return new Map([...sums].sort(([a], [b]) => a.localeCompare(b)))
  }
  for (const of of [changes, coupons, points, operations]) {
    // Scopes must split without gap or overlap: a store's own cards by where they were used, and
    // below, the changes made here by whose cards they were.
    expect(await amounts(of, own)).toEqual(await amounts(of, ownHere, ownElsewhere))
    expect(await amounts(of, allHere)).toEqual(await amounts(of, ownHere, othersHere))
  }

  const here = await changes(allHere)
  const of = (...kinds: number[]) => here.filter(({ type }) => kinds.includes(Number(type)))
  const spent = of(cardChanges.consumed, cardChanges.reopened)
  const byCard = found.businessList?.find(({ paymentName }) => paymentName === '会员卡')?.paymentMoney ?? 0
  // Spending lowers a card, so its changes are negative: -80 real and -20 gift money match 100
  // paid by card. Without card payments the negation gives -0, which `toBe` tells apart from 0;
  // `sum` puts it through the same addition as the other side.
  expect(sum(sumOf(spent, 'realMoney'), sumOf(spent, 'giveMoney'))).toBe(sum(-byCard))
  const sold = (await Promise.all([1, 2].map((type) => bills(type, 1, 10_000)))).flatMap(({ list }) => list)
  const countCards = new Set(
    world.cardTypes.flatMap(({ kind, name }) => (kind === cardKinds.count ? name : [])),
  )
  // Sales of count cards are left out before the bills are compared with the money opened and
  // recharged.
  const filled = sold.filter(({ cardTypeName }) => !countCards.has(cardTypeName))
  expect(sumOf(of(cardChanges.opened, cardChanges.recharged), 'realMoney')).toBe(sumOf(filled, 'realMoney'))
}

/** Runs all these comparisons for one store, from one business date to another. */
export async function reportsAgreeOn(floor: Floor, from: string, to = from) {
  // The income check comes first because it fetches the detail that later checks need. A mismatch
  // throws, so the checks after it don't run.
  const reports = reportsOf(floor, from, to)
  const found = await incomesAgree(floor, reports)
  await salesAgree(found, reports)
  await clocksAgree(floor, found, reports)
  await commissionsAgree(floor, reports)
  await cardsAgree(floor, found, reports)
  return found
}
