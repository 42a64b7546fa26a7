import { readOrEmpty, type Flag, type Id } from './base'
import type { Figure } from './reports'

/** What is on a store's cards at the end of a business day, and how that day changed it. */
export interface MemberWorthDay {
  /** "YYYY-MM-DD" */
  date: string | null
  balance: Figure
  principal: Figure
  giftMoney: Figure
  changePrincipal?: Figure | null
  changeGiftMoney?: Figure | null
}

const noCards = {
  realMoney: 0,
  giveMoney: 0,
  importBalance: 0,
  rechargeMoney: 0,
  rechargeGive: 0,
  consumptionMoney: 0,
  cardCount: 0,
} as const
/**
 * What is on a store's cards at the end of a period (`realMoney` was paid for, `giveMoney` was given), and what came to
 * them and went in it. All of it is positive.
 */
export type MemberCardSum = Record<keyof typeof noCards, Figure>

/** What members are ranked by. */
export const memberRankings = { visits: 1, consumption: 2, balance: 4, cardSales: 5 } as const
export type MemberRanking = (typeof memberRankings)[keyof typeof memberRankings]

export interface MemberRankRow {
  id: Id
  name: string
  phone: string
  times: Figure
  consumptionMoney: Figure
  /** What was paid for cards and recharges. */
  realMoney: Figure
  balance: Figure
  /** The row stands for several members, and for no place. */
  isTotal?: Flag | null
}

/** Something that staff did to a member's card, apart from selling and charging it. */
export interface MemberChangeRecord {
  /** See `cardOperations`. */
  type: Id
  createTime: string
  createName: string
  /** The card, or the one that a transfer took money from, and who held it until then. */
  cardNo?: string | null
  userName?: string | null
  /** The card that a transfer went to, and who holds it, or the other card, since. */
  toCardNo?: string | null
  toUserName?: string | null
  changeReal?: Figure | null
  changeGive?: Figure | null
  changeIntegral?: Figure | null
  remark?: string | null
}

/** Business dates, "YYYY-MM-DD", both included. */
interface WholePeriod {
  storeId: Id
  startTime: string
  endTime: string
  offset: number
  size: number
}

export const memberReportsApi = {
  'POST /api/homeAppleMemberWorth/getMemberWorthList': readOrEmpty<
    WholePeriod & { type: 0 },
    { list: MemberWorthDay[]; total: number }
  >('JSON', { list: [], total: 0 }),
  'POST /api/homeAppleMemberCard/pageSum': readOrEmpty<WholePeriod, MemberCardSum>('JSON', noCards),
  'POST /api/homeAppleMemberUser/getAnalysisPage': readOrEmpty<
    {
      storeId: Id | null
      startConsumptionTime: string
      endConsumptionTime: string
      /** See `memberRankings`. */
      orderName: MemberRanking
      orderType: 0
      /** See `timeBases`. */
      timeType: Id
      userType: 1
      offset: number
      size: number
      cardTypeId: ''
      companyId: ''
      deptId: ''
      staffId: ''
    },
    { list: MemberRankRow[]; total: number }
  >('JSON', { list: [], total: 0 }),
  /** Date-times, under both pairs of names. An empty `type` stands for all kinds. */
  'POST /api/homeAppleMemberCard/memberChangePage': readOrEmpty<
    {
      name: string
      type: Id
      storeId: Id
      timeStart: string
      startTime: string
      timeEnd: string
      endTime: string
      offset: number
      size: number
    },
    { list: MemberChangeRecord[]; total: number }
  >('JSON', { list: [], total: 0 }),
}
