import {
  cardSellerRankings,
  reportCodes,
  staffRankings,
  timeBases,
  type Endpoint,
  type StaffFigure,
  type StaffRankingRow,
} from '@contract'
import { describe, expect, it } from 'vitest'
import { roundToCent, total } from '../../core/amounts'
import { floorOf } from '../../testing/floor'
import { booksOf } from '../../ledger/books'
import { people } from '../../seed/people'

const paths = {
  commission: 'commissionSummaryPage',
  clocks: 'staffClockCommissionPage',
  reception: 'staffReceptionPage',
  sales: 'staffSalePage',
  cards: 'pushCardPage',
} as const
const firstColumn = {
  commission: staffRankings.totalCommission,
  clocks: staffRankings.clockCommission,
  reception: staffRankings.receptCommission,
  sales: staffRankings.saleCommission,
  cards: cardSellerRankings.royaltyMoney,
}
type Ranking = keyof typeof paths

const YESTERDAY = ['2026-03-04', '2026-03-04'] as const
const FEBRUARY = ['2026-02-01', '2026-02-28'] as const

/** The rankings of a store as an owner asks for them. */
function rankingsOf(
  floor: ReturnType<typeof floorOf>,
  [first, last]: readonly [string, string],
  timeType: number,
) {
  const ask = floor.as(people.owner.phone)
  const dates = { startTime: first, endTime: last, timeStart: first, timeEnd: last, timeType }
  const { id: storeId } = floor.store
  return {
    ask,
    dates,
    rank: async (by: Ranking, asked: object = {}): Promise<StaffRankingRow[]> => {
      const query = { ...dates, storeId, wordState: null, sortColumn: firstColumn[by], offset: 1, size: 100 }
      const reply = await ask(`POST /api/homeAppletCommission/${paths[by]}`, { ...query, ...asked })
      return reply.list!
    },
    statement: async (staffId: StaffRankingRow['staffId']) => ({
      sum: await ask('POST /api/staffCommission/getCommissionDetailSum', { ...dates, storeId, staffId }),
      places: await ask('POST /api/staffCommission/getDetailRealAll', { ...dates, storeId, staffId }),
    }),
  }
}

const sumOf = (list: StaffRankingRow[], field: StaffFigure) => total(list, (row) => Number(row[field]))

