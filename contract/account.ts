import type { AdminType } from './codes'
import { read, write, type Flag, type Id } from './base'

/** The store that a login works in. */
export interface StoreInfo {
  id: Id
  name: string
  /** Start of the business day, "HH:mm" or "HH:mm:ss". */
  setTime: string
  companyId: Id
  /** See `storeModels`. */
  storeModel: number
  /** By which time commissions are counted, see `timeBases`. */
  timeType?: Id
}

/** Whether an account gets push messages. Only `off` stops them; an account that has never chosen has 0. */
export const msgSwitches = { off: 1, on: 2 } as const

export const staffTypes = { manager: 1, technician: 2, waiter: 3, cashier: 4 } as const
export type StaffType = (typeof staffTypes)[keyof typeof staffTypes]

export interface StaffRecord {
  /** Job number. */
  cardNo: string
  name: string
  /** "0" female, anything else male. */
  sex: string
  deptName: string
  /** See `staffTypes`. */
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
  /** Set if the person is both staff and owner. */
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

/** The reply to a login, and to a switch of the role or the store. */
export interface LoginResult {
  adminType: AdminType
  token: string
  idSwitch: Flag
  /** Only for owners. */
  homeAppletUser?: HomeAppletUser
  defaultStore?: Id
  /** Only for staff. */
  storeInfo?: StoreInfo
  staffAppletUser?: StaffAccount
  /** Only after a switch of the store: when its business day begins. */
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

export const accountApi = {
  /** Sends a code by SMS. */
  'POST /api/sendMessage/checkCode': write<
    'nothing',
    { phone: string; checkCode: string; uuid: string },
    null
  >('FORM'),
  'POST /api/staffAppletUserLogin/unionLogin': write<
    'nothing',
    { clientType: string; phone: string; code: string },
    LoginResult
  >('JSON'),
  'GET /api/staffAppletUser/setUniCid': write<'nothing', { uniCid: string }, null>('FORM'),
  'POST /api/staffAppletUser/get': read<object, UserInfo>('FORM'),
  'POST /api/homeAppletUser/get': read<{ storeId: Id }, HomeAppletUser>('JSON QUERY'),
  /** Ends this login and returns one for the other role. */
  'GET /api/staffAppletUser/switchId': write<'nothing', object, LoginResult>('FORM'),
  'GET /api/staffAppletUser/setMsgSwitch': write<'nothing', { msgSwitch: number }, null>('FORM'),
  'GET /api/staffAppletUser/testPushMsg': write<'nothing', object, null>('JSON'),
  /** `ministerName`: what the store shows as its people's position; empty when it has no word of its own. */
  'GET /api/staffAppletUser/getSystemConfigValue': read<{ paramName: 'ministerName' }, string>('JSON'),
  'POST /api/staffAppletCommon/getAppletUserStoreList': read<object, StoreListItem[]>('JSON', []),
  /** The login also carries the new store's `setTime`. */
  'POST /api/staffAppletCommon/switchStore': write<'nothing', { storeId: Id }, LoginResult>('FORM'),
  'POST /api/staffAppletCommon/getList': read<
    { staffType: Id | null; status: Id | null; storeId?: Id },
    StaffEntry[]
  >('JSON', []),
}
