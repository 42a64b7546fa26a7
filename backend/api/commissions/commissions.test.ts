import {
  commissionKinds,
  errCodes,
  rankBy,
  type CommissionDetailGroup,
  type CommissionQuery,
  type CommissionSum,
} from '@contract'
import { describe, expect, it } from 'vitest'
import { billOf } from '../../testing/bill'
import { roundToCent, total } from '../../core/amounts'
import { floorOf } from '../../testing/floor'
import { booksOf } from '../../ledger/books'
import { giveBack } from '../../rules/clocks'
import { people } from '../../seed/people'
import { climbed } from './sums'

const dates = (first: string, last = first) => ({
  startTime: first,
  endTime: last,
  timeStart: first,
  timeEnd: last,
})
const TODAY = dates('2026-03-05')
const MARCH = dates('2026-03-01', '2026-03-31')
const FEBRUARY = dates('2026-02-01', '2026-02-28')
const ESTIMATE = { ...TODAY, payStatus: [0, 1, 3] }
const { clock, sale, card, cleaning, call, reward } = commissionKinds

type Query = Partial<CommissionQuery>
type Floor = ReturnType<typeof floorOf>

const payFields = [
  'consumeRoyalty',
  'overtimeRoyalty',
  'receptionRoyalty',
  'saleRoyalty',
  'royaltyMoney',
  'reservationCommission',
  'commission',
  'rewardMoney',
]

function wages(floor: Floor, who: keyof typeof people) {
  const asks = floor.as(people[who].phone)
  const sum = (query: Query) => asks('POST /api/staffCommission/getCommissionDetailSum', query)
  const list = (query: Query) => asks('POST /api/staffCommission/getCommissionDetailList', query)
  /** The rows of all lists, each with what it adds to the wages. */
  const rows = async (query: Query) =>
    [await list(query)]
      .flat()
      .flatMap((group) => Object.entries(group).filter(([name]) => name.endsWith('List')))
      .flatMap(([name, records]) =>
        (records as Record<string, number | string>[]).map((record) => ({
          record,
          pay:
            total(payFields, (field) => Number(record[field] ?? 0)) * (name === 'staffPunishList' ? -1 : 1),
        })),
      )
  return { asks, sum, list, rows, earned: async (query: Query) => totalOf(await sum(query)) }
}

const totalOf = (sum: CommissionSum) =>
  total(Object.entries(sum), ([name, value]) =>
    name.endsWith('Royalty') ? Number(value) * (name === 'punishRoyalty' ? -1 : 1) : 0,
  )

