import { read, readOrEmpty, type Id, type Sums } from './base'
import { noIncome } from './business'
import { countFlows, moneyFlows } from './members'

/** An amount or a count that comes as a number or as its text. */
export type Figure = number | string

/** A way to pay, and what came in by it. */
export interface MethodSum {
  paymentName: string
  paymentMoney: number
}

/** What somebody allowed guests not to pay. */
export interface GrantSum {
  name: string
  totalCount: number
  totalMoney: number
}

const noBusiness = {
  ...noIncome,
  /** The parts of `cashMoney`; the fourth is `reservationIncomeMoney`. */
  cashCardMoney: 0,
  cashRechargeMoney: 0,
  cashConsumptionMoney: 0,

  /** Guests who paid, and what each spent on average. */
  consumptionNumber: 0,
  averageConsumption: 0,
  /** What the settled bills came to before anything was taken off. */
  originalMoney: 0,
  freeMoney: 0,
  discountMoney: 0,
  zeroMoney: 0,
  quanItemMoney: 0,
  quanGoodsMoney: 0,
  detailCouponMoney: 0,
  /** Payments that don't count as business income. */
  noTurnoverBusinessMoney: 0,
  sumTotalClock: 0,

  /** The parts of `nonBusinessMoney`; the third is `reservationIncomeMoney`. */
  cardMoney: 0,
  rechargeMoney: 0,
  /** How many bills there were. */
  cardNumber: 0,
  rechargeNumber: 0,
  reservationNumber: 0,
  reservationIncomeMoney: 0,
  /** Gift money and the worth of the vouchers that were promised with the bills. */
  cardGive: 0,
  cardGiveQuanMoney: 0,
  rechargeGive: 0,
  rechargeGiveQuanMoney: 0,
  reservationMoney: 0,
  /** It may come negative. */
  reservationRefundMoney: 0,

  /** Members who are new, who recharged a card, and who paid with one. */
  cardUserNumber: 0,
  rechargeUserNumber: 0,
  consumptionCardCount: 0,
} as const

/** A store's business of a period: the four tabs of the business statistics and the patrol panel read from it. */
export interface BusinessDetail extends Sums<typeof noBusiness> {
  /** The time that the figures cover, as it is shown. */
  statisticalTime?: string
  /** Texts with their percent sign. */
  dianRate?: string
  jiaRate?: string
  bedRate?: string
  cashList?: MethodSum[]
  businessList?: MethodSum[]
  ignoreBusinessList?: MethodSum[]
  nonBusinessList?: MethodSum[]
  grantCountList?: GrantSum[]
}

/** The income of one business day; `createTime` begins with its date. */
export interface BusinessDayRow extends Pick<
  BusinessDetail,
  'turnoverBusinessMoney' | 'nonBusinessMoney' | 'cashMoney'
> {
  createTime: string | null
}

const noCommissions = {
  totalCommission: 0,
  zhuRoyalty: 0,
  minRoyalty: 0,
  receptCommission: 0,
  saleCommission: 0,
  cardCommission: 0,
} as const
/** What a store's staff earned on its bills. The total is the sum of the other five. */
export type StaffCommissionSum = Sums<typeof noCommissions>

/** A card sale or a recharge; see `cardBillKinds` for `checkOutType`. */
export interface CardSaleBill {
  checkoutCode: string
  createTime: string
  checkOutType: Id
  cardTypeName: string
  cardNo: string
  userName: string
  phone: string
  buyMoney: Figure
  realMoney: Figure
  totalGiveMoney: Figure | null
  /** The sellers' job numbers. */
  saleCode: string | null
  royaltyMoney: Figure
}

const noCardSales = {
  cardMoney: 0,
  cardNumber: 0,
  cardGive: 0,
  cardGiveQuan: 0,
  cardGiveQuanMoney: 0,
  rechargeMoney: 0,
  rechargeNumber: 0,
  rechargeGive: 0,
  rechargeGiveQuan: 0,
  rechargeGiveQuanMoney: 0,
} as const
/** The bills of a period together: income, their number, gift money, gift vouchers and what those are worth. */
export type CardSaleSummary = Sums<typeof noCardSales>

