import { cardSellerRankings, same, staffRankings, type StaffFigure, type StaffRankingRow } from '@contract'
import { earnersOf, type Earner } from '../business/rankings'
import { basisOf } from '../commissions/query'
import { clocksAmong, sumOf, wagesOf } from '../commissions/sums'
import { cardFigures } from '../commissions/tables'
import { roundToCent } from '../../core/amounts'
import { refuse } from '../../core/refusal'
import { commissionsIn, ofKind, payOf, type Commission } from '../../ledger/commissions'
import { periodOf, type Period } from '../../ledger/period'
import type { Store, World } from '../../world'

interface Place {
  world: World
  store: Store
  period: Period
}
type Figures = Partial<Record<StaffFigure, number>>

export interface Ranking {
  /** Only rows of this kind count, and people without any aren't listed. Without a kind, all rows count. */
  kind?: Commission['kind']
  figuresOf: (own: Commission[], place: Place, staff: Earner) => Figures
  /** The figures by their `sortColumn`; by default as in `staffRankings`. */
  columns?: Record<string, number>
  /** The names of the fields for job number and name; by default `cardNo` and `name`. */
  called?: (staff: { cardNo: string; name: string }) => Partial<StaffRankingRow>
}

function clockCounts(own: Commission[], { world }: Place) {
  const { lun, dian, jia, yue, min } = clocksAmong(world, own)
  const zhuClock = lun + dian + jia + yue
  return { totalClock: zhuClock + min, zhuClock, dianClock: dian, jiaClock: jia, yueClock: yue }
}

export const byCommission: Ranking = {
  figuresOf: (own, place, staff) => ({
    ...clockCounts(own, place),
    totalCommission: wagesOf(place, staff, own),
    cardMoney: sumOf(ofKind(own, 'card'), 'after'),
  }),
}

export const byClocks: Ranking = {
  kind: 'clock',
  figuresOf: (own, place) => ({
    ...clockCounts(own, place),
    clockCommission: payOf(own),
    clockAchievement: sumOf(own, 'before'),
    clockMoney: sumOf(own, 'after'),
  }),
}

export const byReception: Ranking = {
  kind: 'reception',
  figuresOf: (own) => ({
    receptCommission: payOf(own),
    receptAchievement: sumOf(own, 'before'),
    receptMoney: sumOf(own, 'after'),
  }),
}

export const bySales: Ranking = {
  kind: 'sale',
  figuresOf: (own) => ({
    saleCommission: payOf(own),
    saleAchievement: sumOf(own, 'before'),
    saleMoney: sumOf(own, 'after'),
  }),
}

export const byCardSales: Ranking = {
  kind: 'card',
  figuresOf(own) {
    const { cardMoney, rechargeMoney, totalCommission } = cardFigures(own)
    return {
      royaltyMoney: totalCommission,
      number: sumOf(own, 'number'),
      applyCardMoney: cardMoney,
      rechargeMoney,
      totalMoney: roundToCent(cardMoney + rechargeMoney),
    }
  },
  columns: cardSellerRankings,
  called: ({ cardNo, name }) => ({ staffNo: cardNo, staffName: name }),
}

/** Returns what reads the figure with this `sortColumn` from a person's figures. */
function measureOf({ columns = staffRankings }: Ranking, code: unknown) {
  const [name] = Object.entries(columns).find((column) => same(column[1], code)) ?? []
  if (name === 'chosenClocks')
    return ({ dianClock, yueClock, jiaClock }: Figures) => dianClock! + yueClock! + jiaClock!
  return (figures: Figures) => figures[name as StaffFigure] ?? refuse('排名方式有误')
}

type Query = Parameters<typeof periodOf>[0] &
  Partial<Record<'timeType' | 'sortColumn' | 'wordState', unknown>>

/** Ranks the staff of a store by what they have settled in a period, the largest figure first. */
export function rankedStaff(world: World, store: Store, ranking: Ranking, query: Query): StaffRankingRow[] {
  const { kind, figuresOf, called = ({ cardNo, name }) => ({ cardNo, name }) } = ranking
  const basis = basisOf(store, query.timeType)
  const period = periodOf(query, store.setTime)
  const earned = commissionsIn(world, store, period, { basis })
  const measure = measureOf(ranking, query.sortColumn)
  return earnersOf(world, store, kind ? ofKind(earned, kind) : earned)
    .filter(({ wordState }) => !same(query.wordState, 0) || !wordState)
    .map(({ staff, wordState, own }) => ({
      staff,
      wordState,
      figures: figuresOf(own, { world, store, period }, staff),
    }))
    .sort((a, b) => measure(b.figures) - measure(a.figures) || a.staff.id - b.staff.id)
    .map(({ staff, wordState, figures }) => ({
      ...called(staff),
      staffId: staff.id,
      salary: staff.salary ?? 0,
      headPortrait: staff.portrait ?? '',
      wordState,
      ...figures,
    }))
}