describe('the figures', () => {
  it.each([
    [11, 'all', FEBRUARY],
    [11, 'technician', MARCH],
    [12, 'all', MARCH],
    [13, 'all', FEBRUARY],
  ] as const)('agree in store %i for %s: sum, rows, kinds and tables', async (storeId, who, period) => {
    const { asks, sum, rows, earned } = wages(floorOf(storeId), who)
    const whole = await earned(period)
    expect(whole).toBeGreaterThan(100)
    expect(total(await rows({ ...period, offset: 0, size: 10 }), ({ pay }) => pay)).toBe(whole)
    const kinds = await Promise.all([1, 2, 3, 4, 5, 6, 7, 8, 9].map((type) => rows({ ...period, type })))
    expect(total(kinds.flat(), ({ pay }) => pay)).toBe(whole)

    const figures = await sum(period)
    const { totalSum, ...tables } = await asks('POST /api/staffCommission/getDetailRealAll', period)
    const { totalClock, totalSale, totalReception, totalCard } = tables
    const onBills = [totalClock, totalSale, totalReception, totalCard].map((one) => one.totalCommission)
    const { callCommission, resRoomCommission, cleanCommission, rewardMoney, punishMoney } = totalSum!
    const others = [callCommission, resRoomCommission, cleanCommission, rewardMoney, -punishMoney!]
    expect(total([...onBills, ...others], Number)).toBe(whole)
    const entries = [tables.clockList!, tables.saleList!, tables.receptionList!]
      .flat()
      .flatMap((one) => one.detailList as { totalCommission: number }[])
    expect(total([...entries, ...tables.cardList!], (one) => one.totalCommission)).toBe(
      total(onBills, (pay) => pay),
    )
    expect([totalSale.achievement, totalSale.achievementDiscount]).toEqual([
      figures.beforeSaleMoney,
      figures.saleMoney,
    ])
    expect(roundToCent(totalCard.cardMoney + totalCard.rechargeMoney)).toBe(figures.cardMoney)

    const { lun, dian, jia, yue } = await asks('POST /api/staffAppletCommission/getDetailListPageSum', {
      ...period,
      type: '1',
    })
    expect(totalClock).toMatchObject({ lunClock: lun, dianClock: dian, jiaClock: jia, yueClock: yue })
  })

  it('agree with the real-time rankings, the cleanings and the punch page', async () => {
    const floor = floorOf()
    const [manager, technician] = [wages(floor, 'all'), wages(floor, 'technician')]
    const everybody = { ...FEBRUARY, size: 99 }
    const sales = await floor.does('POST /api/staffCommission/getPage', {
      ...everybody,
      orderType: rankBy.cards,
    })
    const { saleMoney, saleNumber, cardMoney, cardNumber, cleanRoyalty } = await manager.sum(FEBRUARY)
    expect(sales.list!.find(({ cardNo }) => cardNo === '901')).toMatchObject({
      saleMoney,
      saleNumber,
      cardMoney,
      cardNumber,
    })
    expect(await floor.does('POST /api/staffApplet/room/getRoomCleanSummaryInfo', FEBRUARY)).toMatchObject({
      countCommission: cleanRoyalty,
    })

    const clocks = (await floor.does('POST /api/homeAppletCommission/getPageStaffStatistics', everybody))
      .list!
    const { lun, dian, jia, yue, min } = await technician.sum(FEBRUARY)
    const count = total([lun, dian, jia, yue], Number)
    expect(clocks.find(({ cardNo }) => cardNo === '08')).toMatchObject({ count, countSmall: min })
    const { clockSort } = await technician.asks('POST /api/staffCommission/getDetailRealAll', FEBRUARY)
    expect(clockSort).toBe(
      clocks.findIndex((one) => total([one.count, one.countSmall], Number) === count + Number(min)) + 1,
    )
    expect((await manager.asks('POST /api/staffCommission/getDetailRealAll', FEBRUARY)).clockSort).toBe(0)

    billOf(floor.world, 11, floor.time.now(), ['采耳'])
    const today = await technician.sum(ESTIMATE)
    const { dailyPO } = (await technician.asks('POST /api/staffAttendanceRecord/getRecord'))!
    expect(today.min).toBeGreaterThan(0)
    expect(dailyPO).toMatchObject({ lunClock: today.lun, dianClock: today.dian, minClock: today.min })
    expect(Number(dailyPO!.clockCommission)).toBe(await technician.earned({ ...ESTIMATE, type: clock }))
  })

  it('climb a ladder rung by rung', async () => {
    const ladder = [
      { from: 5, rate: 2 },
      { from: 20, rate: 5 },
    ]
    expect([0, 5, 6, 20, 23].map((clocks) => climbed(ladder, clocks))).toEqual([0, 0, 2, 30, 45])
    const { asks } = wages(floorOf(), 'technician')
    const paid = await asks('POST /api/staffAppletCommission/calculateTieredCommissionHeader', FEBRUARY)
    expect(paid?.clockStepCommission).toBeGreaterThan(100)
  })
})

