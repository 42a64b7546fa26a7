import { read, readOrEmpty, write, type Flag, type Id, type Sums } from './base'

/** The kinds of commissions. */
export const commissionKinds = {
  all: 0,
  clock: 1,
  reception: 2,
  sale: 3,
  card: 4,
  booking: 5,
  cleaning: 6,
  call: 7,
  reward: 8,
  punishment: 9,
} as const

/** Whether something counts for the day on which it was settled or entered. */
export const timeBases = { checkout: 1, entry: 2 } as const

/** Whether the store's payroll template or the staff member decides what their pages show. */
export const setTypes = { payroll: 1, own: 2 } as const

/** `checkOutType` of a card bill. */
export const cardBillKinds = { opening: 1, recharge: 2 } as const

/**
 * Each flag is 1 or 0. The last three say whether performance is stated after discounts, all others what is shown.
 */
export const displayFlags = [
  'clockShow',
  'clockStepShow',
  'saleShow',
  'cardShow',
  'cardStepShow',
  'receptionShow',
  'reservationShow',
  'cleanShow',
  'callShow',
  'baseShow',
  'rewardShow',
  'punishShow',
  'clockMoney',
  'saleMoney',
  'receptionMoney',
] as const
export type DisplayFlag = (typeof displayFlags)[number]

export type StaffSet = Partial<Record<DisplayFlag | 'id' | 'staffId' | 'storeId' | 'companyId', Id>>

/** These are sent with the saved flags, but the backend doesn't read them. */
export type SwitchStates = Partial<Record<`${DisplayFlag}Bool`, boolean>>

/** A store's payroll template: codes joined by commas. */
export type PayrollSet = Partial<
  Record<'clockCommission' | 'otherCommission' | 'basicCommission', string | null>
>

export interface CommissionSet {
  /** See `setTypes`. */
  setType?: Id
  payrollSet?: PayrollSet | null
  /** Absent until the staff member has saved settings of their own. */
  staffSet?: StaffSet | null
}

/** The staff member whose figures an owner asks for. Staff send none of it and get their own figures. */
export interface Employee {
  staffId?: Id
  storeId?: Id
  companyId?: Id
  setTime?: string
}

export interface CommissionFilters {
  /** Codes of `payStates`. Without them only settled bills count. */
  payStatus?: number[]
  searchName?: string
  /** The id of a service or of goods. */
  itemId?: Id | null
  clockType?: Id
  cardTypeId?: Id | null
}

/** `timeStart` equals `startTime`, and `timeEnd` equals `endTime`: the first and the last business date. */
export interface CommissionQuery extends CommissionFilters, Employee {
  /** See `commissionKinds`. */
  type: number
  /** See `timeBases`. */
  timeType: number
  timeStart: string
  timeEnd: string
  startTime: string
  endTime: string
  /** These two have no effect: all rows come at once. */
  offset?: number
  size?: number
}

/** `…Royalty` is pay. `…Money` is performance after discounts, `before…Money` before them. */
export type SumField =
  // Clocks of main items by their kind, those of minor items, and how many of them all were overtime.
  | 'lun'
  | 'dian'
  | 'jia'
  | 'yue'
  | 'min'
  | 'overtime'
  | `before${'Clock' | 'Reception' | 'Sale'}Money`
  | `${'clock' | 'reception' | 'sale' | 'card'}Money`
  | `${'consume' | 'overtime' | Counted}Royalty`
  | `${Counted}Number`
type Counted = 'reception' | 'sale' | 'card' | 'reservation' | 'clean' | 'call' | 'reward' | 'punish'

/** A figure may be text; a missing one counts as 0. Punishments are positive amounts. */
export type CommissionSum = Partial<Record<SumField, number | string | null>> & {
  /** Says by which time the figures are counted, as text. */
  statisticalTime?: string | null
}

/** Something that guests consumed, with the commissions that the staff member gets for it. */
export interface LineRecord {
  id: Id
  itemName: string
  number: number
  price: number
  serviceMoney: number
  clockType?: Id | null
  isOvertime?: Flag | null
  payStatus: number
  createTime: string
  payTime?: string | null
  checkoutCode?: string | null
  serialCode: string
  roomCode?: string | null
  roomName?: string | null
  handCode?: string | null
  technicianCode?: string | null
  saleCode?: string | null
  receptionCode?: string | null
  buyStartTime?: string | null
  buyEndTime?: string | null
  remark?: string | null
  consumeRoyalty?: number
  overtimeRoyalty?: number
  receptionRoyalty?: number
  saleRoyalty?: number
}

export interface CardRecord {
  id: Id
  /** See `cardBillKinds`. */
  checkOutType: Id
  typeName: string
  cardNo?: string | null
  billMoney: number
  giveMoney?: number | null
  royaltyMoney: number
  payStatus: number
  createTime: string
  payTime: string
  checkoutCode?: string | null
  /** The seller's job number. */
  staffNo: string
}

interface InRoom {
  roomCode?: string | null
  roomName?: string | null
  roomTypeName?: string | null
}
export type BookingRecord = InRoom & { reservationCommission: number; actualEndTime: string }
export type CleaningRecord = InRoom & { commission: number; startTime: string }
export type CallRecord = InRoom & {
  serviceName: string
  count: number
  commission: number
  handleTime: string
}
export interface RewardRecord {
  rewardTypeName: string
  /** A positive amount, for a punishment too. */
  rewardMoney?: number | null
  createTime: string
  /** The reason for it. */
  refuseRemark?: string | null
}