describe('every ranking agrees with the statements behind it', () => {
  it.each([
    [11, YESTERDAY, timeBases.checkout],
    [11, FEBRUARY, timeBases.checkout],
    [12, YESTERDAY, timeBases.entry],
    [12, YESTERDAY, timeBases.checkout],
    [12, FEBRUARY, timeBases.checkout],
  ] as const)('in store %i for %j by basis %i', async (storeId, period, basis) => {
    const floor = floorOf(storeId)
    const { ask, dates, rank, statement } = rankingsOf(floor, period, basis)
    const [all, clocks, reception, sales, cards] = await Promise.all(
      (['commission', 'clocks', 'reception', 'sales', 'cards'] as const).map((by) => rank(by)),
    )
    const byClocks = await rank('commission', { sortColumn: staffRankings.totalClock })
    expect(all!.length).toBeGreaterThan(20)
    const rowIn = (list: StaffRankingRow[] | undefined, { staffId }: StaffRankingRow) =>
      list!.find((one) => one.staffId === staffId)
    /** People with equal figures share a place, and nobody is behind somebody who has left. */
    const placeIn = (list: StaffRankingRow[], row: StaffRankingRow, field: StaffFigure) =>
      list
        .filter(({ staffId, wordState }) => !wordState || staffId === row.staffId)
        .findIndex((one) => one[field] === row[field]) + 1

    /**
     * What a whole month adds to a person's total: ladders and salary. In the first store, only the manager gets it.
     */
    async function monthPay({ staffId, salary }: StaffRankingRow) {
      if (period !== FEBRUARY || (storeId === 11 && staffId !== floor.staff('901').id)) return 0
      const asked = { ...dates, storeId, staffId }
      const path = 'POST /api/staffAppletCommission'
      const ladder = await ask(`${path}/calculateTieredCommissionHeader`, asked)
      return total(
        [ladder?.clockStepCommission, await ask(`${path}/getStepDetailSum`, asked), salary],
        Number,
      )
    }

    for (const row of all!) {
      const { sum, places } = await statement(row.staffId)
      const of = (...fields: (keyof typeof sum)[]) => total(fields, (field) => Number(sum[field]))
      expect(row).toMatchObject({
        totalCommission: roundToCent(
          (await monthPay(row)) +
            total(Object.entries(sum), ([name, value]) =>
              name.endsWith('Royalty') ? Number(value) * (name === 'punishRoyalty' ? -1 : 1) : 0,
            ),
        ),
        zhuClock: of('lun', 'dian', 'jia', 'yue'),
        totalClock: of('lun', 'dian', 'jia', 'yue', 'min'),
        cardMoney: sum.cardMoney,
      })
      expect(places.commissionSort).toBe(placeIn(all!, row, 'totalCommission'))
      expect(places.clockSort).toBe(row.totalClock ? placeIn(byClocks, row, 'totalClock') : 0)
      expect(rowIn(clocks, row) ?? { clockCommission: 0, clockMoney: 0 }).toMatchObject({
        clockCommission: of('consumeRoyalty', 'overtimeRoyalty'),
        clockMoney: sum.clockMoney,
      })
      expect(rowIn(reception, row) ?? { receptCommission: 0, receptAchievement: 0 }).toMatchObject({
        receptCommission: sum.receptionRoyalty,
        receptAchievement: sum.beforeReceptionMoney,
      })
      expect(rowIn(sales, row) ?? { saleCommission: 0, saleMoney: 0 }).toMatchObject({
        saleCommission: sum.saleRoyalty,
        saleMoney: sum.saleMoney,
      })
      expect(rowIn(cards, row) ?? { royaltyMoney: 0, totalMoney: 0, number: 0 }).toMatchObject({
        royaltyMoney: sum.cardRoyalty,
        totalMoney: sum.cardMoney,
        number: sum.cardNumber,
      })
    }
    if (basis !== timeBases.checkout) return
    const paid = await ask('POST /api/commissionDaily/getPageSumNew', { ...dates, storeId, timeType: basis })
    expect({
      clocks: sumOf(clocks!, 'clockCommission'),
      reception: sumOf(reception!, 'receptCommission'),
      sales: sumOf(sales!, 'saleCommission'),
      cards: sumOf(cards!, 'royaltyMoney'),
    }).toEqual({
      clocks: total([paid.zhuRoyalty, paid.minRoyalty], Number),
      reception: paid.receptCommission,
      sales: paid.saleCommission,
      cards: paid.cardCommission,
    })
  })
})

it('sorts the whole store by the figure of each tab before it cuts the list', async () => {
  const { rank } = rankingsOf(floorOf(), FEBRUARY, timeBases.checkout)
  const chosen = (row: StaffRankingRow) => total([row.dianClock, row.yueClock, row.jiaClock], Number)
  const fieldOf = (name: string) => (row: StaffRankingRow) =>
    name === 'chosenClocks' ? chosen(row) : Number(row[name as StaffFigure])
  const tabs: Record<Ranking, number[]> = {
    commission: [1, 2, 4, 13],
    clocks: [6, 2, 3, 4, 16, 5],
    reception: [12, 10, 11],
    sales: [9, 7, 8],
    cards: [5, 1, 2, 3, 4],
  }
  for (const by of Object.keys(tabs) as Ranking[])
    for (const sortColumn of tabs[by]) {
      const codes = Object.entries(by === 'cards' ? cardSellerRankings : staffRankings)
      const figureOf = fieldOf(codes.find(([, code]) => code === sortColumn)![0])
      const list = await rank(by, { sortColumn })
      const figures = list.map(figureOf)
      expect(figures, `${by} by ${sortColumn}`).toEqual([...figures].sort((a, b) => b - a))
      expect(figures[0]).toBeGreaterThan(figures.at(-1)!)
      expect(await rank(by, { sortColumn, size: 3 })).toEqual(list.slice(0, 3))
    }
})

