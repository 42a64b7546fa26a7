import { read, readOrEmpty, write, type Id } from './base'

export interface BookedStaff {
  staffId: Id
  /** Job number. */
  staffCode: string | null
  staffName: string
  storeId: Id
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
  /** A backend may keep it as a number. */
  phone: Id | null
  peopleNum: number
  itemId: Id | null
  itemName: string
  price: number
  round: number
  staffs: BookedStaff[]
  saleId: Id
  saleCode: string
  saleName: string
  receptionId: Id
  receptionCode: string
  receptionName: string
  createTime: string
}

/** A new booking. The backend goes by the ids: names and codes may be empty. */
export interface RegisterForm extends Pick<
  Reservation,
  'itemId' | 'peopleNum' | 'comingTime' | 'beforeTime' | 'keepTime' | 'saleId' | 'staffs'
> {
  people: string | null
  phone: string | null
  saleName?: string
  saleCode?: string
}

/**
 * The guests of a booking have come. `staffs`, `itemId` and `roomId` are chosen; the rest is as a rule the booking's.
 */
export interface CustomerIn extends Pick<
  Reservation,
  'id' | 'peopleNum' | 'receptionCode' | 'receptionId' | 'saleCode' | 'saleId' | 'staffs'
> {
  itemId: Id
  roomId: Id
  roomCode: string
  handCodeString: string
  roomCardCode: string
}

export interface ListedRoom {
  id: Id
  roomCode: string
  roomName: string
  bedNumber: number
}

/** The `status` of a booking. */
export const bookingStates = { expected: 0, arrived: 1, cancelled: 2 } as const

export const bookingsApi = {
  /**
   * `staffId`: only bookings of this technician. `pageSelf` 1: only those that the asking person has sold or taken.
   */
  'POST /api/staffApplet/reservation/page': readOrEmpty<
    { pageSelf: number; nameOrPhone: string | null; status: number; staffId?: Id; orderType?: number },
    { list: Reservation[] }
  >('JSON', { list: [{ staffs: [] }] }),
  /** The technician's next booking. */
  'POST /api/staffApplet/reservation/getReservationByStaffId': read<{ staffId: Id }, Reservation | null>(
    'FORM',
    { staffs: [] },
  ),
  /** Minutes. A store may have set neither, or only one of them. */
  'POST /api/staffApplet/room/getReservationConfig': readOrEmpty<
    object,
    { defaultReservationBeforeTime?: number | null; defaultReservationKeepTime?: number | null }
  >('FORM'),
  /** The rooms in these `roomStates`; without them, all. */
  'POST /api/staffAppletCommon/getRoomList': read<{ roomStatusArray?: number[] }, ListedRoom[]>('JSON', []),

  'POST /api/staffApplet/reservation/create': write<'nothing', RegisterForm, null>('JSON'),
  'POST /api/staffApplet/reservation/update': write<'record', { id: Id; keepTime: number }, null>('JSON'),
  'POST /api/staffApplet/reservation/cancelReservation': write<'nothing', { id: Id }, null>('FORM'),
  'POST /api/staffApplet/reservation/customerIn': write<'room', CustomerIn, null>('JSON'),
}