/** If all kinds were asked for, three lists have a longer name: see `reservationCommissionList`. */
export interface CommissionDetailGroup {
  clockList?: LineRecord[]
  receptionList?: LineRecord[]
  saleList?: LineRecord[]
  cardList?: CardRecord[]
  reservationList?: BookingRecord[]
  reservationCommissionList?: BookingRecord[]
  cleanList?: CleaningRecord[]
  cleanCommissionList?: CleaningRecord[]
  callList?: CallRecord[]
  callCommissionList?: CallRecord[]
  staffRewardList?: RewardRecord[]
  staffPunishList?: RewardRecord[]
  statisticalTime?: string
}

const noClocks = { lunClock: 0, dianClock: 0, jiaClock: 0, yueClock: 0, totalCommission: 0 } as const
/** Minor items count too. `totalCommission` includes `addCommission`, the pay for overtime. */
export interface ClockFigures extends Sums<typeof noClocks> {
  addCommission?: number | null
}
/** Performance before discounts, and after them. */
const noSales = { number: 0, achievement: 0, achievementDiscount: 0, totalCommission: 0 } as const
export type SaleFigures = Sums<typeof noSales>
const noCards = { cardMoney: 0, rechargeMoney: 0, totalCommission: 0 } as const
export type CardFigures = Sums<typeof noCards>
const noWork = { totalClock: noClocks, totalReception: noSales, totalSale: noSales, totalCard: noCards }

/** A category of the catalogue, with its entries. */
export type ByCategory<Figures> = Figures & {
  typeName: string
  detailList?: (Figures & { itemName: string })[]
}

/** The commissions on bills, by category. */
export interface CommissionSummary {
  /** The staff member's ranks in the store, by commission and by clocks; 0 without a rank. */
  commissionSort?: number | null
  clockSort?: number | null
  statisticalTime?: string
  clockList?: ByCategory<ClockFigures>[]
  receptionList?: ByCategory<SaleFigures>[]
  saleList?: ByCategory<SaleFigures>[]
  cardList?: (CardFigures & { typeName: string })[]
  totalClock: ClockFigures
  totalReception: SaleFigures
  totalSale: SaleFigures
  totalCard: CardFigures
}

interface CallFigures {
  count: number
  commission: number
}
export interface RewardFigures {
  typeName: string
  rewardTypeName: string
  rewardMoney: number
}

export interface CommissionBreakdown extends CommissionSummary {
  resRoomList?: { roomTypeName: string; reservationNum: number; reservationCommission: number }[]
  cleanList?: { roomTypeName: string; roomNum: number; bedNum: number; commission: number }[]
  callList?: (CallFigures & { typeName: string; list?: (CallFigures & { serviceName: string })[] })[]
  rewardList?: RewardFigures[]
  punishList?: RewardFigures[]
  totalSum?: Partial<
    Record<
      | `${'call' | 'resRoom'}${'Num' | 'Commission'}`
      | `clean${'RoomNum' | 'BedNum' | 'Commission'}`
      | `${'reward' | 'punish'}${'Num' | 'Money'}`,
      number
    >
  > | null
}

/** For the lists that come page by page. `type` is one of the first four `commissionKinds`, as text. */
export interface RecordQuery extends CommissionFilters {
  type: string
  timeStart: string
  timeEnd: string
  timeType?: number
}
type RecordPage = RecordQuery & { offset: number; size: number }

/** `lun` to `yue` count minor items too. `money` is the performance. */
export type RecordSum = CommissionSum & { number: number; money: number }

export const commissionsApi = {
  'GET /api/staffAppletCommission/getCommissionSet': readOrEmpty<Pick<Employee, 'staffId'>, CommissionSet>(
    'FORM',
  ),
  'POST /api/staffAppletCommission/staffCommissionSet': write<'nothing', StaffSet & SwitchStates, null>(
    'JSON',
  ),
  'POST /api/staffCommission/getCommissionDetailSum': readOrEmpty<CommissionQuery, CommissionSum>('JSON'),
  /** Returns a list of groups if all kinds are asked for, else one group. */
  'POST /api/staffCommission/getCommissionDetailList': read<
    CommissionQuery,
    CommissionDetailGroup[] | CommissionDetailGroup
  >('JSON'),
  'POST /api/staffCommission/getDetailRealAll': readOrEmpty<CommissionQuery, CommissionBreakdown>(
    'JSON',
    noWork,
  ),
  /** The extra commission that grows with the number of clocks. */
  'POST /api/staffAppletCommission/calculateTieredCommissionHeader': readOrEmpty<
    CommissionQuery,
    { clockStepCommission?: number | null }
  >('JSON'),
  /** The extra commission that grows with the sales of cards. */
  'POST /api/staffAppletCommission/getStepDetailSum': readOrEmpty<CommissionQuery, number>('JSON', 0),

  'POST /api/staffAppletCommission/getDetailReal': readOrEmpty<
    Pick<CommissionQuery, 'startTime' | 'endTime' | 'timeType'>,
    CommissionSummary
  >('JSON', noWork),
  'POST /api/staffAppletCommission/getDetailListPage': readOrEmpty<
    RecordPage,
    { offset?: number; list: LineRecord[] }
  >('JSON', { list: [] }),
  'POST /api/staffAppletCommission/getDetailList': readOrEmpty<
    RecordPage,
    { offset?: number; list: CardRecord[] }
  >('JSON', { list: [] }),
  'POST /api/staffAppletCommission/getDetailListPageSum': readOrEmpty<RecordQuery, RecordSum>('JSON', {
    number: 0,
    money: 0,
  }),
  'POST /api/staffAppletCommon/getGoodList': read<object, { id: Id; name: string }[]>('JSON', []),
  'POST /api/staffAppletCommon/getItemList': read<object, { id: Id; name: string }[]>('JSON', []),
}