it('leaves out who has left when it is asked to, somebody on yesterday’s podium among them', async () => {
  for (const storeId of [11, 12]) {
    const floor = floorOf(storeId)
    const { rank, statement } = rankingsOf(floor, YESTERDAY, timeBases.checkout)
    const everybody = await rank('commission')
    const gone = everybody.findIndex(({ wordState }) => wordState === 1)
    expect([0, 1, 2]).toContain(gone)
    expect(await rank('commission', { wordState: 0 })).toEqual(everybody.toSpliced(gone, 1))
    const { places } = await statement(everybody[gone]!.staffId)
    expect(places.commissionSort).toBe(gone + 1)
  }
})

it('counts a guest of the night for the day of their entry, or for that of their bill', async () => {
  const floor = floorOf(12)
  const { lines } = booksOf(floor.world, floor.store)
  const nextMorning = Date.parse('2026-03-05T08:00:00+08:00')
  const late = lines.find(({ bill, createdAt, staffId }) =>
    Boolean(staffId && bill && createdAt < nextMorning && bill.paidAt >= nextMorning),
  )!
  const clocksOf = async (basis: number) => {
    const list = await rankingsOf(floor, YESTERDAY, basis).rank('clocks')
    return Number(list.find(({ staffId }) => staffId === late.staffId)?.totalClock ?? 0)
  }
  expect(await clocksOf(timeBases.entry)).toBeGreaterThan(await clocksOf(timeBases.checkout))
})

it('moves by just what a bill and a penalty bring', async () => {
  const floor = floorOf()
  const { rank } = rankingsOf(floor, ['2026-03-05', '2026-03-05'], timeBases.checkout)
  const { id: fined } = floor.staff('911')
  const unpaid = floor.lines('803').filter(({ bill }) => !bill)
  const earned = new Map<unknown, number>([[fined, -12.34]])
  for (const { price, number, overtime, staffId, saleId, receptionId } of unpaid)
    for (const [by, share, more = 0] of [
      [staffId, 0.35, overtime ? 10 : 0],
      [saleId, 0.03],
      [receptionId, 0.02],
    ] as const)
      if (by) earned.set(by, roundToCent((earned.get(by) ?? 0) + roundToCent(price * number * share) + more))
  expect(earned.size).toBeGreaterThan(2)

  const before = await rank('commission')
  floor.pay('803')
  booksOf(floor.world, floor.store).enter('tasks', {
    id: floor.world.newId(),
    kind: 'punishment',
    staffId: fined,
    doneAt: floor.time.now(),
    money: 12.34,
  })
  const paidIn = (list: StaffRankingRow[], id: unknown) =>
    Number(list.find(({ staffId }) => staffId === id)?.totalCommission ?? 0)
  for (const { staffId, totalCommission } of await rank('commission'))
    expect(totalCommission).toBe(roundToCent(paidIn(before, staffId) + (earned.get(staffId) ?? 0)))
})

it('shows a ranking only to who holds its own code, in the store where they hold it', async () => {
  const floor = floorOf()
  const [{ memberships }] = floor.world.owners as [(typeof floor.world.owners)[number]]
  Object.assign(memberships[0]!, { codes: [reportCodes.clockRanking], storeIds: [11] })
  const { rank, statement, ask } = rankingsOf(floor, YESTERDAY, timeBases.checkout)
  const [{ staffId }] = (await rank('clocks')) as [StaffRankingRow]
  expect(Number((await statement(staffId)).sum.consumeRoyalty)).toBeGreaterThan(0)
  const settings = 'GET /api/staffAppletCommission/getCommissionSet' satisfies Endpoint
  expect(await ask(settings, { staffId })).toMatchObject({ setType: 2 })
  for (const by of ['commission', 'reception', 'sales', 'cards'] as const)
    await expect(rank(by)).rejects.toThrow('没有权限')
  await expect(rank('clocks', { storeId: 12 })).rejects.toThrow('没有该门店的权限')
  await expect(ask(settings, { staffId: 12_005 })).rejects.toThrow('员工不存在')
  await expect(rank('clocks', { storeId: null })).rejects.toThrow()
})
