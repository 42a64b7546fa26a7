import type { BusinessDayRow } from '@contract'
import { incomeOf } from '../business/figures'
import { roundToCent } from '../../core/amounts'
import { dateOf } from '../../core/time'
import { booksOf } from '../../ledger/books'
import { businessDays, dayAt, within, type Period } from '../../ledger/period'
import type { Store, World } from '../../world'

/** The beginnings of the business days in a period, from the first bill on; a store without any has none. */
export function daysIn(world: World, store: Store, period: Period, now: number) {
  const bills = booksOf(world, store).all('bills')
  const begin = bills.reduce((first, { paidAt }) => Math.min(first, paidAt), Infinity)
  return begin === Infinity ? [] : businessDays(period, begin, now, store.setTime)
}

/** A row for each business day, the oldest first. */
export function dayRows(world: World, store: Store, period: Period, now: number) {
  const days = daysIn(world, store, period, now)
  const rows = days.map((day): BusinessDayRow => ({
    createTime: dateOf(day),
    turnoverBusinessMoney: 0,
    nonBusinessMoney: 0,
    cashMoney: 0,
  }))
  for (const bill of booksOf(world, store).all('bills')) {
    const row = days.length && within(period, bill.paidAt) && rows[dayAt(days, bill.paidAt)]
    if (!row) continue
    const income = incomeOf(bill)
    for (const field of ['turnoverBusinessMoney', 'nonBusinessMoney', 'cashMoney'] as const)
      row[field] = roundToCent(row[field] + income[field])
  }
  return rows
}
