import type { BusinessDayRow } from '@contract'
import { incomeOf } from '../business/figures'
import { roundToCent } from '../../core/amounts'
import { dateOf, DAY } from '../../core/time'
import { booksOf } from '../../ledger/books'
import { businessDay, within, type Period } from '../../ledger/period'
import type { Store, World } from '../../world'

/**
 * The first moment of each business day of a period, from the first day in the books until today. A phone may ask for ten
 * years: looking up every day's limits would take seconds, so the days are found by counting on from the first one.
 */
export function daysIn(world: World, store: Store, period: Period, now: number) {
  const bills = booksOf(world, store).all('bills')
  const begin = bills.reduce((first, { paidAt }) => Math.min(first, paidAt), Infinity)
  if (begin === Infinity) return []
  const from = businessDay(Math.max(period.from, begin), store.setTime).from
  const count = Math.max(0, Math.ceil((Math.min(period.to, now + 1) - from) / DAY))
  return Array.from({ length: count }, (_, i) => from + i * DAY)
}

/** The index of the day to which a moment belongs. */
const dayOf = (days: number[], at: number) => Math.floor((at - days[0]!) / DAY)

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
    const row = days.length && within(period, bill.paidAt) && rows[dayOf(days, bill.paidAt)]
    if (!row) continue
    const income = incomeOf(bill)
    for (const field of ['turnoverBusinessMoney', 'nonBusinessMoney', 'cashMoney'] as const)
      row[field] = roundToCent(row[field] + income[field])
  }
  return rows
}
