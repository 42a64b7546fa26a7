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
  timeType: number
}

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
  /** 1: push messages are turned off. */
  msgSwitch: number
  /** Base salary. */
  salary: number
}

/** The signed-in staff member. */
export interface UserInfo {
  id: Id
  staffId: Id
  storeId: Id
  /** Holds both roles. */
  idSwitch: Flag
  storeInfo: StoreInfo
  staffPO: StaffRecord
}

/** The signed-in owner. */
export interface HomeAppletUser {
  id: Id
  name: string
  phone: string
  companyName: string
  defaultStore: Id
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
  staffAppletUser?: UserInfo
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
  'POST /api/staffAppletUser/switchId': Call<object, LoginResult>
  'POST /api/staffAppletCommon/getAppletUserStoreList': Call<object, StoreListItem[]>
  /** The login also carries the new store's `setTime`. */
  'POST /api/staffAppletCommon/switchStore': Call<{ storeId: Id }, LoginResult>
  'POST /api/staffAppletCommon/getList': Call<{ staffType: Id | null; status: Id | null }, StaffEntry[]>
}
