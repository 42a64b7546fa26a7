import { read, readOrEmpty, write, type Id } from './base'

/** What the expected wait of a guest depends on: one technician, or the rotation. `long` is a wait of any kind. */
export const waitEstimates = { technician: 1, rotation: 2, long: 3 } as const

/** A guest who waits for a technician. */
export interface WaitEntry {
  id: Id
  roomId: Id
  roomCode: string
  roomName: string
  /** 1 to 6, see `clockKinds`. */
  clockType: Id
  /** For a rotation clock: 0 if the guest wants a woman, 1 for a man, any other value for either. */
  sex: Id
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
  /** See `waitEstimates`. */
  estimateType: Id
  estimateTime: string
  /** Minutes still to wait; negative when the technician is overdue. */
  estimateTimeNum: number
}

export const guestsApi = {
  /** `pageSelf` "1": only guests whom the asking person has brought. */
  'POST /api/staffApplet/customerWait/pageWait': read<
    { roomCode: string | null; pageSelf: string },
    WaitEntry[]
  >('JSON', []),
  'POST /api/staffApplet/customerWait/pageWaitCount': readOrEmpty<
    { roomCode: string; pageSelf: string },
    number
  >('JSON', 0),
  /**
   * With `type` 1 the store's waiting guests, with `pageSelf` 1 only those whom the asking person has brought;
   * without it the guests who wait for the asking technician.
   */
  'POST /api/staffApplet/customerWait/getStaffWait': read<
    { type?: number; pageSelf?: number; roomCode?: string | null },
    WaitEntry[]
  >('JSON', []),
  'POST /api/staffApplet/customerWait/getStaffWaitGroup': readOrEmpty<
    object,
    { staffNum: number; allNum: number }
  >('JSON', { staffNum: 0, allNum: 0 }),
  'POST /api/staffApplet/customerWait/cancel': write<'nothing', { id: Id }, null>('FORM'),
}
