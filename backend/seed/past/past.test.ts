import { expect, it } from 'vitest'
import { moneyOf, total } from '../../core/amounts'
import { stoppedAt } from '../../core/time'
import { Accounts } from '../../ledger/accounts'
import { booksOf, type Books } from '../../ledger/books'
import type { Card } from '../../ledger/memberRecords'
import { costOf, type Bill, type Line } from '../../ledger/records'
import { groupOf } from '../../world/derive'
import { newWorld } from '../index'

function booksAt(moment: string, storeId = 11) {
  const world = newWorld(stoppedAt(new Date(`2026-03-05T${moment}+08:00`).getTime()))
  return booksOf(world, world.storeOf(storeId))
}

it('has a past in which everything happened once and was paid once', () => {
  const books = booksAt('20:30')
  const { world, lines } = books
  const [bills, cards] = [books.all('bills'), books.all('cards')]
  const settled = new Map<Bill | undefined, Line[]>()
  for (const line of lines) settled.set(line.bill, [...(settled.get(line.bill) ?? []), line])
  const consumption = bills.filter((bill) => bill.kind === 'consumption')
  expect(consumption.length).toBeGreaterThan(3000)
  const closes = (bill: Bill) => {
    const own = settled.get(bill) ?? []
    return (
      own.length > 0 &&
      total(own, ({ paid }) => paid!) === moneyOf(bill.payments) &&
      total(own, costOf) === moneyOf([...bill.payments, ...bill.reductions])
    )
  }
  expect(consumption.filter((bill) => !closes(bill))).toEqual([])
  expect(settled.size).toBe(consumption.length + 1)

  // Nobody serves two guests at a time, present ones included.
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
  // Nobody does a service that their queue groups don't offer.
  const unable = ({ staffId, itemId }: Line) =>
    world.staff.some((one) => one.id === staffId) && !groupOf(world, itemId!)!.seats.includes(staffId!)
  expect(services.filter(unable)).toEqual([])

  // No card pays more than it holds at that time.
  const accounts = new Accounts(world, books.store, new Date('2026-03-05T20:30+08:00').getTime())
  const unsound = (card: Card) =>
    accounts.moneyFlowsOf(card).some(({ balance, at }) => balance < 0 || at < card.openedAt) ||
    Math.min(...Object.values(accounts.purseOf(card))) < 0 ||
    total(accounts.pointsOf(card), ({ points }) => points) < 0 ||
    accounts.vouchersOf(card).some((voucher) => accounts.usedOf(voucher) > voucher.number)
  expect(cards.filter(unsound)).toEqual([])
})

it.each([11, 13])(
  'lets the guests of store %i come at opening hours, most of them in the evening',
  (storeId) => {
    const byHour = Array<number>(24).fill(0)
    for (const { first, createdAt } of booksAt('20:30', storeId).all('lines'))
      if (first) byHour[new Date(createdAt).getHours()]!++
    expect(byHour.slice(2, 10)).toEqual(Array(8).fill(0))
    expect([19, 20, 21]).toContain(byHour.indexOf(Math.max(...byHour)))
  },
)

it('tells the same past at whatever minute it starts, and whenever it is first read', () => {
  const until = new Date('2026-03-05T14:00+08:00').getTime()
  const told = (books: Books) =>
    JSON.stringify([
      books.all('lines').filter(({ bill }) => bill && bill.paidAt < until),
      books.all('bills').filter(({ paidAt }) => paidAt < until),
      books.all('cards').filter(({ openedAt }) => openedAt < until),
    ])
  const late = booksAt('23:07:41')
  late.world.newId()
  for (const group of late.world.queueGroups) group.seats = []
  expect(told(late) === told(booksAt('17:30'))).toBe(true)
})
