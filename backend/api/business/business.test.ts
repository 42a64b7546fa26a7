import type { Api, Endpoint } from '@contract'
import { expect, it } from 'vitest'
import { act } from '..'
import { Backend } from '../../backend'
import { MINUTE, Time } from '../../core/time'
import { floorOf } from '../../testing/floor'
import { businessDay } from '../../ledger/period'
import { settle } from '../../rules/bills'
import { Changes } from '../../rules/floor'
import { people } from '../../seed/people'

const time = new Time()
time.set('2026-03-05T14:30:00+08:00')

/** The figures of the business day as a store's staff see them. */
function storeIn(storeId: number, company = {}) {
  const backend = new Backend({ secret: '', time })
  Object.assign(backend.world.companies[0]!, company)
  const store = backend.world.storeOf(storeId)
  const { from, to } = businessDay(time.now(), store.setTime)
  const [startTime, endTime] = [time.text(from), time.text(to - 1000)]
  const asked = { storeId, startTime, endTime, timeStart: startTime, timeEnd: endTime, offset: 1, size: 1000 }
  const ask = <E extends Endpoint>(name: E, more = {}) =>
    act(backend, people.all.phone, name, { ...asked, ...more } as unknown as Api[E]['params'], storeId)
  return { backend, store, ask }
}

const sum = (amounts: number[]) => Number(amounts.reduce((all, amount) => all + amount, 0).toFixed(2))

it.each([
  ['a hand-tag store', 11, { handFlow: 1, roomFlow: 1 }],
  ['a hand-tag store that counts clocks', 11, { handFlow: 0, roomFlow: 1 }],
  ['a room store', 12, { handFlow: 1, roomFlow: 1 }],
  ['a room-card store that leaves out added clocks', 13, { handFlow: 1, roomFlow: 0 }],
])('the figures of %s agree with one another', async (_, storeId, company) => {
  const { ask } = storeIn(storeId, company)
  const statement = await ask('POST /api/reportForm/getBusinessStatement')
  const detail = await ask('POST /api/businessStatistics/getDetailCombine')
  const { card, consumption, unConsumption, recharge, reservationIncomeMoney } = statement

  const { totalClock, lunNumber, dianNumber, jiaNumber, yueNumber } = detail
  expect(totalClock).toBeGreaterThan(0)
  expect(totalClock).toBe(lunNumber + dianNumber + jiaNumber + yueNumber)
  expect(statement.consumptionItemNumber).toBe(company.roomFlow ? totalClock : totalClock - jiaNumber)

  const { sendCardCount, endCardCount, refundCardCount, showCardCount } = statement
  const hands = { sendCardCount, endCardCount, refundCardCount }
  expect(await ask('GET /api/staffApplet/hand/getTodayHandSum')).toEqual(hands)
  expect(showCardCount).toBe(storeId === 11 && company.handFlow ? 1 : 0)
  expect(statement.passengerFlow).toBe(
    showCardCount
      ? sendCardCount - refundCardCount
      : statement.consumptionItemNumber +
          unConsumption.zunTotalClock +
          unConsumption.zunHistoryTotalClock +
          statement.waitCount +
          statement.reservationCount,
  )

  const ring = [
    card.money,
    consumption.money,
    unConsumption.unConsumptionMoney,
    unConsumption.unHistoryConsumptionMoney,
    recharge.money,
    consumption.buyMoney - consumption.money,
    reservationIncomeMoney,
  ]
  expect(statement.totalIncome).toBe(sum(ring))
  expect(detail.nonBusinessMoney).toBe(sum([card.money, recharge.money, reservationIncomeMoney]))

  const clocks = (await ask('POST /api/homeAppletCommission/getPageStaffStatistics')).list!
  expect(sum(clocks.map((row) => Number(row.count)))).toBe(totalClock)
  expect(sum(clocks.map((row) => Number(row.countSmall)))).toBe(detail.smallTotalClock)
  const cards = (await ask('POST /api/staffCommission/getPage', { orderType: 8 })).list
  expect(sum(cards.map((row) => row.cardMoney))).toBe(sum([card.money, recharge.money]))
  const sales = (await ask('POST /api/staffCommission/getPage', { orderType: 7 })).list
  expect(sum(sales.map((row) => row.saleMoney))).toBe(consumption.money)
  expect(sales).toEqual(sales.toSorted((a, b) => b.saleMoney - a.saleMoney))
})

it('counts a guest once, while they are served and after they have paid', async () => {
  const { backend, store, ask } = storeIn(12)
  const { world } = backend
  const before = await ask('POST /api/reportForm/getBusinessStatement')
  const running = world.clocks.find((one) => one.storeId === store.id && one.serviceStatus === 1)!

  Object.assign(running, { serviceStatus: 2, endedAt: time.now() })
  expect(await ask('POST /api/reportForm/getBusinessStatement')).toEqual(before)

  const floor = {
    world,
    time,
    store,
    staff: world.staff.find((one) => one.storeId === store.id)!,
    changed: new Changes(),
  }
  settle(floor, [running], [{ methodId: 1, money: running.price - 20 }], [{ kind: 'coupon', money: 20 }])

  const after = await ask('POST /api/reportForm/getBusinessStatement')
  expect(after.totalIncome).toBe(before.totalIncome)
  expect(after.passengerFlow).toBe(before.passengerFlow)
  expect(after.consumption.money).toBe(sum([before.consumption.money, running.price - 20]))
  expect(after.unConsumption.zunTotalClock).toBe(before.unConsumption.zunTotalClock - 1)
})

it('tells nobody about another company', async () => {
  const { ask } = storeIn(11)
  await expect(ask('GET /api/cicCompany/getByConfig', { companyId: 2 })).rejects.toThrow('没有该企业的权限')
  expect(await ask('GET /api/cicCompany/getByConfig', { companyId: '1' })).toMatchObject({
    roomFlow: 1,
    handFlow: 1,
    consumptionRatio: 80,
  })
})

it('expects guests no longer than a technician is kept for them', async () => {
  const { does, time } = floorOf()
  const day = { storeId: 11, startTime: '2026-03-05', endTime: '2026-03-05', setTime: '06:00' }
  const expected = async () => [
    (await does('POST /api/reportForm/getBusinessStatement', day)).reservationCount,
    ...(await does('POST /api/staffApplet/reservation/page', { status: 0 })).list.map(({ people }) => people),
  ]
  expect(await expected()).toEqual([3, '王女士', '李先生', '许女士', '张先生', '刘姐'])
  time.advance(40 * MINUTE)
  expect(await expected()).toEqual([2, '李先生', '许女士', '张先生', '刘姐'])
})