/** Which cards' changes are counted: by the store that sold the card, and by the one where it happened. */
export const cardScopes = { own: 0, ownHere: 1, ownElsewhere: 2, othersHere: 3, allHere: 4 } as const

/** The kinds of card changes that the member figures tell apart. */
export const cardChanges = { ...moneyFlows, deleted: 16, restored: 17 } as const
/** The same for coupons and vouchers. */
export const couponChanges = { ...countFlows, deleted: 10 } as const

/** All changes of one kind; what left the cards is negative. */
export interface CardChangeSum {
  /** See `cardChanges`. */
  type: Id
  realMoney: Figure | null
  giveMoney: Figure | null
}
export interface CouponChangeSum {
  /** See `couponChanges`. */
  sourceType: Id
  money: Figure
  number: Figure
}

/** What staff do to members' cards apart from selling and charging them. */
export const cardOperations = {
  replaced: 1,
  handedOver: 2,
  transferred: 3,
  writtenOff: 4,
  points: 5,
  vouchers: 6,
} as const
export interface CardOperationSum {
  /** See `cardOperations`. */
  type: Id
  number: Figure
  changeMoney: Figure | null
}

/** `integralScoreDel`: deleted and restored ones. */
const noPoints = { integralScore: 0, integralScoreOffset: 0, integralScoreDel: 0 } as const
export type PointsSum = Sums<typeof noPoints>

type Crossing = 'Recharge' | 'Consumption' | 'Transfer' | 'Deduct'
/** `our…`: this store's cards in other stores; `out…`: other stores' cards here. */
export type CrossStoreSum = Record<
  | `${'our' | 'out'}Store${Crossing}${'Real' | 'Give'}Money`
  | `${Uncapitalize<Crossing>}${'' | 'Cross'}Money`
  | 'settlementAmountRealBalance'
  | 'settlementAmountGiveBalance'
  | 'settlementBalance',
  Figure
>

/** An item or a kind of goods that was sold, before and after discounts; `saleRate` is in per cent. */
export interface SalesLine {
  itemName: string
  number: Figure | null
  foldingSale: Figure | null
  afterFoldingSale: Figure | null
  saleRate: Figure | null
}
export interface SalesCategory {
  typeName: string
  children?: SalesLine[] | null
}
export interface SalesStatistics {
  statisticalTime?: string
  itemList?: SalesCategory[] | null
  goodsList?: SalesCategory[] | null
}

/** The clocks of a staff member: main items by kind, all of them, and the small ones. */
export interface StaffClockRow {
  cardNo: string
  turnsClock: Figure
  chooseClock: Figure
  addClock: Figure
  appointmentClock: Figure
  count: Figure
  /** With one decimal: "0.0". */
  countSmall: string
}
export type StaffClockTotals = Partial<
  Record<'turnsClock' | 'chooseClock' | 'addClock' | 'appointmentClock' | 'minorCount', Figure | null>
>

type ItemClock = 'lunClock' | 'dianClock' | 'jiaClock' | 'yueClock' | 'overtimeCount'
/** A service item: its clocks, its guests, and what it brought. */
export interface ItemClockRow extends Record<ItemClock, Figure> {
  name: string
  /** Members, group-buy guests, walk-in guests. */
  typeList: { number: Figure }[]
  saleDiscountMoney: Figure | null
  cost: Figure
  profit: Figure
  totalRoyalty: Figure | null
  /** In per cent. */
  rate: Figure
}
export type ItemClockTotals = Partial<Record<ItemClock, Figure | null>>

/** A way in which guests pay a platform beforehand. */
export interface GroupBuyType {
  id: Id
  typeName: string
}
/** The guests of an hour, by how their bills were paid. */
export interface IntervalFlow {
  /** The first five characters are its name, "19:00". */
  interval: string | null
  /** Hand tags that were issued. */
  handCounts?: number
  firstClockCounts: number
  sanCounts: number
  tuanCounts: number
  huiCounts: number
  totalCounts?: number
  groupTypeList?: { groupTypeId: Id; groupTypeName?: string; number: number }[] | null
}

