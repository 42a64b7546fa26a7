import { read, type Flag, type Id } from './base'

/** A store's bills and guests in a period; amounts in yuan. */
export interface BusinessStatement {
  card: { money: number }
  recharge: { money: number }
  /** `buyMoney` is what the same consumption cost before discounts. */
  consumption: { money: number; buyMoney: number }
  /** What guests consumed and haven't paid for yet, in the period and before it. */
  unConsumption: {
    unConsumptionMoney: number
    unHistoryConsumptionMoney: number
    zunTotalClock: number
    zunHistoryTotalClock: number
  }
  reservationIncomeMoney: number
  totalIncome: number
  /** Settled main items. */
  consumptionItemNumber: number
  waitCount: number
  reservationCount: number
  sendCardCount: number
  endCardCount: number
  refundCardCount: number
  /** The store counts its guests by hand tags. */
  showCardCount: Flag
  passengerFlow: number
}

/** Income and settled clocks of a period. */
export interface DetailCombine {
  cashMoney: number
  turnoverBusinessMoney: number
  nonBusinessMoney: number
  totalClock: number
  smallTotalClock: number
  /** Main items by clock kind: rotation, requested, added, booked. */
  lunNumber: number
  dianNumber: number
  jiaNumber: number
  yueNumber: number
}

/** Hand tags of the business day: issued, settled, returned without consumption. */
export type HandSum = Pick<BusinessStatement, 'sendCardCount' | 'endCardCount' | 'refundCardCount'>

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
export interface PassengerFlowSettings extends CompanyConfig {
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
  'POST /api/reportForm/getBusinessStatement': read<
    { storeId: Id; startTime: string; endTime: string; setTime: string },
    BusinessStatement
  >('JSON'),
  'POST /api/businessStatistics/getDetailCombine': read<
    { storeId: Id; timeStart: string; timeEnd: string },
    DetailCombine
  >('JSON'),
  'GET /api/staffApplet/hand/getTodayHandSum': read<{ storeId: Id }, HandSum>('JSON'),
  'GET /api/cicCompany/getByConfig': read<{ companyId: Id }, CompanyConfig & SettlementTerms>('FORM'),
  /** `timeType` 1: by the time of checkout. */
  'POST /api/staffCommission/getPage': read<SalesRankPage, { list: SalesRank[]; total: number }>('JSON', {
    list: [],
  }),
  /** The same for owners alone. */
  'POST /api/homeAppletCommission/getPage': read<SalesRankPage, { list: SalesRank[]; total: number }>(
    'JSON',
    { list: [] },
  ),
  'POST /api/homeAppletCommission/getPageStaffStatistics': read<
    RankPage & { selectType: string; startTime: string; endTime: string },
    { list: ClockRank[]; total: number }
  >('JSON', { list: [] }),
}
