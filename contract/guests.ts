import type { Call, Id } from './base'

/** A guest who waits for a technician. */
export interface WaitEntry {
  id: Id
  roomId: Id
  roomCode: string
  roomName: string
  /** 1 to 6, see `clockKinds`. */
  clockType: number
  /** Of a rotation clock: 0 a woman is wanted, 1 a man, else either. */
  sex: number
  /** The technician that the guest waits for. */
  staffCode: string
  /** The technician set aside for the guest. */
  preStaffCode: string
  itemName: string
  price: number
  round: number
  transferTime: string
  waitTime: string
  /** Minutes waited. */
  waitTimeNum: number
  saleCode: string
  estimateType: number
  estimateTime: string
  /** Minutes still to wait; negative when the technician is overdue. */
  estimateTimeNum: number
}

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
  /** `pageSelf` "1": only guests whom the asking person has brought. */
  'POST /api/staffApplet/customerWait/pageWait': Call<
    { roomCode: string | null; pageSelf: string },
    WaitEntry[]
  >
  'POST /api/staffApplet/customerWait/pageWaitCount': Call<{ roomCode: string; pageSelf: string }, number>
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