/** Both ends of the period are `timeStart` and `timeEnd`; most requests name them `startTime` and `endTime`, too. */
export interface DetailQuery {
  storeId: Id
  timeStart: string
  timeEnd: string
  startTime?: string
  endTime?: string
}
/** See `cardScopes`. */
type MemberQuery = DetailQuery & { queryType: number }

/** Times here are date-times. `wordState` 0: without staff who have left. */
interface ClockQuery {
  storeId: Id
  startTime: string
  endTime: string
  setTime: string
  selectType: 0
  wordState: 0
}
type ClockPage = ClockQuery & { offset: number; size: number }

export const reportsApi = {
  'POST /api/homeAppleBusinessStatistics/getDetail': readOrEmpty<DetailQuery, BusinessDetail>(
    'JSON',
    noBusiness,
  ),
  'POST /api/homeAppleBusinessStatistics/getPage': readOrEmpty<
    { storeId: Id; timeStart: string; timeEnd: string; type: 0; homeApplet: true },
    { list: BusinessDayRow[]; total: number }
  >('JSON', { list: [], total: 0 }),
  /** `timeType` 1: by the time of checkout. */
  'POST /api/commissionDaily/getPageSumNew': readOrEmpty<
    { storeId: Id; startTime: string; endTime: string; timeType: 1 },
    StaffCommissionSum
  >('JSON', noCommissions),

  'POST /api/homeAppleBusinessStatistics/getCardCheckoutSum': readOrEmpty<
    { storeId: Id; timeStart: string; timeEnd: string },
    CardSaleSummary
  >('JSON', noCardSales),
  'POST /api/reportForm/getCardCheckoutList': readOrEmpty<
    {
      checkOutType: Id
      storeId: Id
      startTime: string
      endTime: string
      setTime: string
      offset: number
      size: number
    },
    { list: CardSaleBill[]; total: number }
  >('JSON', { list: [], total: 0 }),

  /** Above 0: the store has cards that are good in other stores, too. */
  'GET /api/homeAppleMemberCard/getChain': readOrEmpty<{ storeId: Id }, number>('FORM', 0),
  'POST /api/homeAppleMemberCard/getUserSumByType': read<MemberQuery, CardChangeSum[]>('JSON', []),
  /** A list of one. */
  'POST /api/homeAppleMemberCard/getCrossStorePage': read<MemberQuery, CrossStoreSum[]>('JSON', []),
  'POST /api/homeAppleMemberCard/getByType': read<MemberQuery, CardOperationSum[]>('JSON', []),
  'POST /api/homeAppleMemberCard/getIntegralSumByType': readOrEmpty<MemberQuery, PointsSum>('JSON', noPoints),
  /** Gift money that will be credited later in the running business day. */
  'POST /api/homeAppleMemberCard/getTimerMoney': readOrEmpty<MemberQuery, { timerMoney?: Figure | null }>(
    'JSON',
  ),
  'POST /api/homeAppleMemberCard/getQuanSumByType': read<MemberQuery, CouponChangeSum[]>('JSON', []),

  'POST /api/homeAppleBusinessStatistics/salesStatisticsCombine': readOrEmpty<
    { storeId: Id; timeStart: string; timeEnd: string; setTime: string; payStatus: [1]; selectType: '0' },
    SalesStatistics
  >('JSON'),

  'POST /api/homeAppletStaffStatistics/getPage': readOrEmpty<ClockPage, { list: StaffClockRow[] }>('JSON', {
    list: [],
  }),
  'POST /api/homeAppletStaffStatistics/getStaffCountInfo': readOrEmpty<ClockQuery, StaffClockTotals>('JSON'),
  'POST /api/homeAppleBusinessStatistics/getItemPage': readOrEmpty<ClockPage, { list: ItemClockRow[] }>(
    'JSON',
    {
      list: [{ typeList: [] }],
    },
  ),
  'POST /api/homeAppleBusinessStatistics/getItemPageSum': readOrEmpty<ClockQuery, ItemClockTotals>('JSON'),

  'POST /api/homeAppleBusinessStatistics/getIntervalFlow': read<
    { storeId: Id; startTime: string; endTime: string },
    IntervalFlow[]
  >('JSON', []),
  'GET /api/homeAppleBusinessStatistics/getGroupTypeList': read<{ storeId: Id }, GroupBuyType[]>('FORM', []),
}
