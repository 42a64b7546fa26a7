import { readOrEmpty, type Flag, type Id, type Sums } from './base'

const noBills = {
  card: { money: 0 },
  recharge: { money: 0 },
  /** `buyMoney` is what the same consumption cost before discounts. */
  consumption: { money: 0, buyMoney: 0 },
  /** What guests consumed and haven't paid for yet, in the period and before it. */
  unConsumption: {
    unConsumptionMoney: 0,
    unHistoryConsumptionMoney: 0,
    zunTotalClock: 0,
    zunHistoryTotalClock: 0,
  },
  reservationIncomeMoney: 0,
  totalIncome: 0,
  /** Settled main items. */
  consumptionItemNumber: 0,
  waitCount: 0,
  reservationCount: 0,
  sendCardCount: 0,
  endCardCount: 0,
  refundCardCount: 0,
  passengerFlow: 0,
} as const
/** A store's bills and guests in a period; amounts in yuan. */
export interface BusinessStatement extends Sums<typeof noBills> {
  /** The store counts its guests by hand tags. */
  showCardCount: Flag
}

export const noIncome = {
  cashMoney: 0,
  turnoverBusinessMoney: 0,
  nonBusinessMoney: 0,
  totalClock: 0,
  smallTotalClock: 0,
  /** Main items by clock kind: rotation, requested, added, booked. */
  lunNumber: 0,
  dianNumber: 0,
  jiaNumber: 0,
  yueNumber: 0,
} as const
/** Income and settled clocks of a period. */
export type DetailCombine = Sums<typeof noIncome>

const noTagsIssued = { sendCardCount: 0, endCardCount: 0, refundCardCount: 0 } as const
/** Hand tags of the business day: issued, settled, returned without consumption. */
export type HandSum = Sums<typeof noTagsIssued>

export interface CompanyConfig {
  /** Guests are counted by main items with added clocks, else without them. */
  roomFlow: Flag
  /** Hand-tag stores count their guests by hand tags. */
  handFlow: Flag
}

/**
 * How a company's stores settle what the cards of one do in another: so many per cent of every amount, and whether
 * principal and gift money are stated apart.
 */
export interface SettlementTerms {
  isGivePrincipalGold: Flag
  topUpProportion: Id
  consumptionRatio: Id
  crossTransferRatio: Id
  crossDeductRatio: Id
}

/** Settings of the passenger-flow card. */
export interface PassengerFlowSettings extends Partial<CompanyConfig> {
  storeModel: Id
}

/** A staff member in a ranking. */
export interface StaffRank {
  cardNo: string
  /** Set if the person has left the store. */
  wordState: Flag
}
export interface SalesRank extends StaffRank {
  /** Cards sold and recharged. */
  cardNumber: number
  cardMoney: number
  saleNumber: number
  saleMoney: number
}
export interface ClockRank extends StaffRank {
  /** Main items and small items. */
  count: Id | null
  countSmall: Id | null
}

/** What a sales ranking goes by. */
export const rankBy = { sales: 7, cards: 8 } as const

interface RankPage {
  storeId: Id
  /** 1: the largest first. */
  order: number
  orderType: number
  offset: number
  size: number
}

type SalesRankPage = RankPage & { timeType: number; timeStart: string; timeEnd: string }

export const businessApi = {
  'POST /api/reportForm/getBusinessStatement': readOrEmpty<
    { storeId: Id; startTime: string; endTime: string; setTime: string },
    BusinessStatement
  >('JSON', noBills),
  'POST /api/businessStatistics/getDetailCombine': readOrEmpty<
    { storeId: Id; timeStart: string; timeEnd: string },
    DetailCombine
  >('JSON', noIncome),
  'GET /api/staffApplet/hand/getTodayHandSum': readOrEmpty<{ storeId: Id }, HandSum>('JSON', noTagsIssued),
  'GET /api/cicCompany/getByConfig': readOrEmpty<{ companyId: Id }, Partial<CompanyConfig & SettlementTerms>>(
    'FORM',
  ),
  /** `timeType` 1: by the time of checkout. */
  'POST /api/staffCommission/getPage': readOrEmpty<SalesRankPage, { list: SalesRank[]; total: number }>(
    'JSON',
    { list: [], total: 0 },
  ),
  /** The same for owners alone. */
  'POST /api/homeAppletCommission/getPage': readOrEmpty<SalesRankPage, { list: SalesRank[]; total: number }>(
    'JSON',
    { list: [], total: 0 },
  ),
  'POST /api/homeAppletCommission/getPageStaffStatistics': readOrEmpty<
    RankPage & { selectType: string; startTime: string; endTime: string },
    { list: ClockRank[]; total: number }
  >('JSON', { list: [], total: 0 }),
}
