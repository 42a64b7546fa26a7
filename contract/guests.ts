import type { WaitEntry } from './rooms'
import type { Call, Id } from './index'

/** A booking of technicians. */
export interface Reservation {
  id: Id
  /** When the guests are expected, "YYYY-MM-DD HH:mm:ss". */
  comingTime: string
  /** Minutes that the technicians are held before and after it. */
  beforeTime: number
  keepTime: number
  people: string
  phone: string
  peopleNum: number
  itemId: Id | null
  itemName: string
  price: number
  round: number
  staffs: { staffId: Id; staffCode: string; staffName: string; storeId: Id }[]
  saleId: Id
  saleCode: string
  saleName: string
  receptionId: Id
  receptionCode: string
  receptionName: string
  createTime: string
}

export interface GuestsApi {
  /**
   * With `type` 1 the store's waiting guests, with `pageSelf` 1 only those whom the asking person has brought;
   * without it the guests who wait for the asking technician.
   */
  'POST /api/staffApplet/customerWait/getStaffWait': Call<
    { type?: number; pageSelf?: number; roomCode?: string | null },
    WaitEntry[]
  >
  'POST /api/staffApplet/customerWait/getStaffWaitGroup': Call<object, { staffNum: number; allNum: number }>
  /** `staffId`: only bookings of this technician. `pageSelf` 1: only those that the asking person has taken. */
  'POST /api/staffApplet/reservation/page': Call<
    { pageSelf: number; nameOrPhone: string | null; status: number; staffId?: Id; orderType?: number },
    { list: Reservation[] }
  >
}
