import { read, readOrEmpty, write, type Id } from './base'

/** A job of a page that runs on by itself: how far it has come, 0 to 100. */
export interface JobProgress {
  schedule: number | string
}

/** Somebody who sees all bills of a store, whatever its data share. */
export interface DataRatioUser {
  userId: Id
  userName: string
  userPhone: string
}

/** How much of a store's bills its accounts see in the reports. */
export interface DataRatioSetting {
  /** In per cent; 100 without one. */
  ratio?: number | string | null
  dataRatioUserList?: DataRatioUser[] | null
}

/** The latest job that worked a data share into a store's past. */
export interface HistoryProgress extends JobProgress {
  storeId: Id
  storeName: string
  date: string
  /** The job's number. */
  logNo: Id
}

export interface RoleAccount {
  userId: Id
  userName: string | null
  loginMobile: string | null
}

/** A role of a store, with the accounts that have it; somebody may have several roles. */
export interface RoleAccess {
  roleId: Id
  roleName: string
  userList: RoleAccount[]
}

/** The kinds of operations that an owner is to look at. */
export const abnormalKinds = {
  consumption: 1,
  cardSale: 2,
  transferIn: 3,
  moneyGift: 4,
  writeOff: 5,
  voucherGift: 6,
  voucherWriteOff: 7,
  suddenConsumption: 8,
  cardBillChanged: 9,
  phoneChanged: 10,
  consumptionSmsOff: 11,
  cardSmsOff: 12,
  checkSmsOff: 13,
  passwordCleared: 14,
  cardReturned: 15,
  billChanged: 16,
  billCommissionsChanged: 17,
  cardCommissionsChanged: 18,
  billDiscount: 19,
  freeBill: 20,
  freeItem: 21,
} as const

export interface AbnormalRecord {
  /** See `abnormalKinds`. */
  exceptionType: Id
  createTime: string
  /** Who did it. */
  createName?: string | null
  /** The member whom it concerns. */
  userName?: string | null
  userPhone?: string | null
  /** Their card's type, and its number. */
  typeName?: string | null
  cardNo?: string | null
  remark?: string | null
}

interface AbnormalSearch {
  storeId: Id
  /** Business days, "YYYY-MM-DD", both included. */
  startTime: string
  endTime: string
  /** See `abnormalKinds`; empty for all. */
  exceptionType: Id
  offset: number
  size: number
  orderType: 0
  userType: 1
  cardTypeId: ''
  companyId: ''
  deptId: ''
  staffId: ''
}

/** `billData` when the members' transaction histories are cleared as well. */
export const CLEAR_MEMBER_FLOWS = 8
/** `errCode` of a job that has failed. */
export const JOB_FAILED = 3
/** What a store is used for: its business, or practice. */
export const storeModes = { working: 0, learning: 1 } as const
export type StoreMode = (typeof storeModes)[keyof typeof storeModes]

export const storeAdminApi = {
  'POST /api/homeAppleMemberCard/pageRecord': readOrEmpty<
    AbnormalSearch,
    { list: AbnormalRecord[]; total: number }
  >('JSON', { list: [], total: 0 }),

  /** Null until something was saved. */
  'GET /api/homeAppletUser/getDataRatio': read<{ storeId: Id }, DataRatioSetting | null>('FORM'),
  'GET /api/homeAppletUser/getStoreRoleAccess': read<{ storeId: Id }, RoleAccess[]>('FORM', [
    { userList: [] },
  ]),
  /** Returns the number of the job that it started, if any. */
  'POST /api/homeAppletUser/updateDataRatio': write<
    'record',
    { storeId: Id; ratio: number; dataRatioUserList: DataRatioUser[]; handleHistory: boolean },
    Id | null
  >('JSON'),
  /**
   * With a store's id, its latest job; with a job's number, that job. A store's id followed by "read" says that its owner
   * has seen how the latest job ended.
   */
  'GET /api/homeAppletUser/getProgressBar/:subject': read<{ subject: Id }, HistoryProgress | null>('FORM'),

  'POST /api/homeAppletStoreManage/closeStore': write<'nothing', { storeId: Id; type: 0 }, null>('JSON'),
  /** Clears whole business days, both included; without a start, all since the store opened. Returns the job's id. */
  'POST /api/homeAppletStoreManage/clearStoreData': write<
    'nothing',
    { storeId: Id; billData: typeof CLEAR_MEMBER_FLOWS | null; startTime: string; endTime: string },
    Id
  >('JSON'),
  'GET /api/saas/store/getClearLog/:jobId': read<{ jobId: Id }, JobProgress>('FORM'),
  /** `storeId` holds ids joined by ",": all of them change, or none. */
  'POST /api/homeAppletStoreManage/storeToDemo': write<'nothing', { storeId: string; flag: StoreMode }, null>(
    'JSON',
  ),
}
