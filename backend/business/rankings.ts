import { rankBy, same, timeBases, type ClockRank, type SalesRank, type StaffRank } from '@contract'
import { total } from '../core/amounts'
import { pageOf } from '../core/params'
import { booksOf } from '../ledger/books'
import { commissionsIn, grouped, isMainIn, ofKind, type Commission } from '../ledger/commissions'
import type { Period } from '../ledger/period'
import type { Store, World } from '../world'

/** One row for each staff member who settled something; whoever has left is known to the books alone. */
function rows<Row>(
  world: World,
  store: Store,
  period: Period,
  figuresOf: (own: Commission[]) => Row,
): (StaffRank & Row)[] {
  const formerStaff = booksOf(world, store).all('formerStaff')
  const earned = commissionsIn(world, store, period, { basis: timeBases.checkout })
  // Of two with the same figure, who began first stands first.
  return grouped(earned.reverse(), ({ staffId }) => staffId).map(([id, own]) => {
    const present = world.staff.find((one) => one.id === id)
    const { cardNo = '' } = present ?? formerStaff.find((one) => one.id === id) ?? {}
    return { cardNo, wordState: present ? 0 : 1, ...figuresOf(own) }
  })
}

/** A page of the ranking by sales, or by card sales and recharges where `orderType` says so. */
export function salesRankPage(
  world: World,
  store: Store,
  period: Period,
  asked: { orderType?: unknown; offset?: unknown; size?: unknown },
) {
  const by = same(asked.orderType, rankBy.cards) ? 'cardMoney' : 'saleMoney'
  const ranked = rows(world, store, period, (own) => ({
    cardNumber: total(ofKind(own, 'card'), ({ number }) => number),
    cardMoney: total(ofKind(own, 'card'), ({ after }) => after),
    saleNumber: total(ofKind(own, 'sale'), ({ number }) => number),
    saleMoney: total(ofKind(own, 'sale'), ({ after }) => after),
  }))
    .filter((row) => row[by] > 0)
    .sort((a, b) => b[by] - a[by])
  return pageOf<SalesRank>(ranked, asked)
}

export function clockRanking(world: World, store: Store, period: Period): ClockRank[] {
  const isMain = isMainIn(world)
  return rows(world, store, period, (own) => {
    const clocks = ofKind(own, 'clock')
    const count = clocks.filter(({ line }) => isMain(line!)).length
    return { count, countSmall: clocks.length - count }
  })
    .filter(({ count, countSmall }) => count + countSmall > 0)
    .sort((a, b) => b.count + b.countSmall - a.count - a.countSmall)
}
