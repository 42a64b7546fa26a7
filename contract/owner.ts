import { read, readOrEmpty, write, type Flag, type Id } from './base'
import type { StoreSettings } from './workbench'

/** The reports and tools that an account can be permitted for the stores of a company. 6 isn't in use. */
export const reportCodes = {
  businessStatistics: 2,
  dailySummary: 3,
  salesTable: 4,
  clocksOfStaff: 5,
  commissionRanking: 7,
  clockRanking: 8,
  receptionRanking: 9,
  salesRanking: 10,
  cardSalesRanking: 11,
  cardNetWorth: 12,
  cardNetWorthTrend: 13,
  clocksOfItems: 14,
  closeStore: 15,
  clearData: 16,
  memberRanking: 17,
  sensitiveLog: 18,
  dataShare: 19,
  memberSearch: 20,
  roomTest: 21,
  boards: 22,
  handTags: 23,
  passengerFlow: 24,
} as const
export type ReportCode = (typeof reportCodes)[keyof typeof reportCodes]

/** How the income that counts towards a store's target is summed up. */
export const incomeTypes = { billsReceived: 0, cashFlow: 1 } as const

/** A store's income of a period, in yuan. */
export interface StoreIncome {
  cashMoney: Id
  turnoverBusinessMoney: Id
  nonBusinessMoney: Id
}

/** One of the owner's stores, with its income and its target of this month. */
export interface StoreTotal extends StoreIncome {
  id: Id
  name: string
  companyId: Id
  companyName: string
  companyCode: string
  /** Start of the business day, "HH:mm" or "HH:mm:ss". */
  setTime: string
  /** See `storeModels`. As text: only "0" is a store with hand tags. */
  storeModel: string
  /** `statisticsType` 1: commissions count by the time of checkout, else of entry. */
  configPO?: { statisticsType: Id } | null
  /** One of `incomeTypes`; absent where nobody has chosen yet. */
  incomeType?: Id | null
  /** Above 0 when a target is set. */
  targetMoney?: Id | null
  /** How much of the target is reached, in per cent. It may pass 100, and is absent without a target. */
  percentage?: Id | null
  dataRatioFlag?: Flag | null
  /** The store can be switched between the working and the learning mode. */
  isSync?: Flag | null
}

export interface HomeTotalIncome {
  /** In the backend's order: the stores of one company may stand apart. */
  storeTotal: StoreTotal[]
  total: { money: Id; targetMoney?: Id | null; percentage?: Id | null }
  /** The account administers a company, and with it its members. */
  showAdmin: Flag
}

/** One of the owner's stores, with its income of a calendar date. */
export interface StoreToday extends StoreIncome {
  id: Id
  name: string
  companyName: string
  setTime: string
}

/** A member of an owners' company, or somebody who asks to become one. */
export interface AccountMember {
  id: Id
  name: string
  phone: string
  /** Administers the company. */
  isAdmin: Flag
  companyId: Id
  companyCode: string
  /** Codes joined by commas, see `reportCodes`. */
  reportFormType?: string | null
  /** Ids joined by commas. */
  storeIds?: string | null
}

export interface AccountCompany {
  companyName: string
  companyCode: string
  /** How many people are in it. */
  count: Id
  /** Its members, the administrator first. */
  auditedList: AccountMember[]
  /** Those who wait for an answer. */
  auditList: AccountMember[]
}

export const verdicts = { approved: 1, refused: 2 } as const

/** What a member may see, as it is read and saved. */
export interface MemberScope {
  id: Id
  name: string
  phone: string
  storeIds: string | null
  /** One of `verdicts`; something else while the person waits. */
  isExamine: Id | null
  reportFormType: string | null
}

export interface JoinRequest {
  name: string
  phone: string
  code: string
  companyCode: string
  jsCode: string
  isSubscribe: number
}

export const ownerApi = {
  'POST /api/reportForm/homeTotalIncome': readOrEmpty<object, HomeTotalIncome>('JSON', {
    storeTotal: [],
    total: { money: 0 },
  }),
  /** `time` is a date without leading zeros. */
  'POST /api/reportForm/homeTotalIncomeForToday': readOrEmpty<
    { time: string },
    { storeInfoVOS: StoreToday[]; totalCashMoney: Id }
  >('JSON', { storeInfoVOS: [], totalCashMoney: 0 }),
  /** An empty or a zero target is none. One that can't be accepted refuses all of them. */
  'POST /api/homeAppletStoreManage/setTargetMoneyBatch': write<
    'record',
    { companyId: Id; incomeType: Id; storeList: { storeId: Id; targetMoney: string }[] },
    null
  >('JSON'),

  'POST /api/homeApplet/room/getByStore': readOrEmpty<{ storeId: Id }, Partial<StoreSettings>>('FORM'),
  /** `jumpUrlSet`: text of codes; with 7 or 8 in it the store takes money for bookings. */
  'GET /api/homeApplet/room/getMerchantConfigInfo': readOrEmpty<
    { storeId: Id },
    { jumpUrlSet: string | null }
  >('FORM'),

  /** `phone` is the account's own. */
  'POST /api/homeAppletUser/updateDefaultStore': write<'nothing', { phone: string; defaultStore: Id }, null>(
    'FORM',
  ),
  /** Asked before a store's pages are opened: `type` 999. */
  'POST /api/homeAppletUser/addPushNum': write<'nothing', { type: number }, null>('FORM'),
  /** Sends a test message to these rooms; to every room when `ids` is empty. */
  'POST /api/homeAppletUser/sendRemind': write<'nothing', { ids: string; storeId: Id }, null>('JSON'),

  /** How many people wait for the administrator's answer. */
  'GET /api/homeAppletUser/getAuditCount': readOrEmpty<object, number>('FORM', 0),
  'GET /api/homeAppletUser/getDetailList': read<object, AccountCompany[]>('FORM', [
    { auditedList: [], auditList: [] },
  ]),
  'GET /api/homeAppletUser/getStoresList': read<{ companyId: Id }, { id: Id; name: string }[]>('FORM', []),
  'GET /api/homeAppletUser/getInfo': read<{ id: Id }, MemberScope>('FORM'),
  /** Saves stores, codes and verdict. The lists say the same as the texts. */
  'POST /api/homeAppletUser/update': write<
    'record',
    MemberScope & { storeIdsArray: string[]; useReportFormType: string[] },
    null
  >('JSON'),
  'GET /api/homeAppletUser/delete': write<'nothing', { id: Id }, null>('FORM'),
  'GET /api/homeAppletUser/testHomePushMsg': write<'nothing', object, null>('JSON'),
  /** Asks to become a member of a company; nobody needs a login for it. */
  'POST /api/homeAppletUserLogin/wxCreate': write<'nothing', JoinRequest, null>('JSON'),
}
