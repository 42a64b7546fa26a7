import type { ClockRank, SalesRank, StaffRank } from '@contract'
import { total } from '../core/amounts'
import { booksOf } from '../ledger/books'
import { ofBill, ofLine, type Commission } from '../ledger/commissions'
import type { Period } from '../ledger/period'
import type { Store, World } from '../world'
import { settledIn } from './figures'

/** One row for each staff member who did something; whoever has left is known to the books alone. */
function rows<Done extends { staffId?: number }, Row>(
  world: World,
  store: Store,
  done: Done[],
  figuresOf: (own: Done[]) => Row,
): (StaffRank & Row)[] {
  const formerStaff = booksOf(world, store).all('formerStaff')
  return [...new Set(done.map((one) => one.staffId))].map((id) => {
    const present = world.staff.find((one) => one.id === id)
    const { cardNo = '' } = present ?? formerStaff.find((one) => one.id === id) ?? {}
    return { cardNo, wordState: present ? 0 : 1, ...figuresOf(done.filter((one) => one.staffId === id)) }
  })
}

export function salesRanking(
  world: World,
  store: Store,
  period: Period,
  by: 'saleMoney' | 'cardMoney',
): SalesRank[] {
  const { bills, lines } = settledIn(world, store, period)
  const number = (own: Commission[], kind: Commission['kind']) =>
    total(own, (one) => (one.kind === kind ? one.number : 0))
  const money = (own: Commission[], kind: Commission['kind']) =>
    total(own, (one) => (one.kind === kind ? one.after : 0))
  return rows(world, store, [...lines.flatMap(ofLine), ...bills.flatMap(ofBill)], (own) => ({
    cardNumber: number(own, 'card'),
    cardMoney: money(own, 'card'),
    saleNumber: number(own, 'sale'),
    saleMoney: money(own, 'sale'),
  }))
    .filter((row) => row[by] > 0)
    .sort((a, b) => b[by] - a[by])
}

export function clockRanking(world: World, store: Store, period: Period): ClockRank[] {
  const { mains, smalls } = settledIn(world, store, period)
  return rows(world, store, [...mains, ...smalls], (own) => ({
    count: own.filter((line) => mains.includes(line)).length,
    countSmall: own.filter((line) => smalls.includes(line)).length,
  })).sort((a, b) => b.count + b.countSmall - a.count - a.countSmall)
}
