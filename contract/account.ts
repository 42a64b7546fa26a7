import type { AdminType } from './codes'
import type { Call, Flag, Id } from './base'

/** The store that a login works in. */
export interface StoreInfo {
  id: Id
  name: string
  /** Start of the business day, "HH:mm" or "HH:mm:ss". */
  setTime: string
  companyId: Id
  /** 0 hand-tag store, 1 rooms only, 2 rooms with room cards. */
  storeModel: number
  /** What a commission counts for: 1 the time of checkout, 2 of entry. */
  timeType?: Id
}

/** Only `off` keeps push messages away; an account that never chose has 0. */
export const msgSwitches = { off: 1, on: 2 } as const

export interface StaffRecord {
  /** Job number. */
  cardNo: string
  name: string
  /** "0" female, anything else male. */
  sex: string
  deptName: string
  /** "1" manager, "2" technician, "3" waiter, "4" cashier. */
  staffType: string
  headPortrait: string
  entryTime: string
  phone: string
  /** See `msgSwitches`. */
  msgSwitch: number
}

/** The signed-in staff member. */
export interface UserInfo {
  staffId: Id
  storeId: Id
  /** Holds both roles. */
  idSwitch: Flag
  storeInfo: StoreInfo
  staffPO: StaffRecord
}

/** A staff member's account as a login knows it. Only a store switch also brings what `UserInfo` holds. */
export interface StaffAccount extends Partial<Omit<UserInfo, 'staffPO'>> {
  id: Id
  /** `salary`: the base salary. */
  staffPO: Partial<StaffRecord> & { salary?: number | string | null }
}

/** The signed-in owner. */
export interface HomeAppletUser {
  id: Id
  name: string
  phone: string
  companyName: string
  /** Absent while the account has no store. */
  defaultStore?: Id
  idSwitch: Flag
  msgSwitch: number
  /** Permitted reports, codes joined by commas. */
  reportFormType: string
  openId: string
}

/** What login, role switch and store switch answer. */
export interface LoginResult {
  adminType: AdminType
  token: string
  idSwitch: Flag
  /** Owner. */
  homeAppletUser?: HomeAppletUser
  defaultStore?: Id
  /** Staff. */
  storeInfo?: StoreInfo
  staffAppletUser?: StaffAccount
  /** Store switch: the new store's business-day start. */
  setTime?: string
}

/** A store of a staff account. */
export interface StoreListItem {
  id: Id
  name: string
  address: string
  tel: string
  /** Host and path, with or without scheme. */
  mainPicture: string | null
}

/** A staff member in pick lists. */
export interface StaffEntry {
  id: Id
  name: string
  cardNo: string
  sex: string
  staffType: string
  status: Id
  storeId: Id
  groupId?: Id
}

export interface AccountApi {
  'POST /api/sendMessage/checkCode': Call<{ phone: string; checkCode: string; uuid: string }, null>
  'POST /api/staffAppletUserLogin/unionLogin': Call<
    { clientType: string; phone: string; code: string },
    LoginResult
  >
  'GET /api/staffAppletUser/setUniCid': Call<{ uniCid: string }, null>
  'POST /api/staffAppletUser/get': Call<object, UserInfo>
  'POST /api/homeAppletUser/get': Call<{ storeId?: Id }, HomeAppletUser>
  /** Ends this login, and answers one of the other role. */
  'GET /api/staffAppletUser/switchId': Call<object, LoginResult>
  'GET /api/staffAppletUser/setMsgSwitch': Call<{ msgSwitch: number }, null>
  'GET /api/staffAppletUser/testPushMsg': Call<object, null>
  /** `ministerName`: what the store shows as its people's position; empty when it has no word of its own. */
  'GET /api/staffAppletUser/getSystemConfigValue': Call<{ paramName: 'ministerName' }, string>
  'POST /api/staffAppletCommon/getAppletUserStoreList': Call<object, StoreListItem[]>
  /** The login also carries the new store's `setTime`. */
  'POST /api/staffAppletCommon/switchStore': Call<{ storeId: Id }, LoginResult>
  'POST /api/staffAppletCommon/getList': Call<
    { staffType: Id | null; status: Id | null; storeId?: Id },
    StaffEntry[]
  >
}