describe('what counts when', () => {
  function serving() {
    const floor = floorOf()
    const { id, roomId, price } = floor.world.clocks.findLast(
      ({ staffId }) => staffId === floor.staff('08').id,
    )!
    const { code } = floor.world.rooms.find((room) => room.id === roomId)!
    return { floor, id, code, pay: roundToCent(price * 0.35), ...wages(floor, 'technician') }
  }

  it('a clock is expected from its entry on, and earned on the day of its bill or of its entry', async () => {
    const { floor, code, pay, earned } = serving()
    const before = { estimate: await earned(ESTIMATE), settled: await earned(TODAY) }
    expect(await earned({ ...TODAY, payStatus: [0, 3] })).toBe(pay)
    floor.time.set('2026-03-06T06:00:00+08:00')
    floor.pay(code)
    const tomorrow = dates('2026-03-06')
    expect([await earned(tomorrow), await earned(TODAY)]).toEqual([pay, before.settled])
    expect([await earned({ ...tomorrow, timeType: 2 }), await earned({ ...TODAY, timeType: 2 })]).toEqual([
      0,
      before.estimate,
    ])
  })

  it('a clock that is given back earns nothing, and is listed as refunded only', async () => {
    const { floor, id, pay, earned, rows } = serving()
    const before = await earned(ESTIMATE)
    floor.rule((rules) => giveBack(rules, floor.staff('08').id))
    expect(await earned(ESTIMATE)).toBe(roundToCent(before - pay))
    const refunded = { ...TODAY, type: clock, payStatus: [2] }
    expect(await rows(refunded)).toContainEqual({
      pay: 0,
      record: expect.objectContaining({ id, payStatus: 2 }),
    })
    expect(await earned(refunded)).toBe(0)
  })

  it('a service fee is no performance, and earns nothing', async () => {
    const floor = floorOf()
    const { id: itemId, price } = floor.world.items.find(({ feeRate }) => feeRate)!
    const figures = () => wages(floor, 'technician').sum({ ...ESTIMATE, itemId })
    const before = await figures()
    billOf(floor.world, 11, floor.time.now(), ['热石SPA'])
    const after = {
      beforeClockMoney: roundToCent(Number(before.beforeClockMoney) + price),
      clockMoney: roundToCent(Number(before.clockMoney) + price),
      consumeRoyalty: roundToCent(Number(before.consumeRoyalty) + price * 0.35),
    }
    expect(await figures()).toMatchObject(after)
    floor.pay('804')
    expect(await figures()).toMatchObject(after)
  })

  it('a call earns once, for who handles it first', async () => {
    const floor = floorOf()
    const { id, code } = floor.room('803')
    await floor.does('POST /api/staffApplet/call/callAttendant', { roomCode: code })
    const calls = (who: 'all' | 'both') => wages(floor, who).rows({ ...TODAY, type: call })
    const [open, first, second] = [
      floor.world.calls.filter((one) => one.roomId === id && !one.handledAt),
      await calls('all'),
      await calls('both'),
    ]
    await floor.does('POST /api/staffApplet/call/handleByRoom', { roomId: id })
    await floor.as(people.both.phone)('POST /api/staffApplet/call/handleByRoom', { roomId: id })
    expect(await calls('all')).toHaveLength(first.length + open.length)
    expect(await calls('all')).toContainEqual({
      pay: 2,
      record: expect.objectContaining({ serviceName: '呼叫服务员', roomCode: '803' }),
    })
    expect(await calls('both')).toEqual(second)
  })
})

describe('filters', () => {
  const floor = floorOf()
  const { rows, earned, list } = wages(floor, 'all')
  const [item, cardType] = [floor.world.items[0]!, floor.world.cardTypes[0]!]

  it.each([
    [{ type: sale, itemId: item.id }, { itemName: item.name }],
    [{ type: sale, clockType: '1' }, { clockType: '1' }],
    [{ type: card, cardTypeId: cardType.id }, { typeName: cardType.name }],
    [{ cardTypeId: cardType.id }, { typeName: cardType.name }],
    [{ searchName: '803' }, { roomCode: '803' }],
    [{ type: reward, searchName: '全勤' }, { rewardTypeName: '全勤奖' }],
  ])('%j narrows list and sum alike', async (filter, alike) => {
    const query = { ...dates('2026-01-01', '2026-03-31'), ...filter }
    const found = await rows(query)
    expect(found.length).toBeGreaterThan(0)
    for (const { record } of found) expect(record).toMatchObject(alike)
    expect(await earned(query)).toBe(total(found, ({ pay }) => pay))
  })

  it('find a bill by its number', async () => {
    const { checkoutCode } = (await rows({ ...FEBRUARY, type: sale }))[0]!.record
    const found = await rows({ ...FEBRUARY, searchName: String(checkoutCode) })
    expect(new Set(found.map(({ record }) => record.checkoutCode))).toEqual(new Set([checkoutCode]))
  })

  it('of another kind count for nothing where one kind is asked for', async () => {
    const stale = { payStatus: [0, 3], clockType: '6', itemId: item.id }
    for (const type of [card, cleaning])
      expect(await rows({ ...FEBRUARY, type, ...stale })).toEqual(await rows({ ...FEBRUARY, type }))
    expect(await earned({ ...FEBRUARY, type: sale, cardTypeId: cardType.id })).toBe(
      await earned({ ...FEBRUARY, type: sale }),
    )
  })

  it('leave all kinds in a group a day, the latest first', async () => {
    const groups = (await list(MARCH)) as CommissionDetailGroup[]
    const days = groups.map((group) => group.receptionList!.at(-1)!.payTime!.slice(8, 10))
    expect(days).toEqual(['05', '04', '03', '02', '01'])
  })
})

