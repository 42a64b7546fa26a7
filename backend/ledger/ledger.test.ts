import { describe, expect, it } from 'vitest'
import { Clock } from '../core/clock'
import { newWorld } from '../world'
import { groupOf } from '../world/derive'
import { total } from './amounts'
import { booksOf } from './index'
import { businessDay, periodOf } from './period'
import type { Bill, Line } from './records'

const clock = new Clock()
clock.set('2026-03-05T14:30:00+08:00')
const world = newWorld(clock)
const books = booksOf(world, world.storeOf(11))

describe('periods', () => {
  const time = (text: string) => new Date(text).getTime()
  it.each([
    // A date stands for its business day, whichever names it comes under.
    [{ startTime: '2026-3-4', endTime: '2026-03-05' }, '06:00:30', '2026-03-04 06:00', '2026-03-06 06:00'],
    [{ timeStart: '2026-02-28', timeEnd: '2026-02-28' }, '00:00', '2026-02-28 00:00', '2026-03-01 00:00'],
    [
      { timeStart: '2026-03-04 10:00:00', timeEnd: '2026-03-05 09:59:59' },
      '06:00',
      '2026-03-04 10:00',
      '2026-03-05 10:00',
    ],
  ])('%o', (asked, setTime, from, to) => {
    expect(periodOf(asked, setTime)).toEqual({ from: time(from), to: time(to) })
  })
  it.each([{}, { startTime: '2026-03-05' }, { startTime: '2026-03-05', endTime: '2026-03-04' }])(
    'refuses %o',
    (asked) => expect(() => periodOf(asked, '06:00')).toThrow('统计时间有误'),
  )
  it('begins a business day in its very minute', () => {
    const [before, begin, end] = [
      time('2026-03-04 10:00'),
      time('2026-03-05 10:00'),
      time('2026-03-06 10:00'),
    ]
    expect(businessDay(begin - 1, '10:00')).toEqual({ from: before, to: begin })
    expect(businessDay(begin, '10:00')).toEqual({ from: begin, to: end })
  })
})

it('has a past in which everything happened once and was paid once', () => {
  const { bills, lines, cards } = books
  const paid = new Map<Bill, number>()
  for (const { bill, paid: share = 0 } of lines) if (bill) paid.set(bill, (paid.get(bill) ?? 0) + share)
  const consumption = bills.filter((bill) => bill.kind === 'consumption')
  expect(consumption.length).toBeGreaterThan(3000)
  expect(
    consumption.filter(
      (bill) => Math.abs(paid.get(bill)! - total(bill.payments, (one) => one.money)) > 0.001,
    ),
  ).toEqual([])

  // Nobody serves two guests at a time, those of this moment included.
  const ends = new Map<number, number>()
  const services = lines
    .filter((line) => line.first || line.endedAt)
    .sort((a, b) => a.startedAt! - b.startedAt!)
  const overlapping = ({ staffId, startedAt, endedAt }: Line) => {
    const busy = ends.get(staffId!)! > startedAt!
    ends.set(staffId!, endedAt ?? Infinity)
    return busy
  }
  expect(services.filter(overlapping)).toEqual([])
  // Nor does anybody do what their queue groups don't.
  const unable = ({ staffId, itemId }: Line) =>
    world.staff.some((one) => one.id === staffId) && !groupOf(world, itemId!)!.seats.includes(staffId!)
  expect(services.filter(unable)).toEqual([])

  const balances = new Map(cards.map(({ id, principal, gift }) => [id, principal + gift]))
  const change = (id: number, money: number) => balances.set(id, balances.get(id)! + money)
  for (const { topUp, payments } of bills) {
    if (topUp) change(topUp.cardId, payments[0]!.money + topUp.gift)
    for (const { cardId, money } of payments) if (cardId) change(cardId, -money)
  }
  expect(Math.min(...balances.values())).toBeGreaterThan(-0.001)
})
