import { expect, it } from 'vitest'
import { total } from '../../core/amounts'
import { Time } from '../../core/time'
import { booksOf } from '../../ledger/books'
import type { Bill, Line } from '../../ledger/records'
import { groupOf } from '../../world/derive'
import { newWorld } from '../index'

const time = new Time()
time.set('2026-03-05T14:30:00+08:00')
const world = newWorld(time)
const books = booksOf(world, world.storeOf(11))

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
