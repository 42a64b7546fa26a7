import { readOrEmpty, type Flag, type Id } from './base'
import type { Figure } from './reports'

/** What a store's staff are ranked by, each under the name of its field; `sortColumn` takes the code. */
export const staffRankings = {
  totalCommission: 1,
  totalClock: 2,
  zhuClock: 3,
  /** The requested, booked and added clocks together. They have no field of their own. */
  chosenClocks: 4,
  clockMoney: 5,
  clockCommission: 6,
  saleAchievement: 7,
  saleMoney: 8,
  saleCommission: 9,
  receptAchievement: 10,
  receptMoney: 11,
  receptCommission: 12,
  cardMoney: 13,
  clockAchievement: 16,
} as const

/** The ranking by card sales and recharges has codes of its own. */
export const cardSellerRankings = {
  number: 1,
  applyCardMoney: 2,
  rechargeMoney: 3,
  totalMoney: 4,
  royaltyMoney: 5,
} as const

/**
 * `…Achievement` is performance before discounts, `…Money` after them. `totalClock` holds the small items too, the other
 * clocks are main items: all of them, the requested, the booked and the added ones.
 */
export type StaffFigure =
  | Exclude<keyof typeof staffRankings, 'chosenClocks'>
  | 'dianClock'
  | 'yueClock'
  | 'jiaClock'
  | keyof typeof cardSellerRankings

/** Somebody in a ranking, with the figures that it shows. */
export interface StaffRankingRow extends Partial<Record<StaffFigure, Figure | null>> {
  staffId: Id
  /** The base salary. */
  salary?: Figure | null
  /** Set if the person has left the store. */
  wordState?: Flag | null
  headPortrait?: string | null
  /** Job number and name. Those who sell cards have them under the other two names. */
  cardNo?: string | null
  name?: string | null
  staffNo?: string | null
  staffName?: string | null
}

/** The dates are business dates, "YYYY-MM-DD"; both belong to the period. */
interface StaffRankingQuery {
  storeId: Id | null
  startTime: string
  endTime: string
  /** See `timeBases`. */
  timeType: Id
  /** 0: without staff who have left. */
  wordState: 0 | null
  sortColumn: number
  /** The largest first. */
  sortType: 0
  offset: number
  size: number
}
type OfBills = StaffRankingQuery & { billState: 1 }
interface StaffRankingPage {
  list: StaffRankingRow[]
}

export const staffReportsApi = {
  'POST /api/homeAppletCommission/commissionSummaryPage': readOrEmpty<OfBills, StaffRankingPage>('JSON', {
    list: [],
  }),
  'POST /api/homeAppletCommission/staffClockCommissionPage': readOrEmpty<
    OfBills & { isStaff: 1 },
    StaffRankingPage
  >('JSON', { list: [] }),
  'POST /api/homeAppletCommission/staffReceptionPage': readOrEmpty<OfBills, StaffRankingPage>('JSON', {
    list: [],
  }),
  'POST /api/homeAppletCommission/staffSalePage': readOrEmpty<OfBills, StaffRankingPage>('JSON', {
    list: [],
  }),
  'POST /api/homeAppletCommission/pushCardPage': readOrEmpty<
    StaffRankingQuery & { cardTypeId: ''; companyId: ''; deptId: ''; staffId: '' },
    StaffRankingPage
  >('JSON', { list: [] }),
}
