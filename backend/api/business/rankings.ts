import { rankBy, same, timeBases, type ClockRank, type SalesRank, type StaffRank } from '@contract'
import { total } from '../../core/amounts'
import { grouped } from '../../core/grouped'
import { pageOf } from '../../core/params'
import { booksOf } from '../../ledger/books'
import { commissionsIn, isMainIn, numberIn, ofKind, type Commission } from '../../ledger/commissions'
import type { Period } from '../../ledger/period'
import type { Staff, Store, World } from '../../world'

/** Somebody who is found neither among present nor among former staff has only an id. */
export type Earner = Pick<Staff, 'id' | 'cardNo' | 'name'> & Partial<Staff>

/**
 * The staff members to whom these rows belong, each with their own rows, in the order in which they first appear.
 * Former staff are found only in the books.
 */
export function earnersOf(world: World, store: Store, rows: Commission[]) {
  const formerStaff = booksOf(world, store).all('formerStaff')
  return grouped(rows, ({ staffId }) => staffId).map(([id, own]) => {
    const present = world.staff.find((one) => one.id === id)
    const staff: Earner = present ?? formerStaff.find((one) => one.id === id) ?? { id, cardNo: '', name: '' }
    return { staff, wordState: present ? 0 : 1, own }
  })
}

/** A row for each staff member who has settled something. */
function rows<Row>(
  world: World,
  store: Store,
  period: Period,
  figuresOf: (own: Commission[]) => Row,
): (StaffRank & Row)[] {
  const earned = commissionsIn(world, store, period, { basis: timeBases.checkout })
  // With equal figures, the person who began first comes first.
  return earnersOf(world, store, earned.reverse()).map(({ staff: { cardNo }, wordState, own }) => ({
    cardNo,
    wordState,
    ...figuresOf(own),
  }))
}

/** A page of the ranking by sales or, if `orderType` says so, by card sales and recharges. */
export function salesRankPage(
  world: World,
  store: Store,
  period: Period,
  asked: { orderType?: unknown; offset?: unknown; size?: unknown },
) {
  const by = same(asked.orderType, rankBy.cards) ? 'cardMoney' : 'saleMoney'
  const ranked = rows(world, store, period, (own) => ({
    cardNumber: numberIn(ofKind(own, 'card')),
    cardMoney: total(ofKind(own, 'card'), ({ after }) => after),
    saleNumber: numberIn(ofKind(own, 'sale')),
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
    const count = numberIn(clocks.filter(({ line }) => isMain(line!)))
    return { count, countSmall: numberIn(clocks) - count }
  })
    .filter(({ count, countSmall }) => count + countSmall > 0)
    .sort((a, b) => b.count + b.countSmall - a.count - a.countSmall)
}
