import { cardChanges, cardScopes, memberRankings } from '@contract'
import { expect, it } from 'vitest'
import { roundToCent, total } from '../../core/amounts'
import { DAY } from '../../core/time'
import { floorOf } from '../../testing/floor'
import { people } from '../../seed/people'

const [FIRST, LAST] = ['2026-02-01', '2026-03-05']

function reportsOf(storeId: number, startTime = FIRST, endTime = LAST) {
  const floor = floorOf(storeId)
  const owner = floor.as(people.owner.phone)
  const period = { storeId, startTime, endTime, timeStart: startTime, timeEnd: endTime }
  const whole = { ...period, offset: 1, size: 9999 }
  return {
    ...floor,
    owner,
    days: async () =>
      (await owner('POST /api/homeAppleMemberWorth/getMemberWorthList', { ...whole, type: 0 })).list,
    sum: () => owner('POST /api/homeAppleMemberCard/pageSum', whole),
    ranking: async (orderName: number) =>
      (
        await owner('POST /api/homeAppleMemberUser/getAnalysisPage', {
          ...whole,
          size: 20,
          startConsumptionTime: startTime,
          endConsumptionTime: endTime,
          orderName,
        } as never)
      ).list,
    operations: (more: object = {}) =>
      owner('POST /api/homeAppleMemberCard/memberChangePage', { ...whole, type: '', name: '', ...more }),
    changes: () =>
      owner('POST /api/homeAppleMemberCard/getUserSumByType', { ...period, queryType: cardScopes.own }),
    operationSums: () =>
      owner('POST /api/homeAppleMemberCard/getByType', { ...period, queryType: cardScopes.own }),
  }
}

it.each([11, 12, 13])('tells the worth of the cards of store %i day by day, to the cent', async (storeId) => {
  const { days, sum, changes } = reportsOf(storeId)
  const list = await days()
  expect(list).toHaveLength(33)
  expect([list[0]!.date, list.at(-1)!.date]).toEqual([LAST, FIRST])
  const oldestFirst = list.toReversed()
  for (const [i, day] of oldestFirst.entries()) {
    expect(roundToCent(Number(day.principal) + Number(day.giftMoney))).toBe(day.balance)
    const before = oldestFirst[i - 1]
    if (before)
      expect(total([before.balance, day.changePrincipal, day.changeGiftMoney], Number)).toBe(day.balance)
  }

  const figures = await sum()
  expect(total([figures.realMoney, figures.giveMoney], Number)).toBe(list[0]!.balance)
  const kinds = await changes()
  const of = (field: 'realMoney' | 'giveMoney', ...types: number[]) =>
    total(kinds, (one) => (types.includes(Number(one.type)) ? Number(one[field]) : 0))
  const { opened, recharged, gift, consumed } = cardChanges
  expect(figures.rechargeMoney).toBe(of('realMoney', opened, recharged))
  expect(figures.rechargeGive).toBe(of('giveMoney', opened, recharged, gift))
  expect(figures.consumptionMoney).toBe(roundToCent(-of('realMoney', consumed) - of('giveMoney', consumed)))
})

it('leaves cleared days out of the list, but not out of the balance', async () => {
  const { days, sum, owner, time } = reportsOf(11)
  const [before, known] = [await days(), await sum()]
  await owner('POST /api/homeAppletStoreManage/clearStoreData', {
    storeId: 11,
    billData: null,
    startTime: '2026-02-10',
    endTime: '2026-02-12',
  })
  const cleared = ['2026-02-10', '2026-02-11', '2026-02-12']
  expect(await days()).toEqual(before.filter(({ date }) => !cleared.includes(date!)))
  expect((await sum()).realMoney).toBe(known.realMoney)
  time.advance(DAY)
  await owner('POST /api/homeAppletStoreManage/clearStoreData', {
    storeId: 11,
    billData: null,
    startTime: '',
    endTime: '2026-03-06',
  })
  expect(await days()).toEqual([])
  expect(Number((await sum()).rechargeMoney)).toBeLessThan(Number(known.rechargeMoney))
})

it('ranks members by what they did, and by what their detail tells that they have', async () => {
  const { ranking, owner } = reportsOf(11)
  const fields = {
    visits: 'times',
    consumption: 'consumptionMoney',
    cardSales: 'realMoney',
    balance: 'balance',
  } as const
  for (const [name, field] of Object.entries(fields)) {
    const rows = await ranking(memberRankings[name as keyof typeof fields])
    expect(rows).toHaveLength(20)
    const measured = rows.map((row) => Number(row[field]))
    expect(measured).toEqual(measured.toSorted((a, b) => b - a))
    expect(measured[0]).toBeGreaterThan(0)
    for (const { id, balance } of rows.slice(0, 4)) {
      const totals = await owner('POST /api/homeAppleMemberCard/flowStatistics', { userId: id, cardId: '' })
      expect(totals.balance).toBe(balance)
    }
  }
  await expect(ranking(3)).rejects.toThrow('排名方式有误')
})

it('lists as many operations of each kind as the business statistics count, and finds both sides of a transfer', async () => {
  const { operations, operationSums } = reportsOf(11)
  const sums = await operationSums()
  expect(sums.length).toBeGreaterThan(0)
  for (const { type, number } of sums) expect((await operations({ type })).total).toBe(number)
  const { list } = await operations({ type: 3 })
  const [transfer] = list
  if (!transfer) return
  for (const name of [transfer.cardNo, ` ${transfer.toCardNo} `]) {
    const found = await operations({ type: 3, name })
    expect(found.list).toContainEqual(transfer)
  }
  expect((await operations({ name: 'nobody' })).total).toBe(0)
})
