import type { AppVersion, SettlementTerms, StoreMode, StoreSettings } from '@contract'

export interface Company {
  id: number
  name: string
  /** The code that stands in invitations. */
  code: string
  /** 1: room stores count passenger flow with added clocks. */
  roomFlow: number
  /** 1: hand-tag stores count passenger flow by hand tags. */
  handFlow: number
  settlement: SettlementTerms
  /** Text of codes; with 7 or 8 in it the stores take money for bookings. */
  jumpUrlSet: string
}

export interface Store {
  id: number
  companyId: number
  name: string
  address: string
  tel: string
  mainPicture: string | null
  /** Its owner hasn't closed it. */
  isOpen: boolean
  /** Its owner may switch it between business and practice. */
  isSync: boolean
  mode: StoreMode
  setTime: string
  /** See `storeModels`. */
  storeModel: number
  /** What is asked when a suspension ends. 0: a place in the queue; 1: how many rotations have passed. */
  bellsType: number
  /** For how long a new booking holds its technicians before and after the arrival, unless it says otherwise. */
  booking: { beforeMinutes: number; keepMinutes: number }
  /** The store's own word for its people's position. */
  ministerName?: string
  settings: Partial<StoreSettings>
  /** What the store is to earn in a month; 0 without a target. */
  targetMoney: number
  /** See `incomeTypes`. */
  incomeType: number
}

export const storeRecords = () => ({
  companies: [] as Company[],
  stores: [] as Store[],
  /** The latest published version of the app. */
  release: { ver: '1.0.0', downloadLink: '', updateContentList: [], updateType: 1 } as AppVersion,
})