describe('who is told what', () => {
  it('a store that withholds the month tells single days, former months and the ladders', async () => {
    const floor = floorOf(13)
    const { asks, earned } = wages(floor, 'all')
    for (const period of [MARCH, dates('2026-02-28', '2026-03-01')])
      for (const name of [
        'POST /api/staffCommission/getCommissionDetailSum',
        'POST /api/staffCommission/getCommissionDetailList',
        'POST /api/staffCommission/getDetailRealAll',
        'POST /api/staffAppletCommission/getDetailReal',
        'POST /api/staffAppletCommission/getDetailListPage',
        'POST /api/staffAppletCommission/getDetailList',
        'POST /api/staffAppletCommission/getDetailListPageSum',
        'POST /api/staffApplet/room/getRoomCleanInfoList',
        'POST /api/staffApplet/room/getRoomCleanSummaryInfo',
      ] as const)
        await expect(asks(name, period)).rejects.toMatchObject({ errCode: errCodes.monthWithheld })
    expect(await earned(dates('2026-03-04'))).toBeGreaterThan(0)
    expect(await earned(FEBRUARY)).toBeGreaterThan(0)
    expect(await asks('POST /api/staffAppletCommission/getStepDetailSum', MARCH)).toBeTypeOf('number')
    expect(await wages(floor, 'owner').earned({ ...MARCH, staffId: floor.staff('901').id })).toBeGreaterThan(
      0,
    )
  })

  it('staff hear of themselves alone, an owner of anybody who works or worked in their stores', async () => {
    const floor = floorOf()
    const [technician, owner] = [wages(floor, 'technician'), wages(floor, 'owner')]
    const own = await technician.earned(FEBRUARY)
    expect(await technician.earned({ ...FEBRUARY, staffId: floor.staff('901').id })).toBe(own)
    expect(await owner.earned({ ...FEBRUARY, staffId: floor.staff('08').id })).toBe(own)
    const [former] = booksOf(floor.world, floor.store).all('formerStaff')
    expect(await owner.earned({ ...dates('2026-01-01', '2026-01-31'), staffId: former!.id })).toBeGreaterThan(
      0,
    )
    await expect(wages(floor, 'none').sum(FEBRUARY)).rejects.toThrow('没有权限')
    floor.world.owners[0]!.memberships[0]!.storeIds = [11]
    await expect(owner.sum({ ...FEBRUARY, staffId: 12001 })).rejects.toThrow('员工不存在')
  })

  it('a choice is saved for who makes it, whatever ids come with it', async () => {
    const floor = floorOf()
    const GET = 'GET /api/staffAppletCommission/getCommissionSet'
    const { asks } = wages(floor, 'technician')
    const others = (await floor.does(GET))!
    expect(await asks(GET)).toMatchObject({ setType: 2, staffSet: null })
    await asks('POST /api/staffAppletCommission/staffCommissionSet', {
      id: others.staffSet!.id,
      staffId: others.staffSet!.staffId,
      rewardShow: 1,
      clockShow: 0,
      clockShowBool: true,
    })
    expect((await asks(GET))!.staffSet).toMatchObject({
      staffId: floor.staff('08').id,
      rewardShow: 1,
      clockShow: 0,
    })
    expect(await floor.does(GET)).toEqual(others)
  })
})
