import { read, readOrEmpty, same, write, type Flag, type Id } from './base'

/** A room's state. Board tiles carry the code as text, a room's detail as a number. */
export const roomStates = {
  free: 0,
  occupied: 1,
  toClean: 2,
  cleaning: 3,
  repair: 4,
  reserved: 5,
  /** The last service has ended; the guests are still to pay or to leave. */
  serviceOver: 6,
} as const

/** Guests are in the room, whether they are being served or not. */
export const hasGuests = ({ status }: { status: Id }) =>
  same(status, roomStates.occupied) || same(status, roomStates.serviceOver)

/** The names of the states in filters and lists. */
export const roomStateNames: Record<string, string> = {
  [roomStates.free]: '空闲',
  [roomStates.occupied]: '有客',
  [roomStates.toClean]: '待打扫',
  [roomStates.cleaning]: '打扫中',
  [roomStates.repair]: '待维修',
  [roomStates.reserved]: '预约',
  [roomStates.serviceOver]: '结账中',
}

export interface HandTag {
  id: Id
  handCode: string
}

/** A technician's clock in a room. */
export interface RoomWorkItem {
  /** The clock's id. */
  id: Id
  staffId: Id
  /** Job number. */
  cardNo: string
  name: string
  itemId: Id
  itemName: string
  /** "1" to "6", see `clockKinds`. */
  clockType: string
  /** The kind of a clock outside the rotation: "1", "3" or "6". */
  clockType1?: string | null
  /** See `serviceStates`. */
  serviceStatus: string
  /** Minutes left; negative when over time. */
  remainingTime: number
  /** The clocks by which it was extended. */
  addClockList?: RoomWorkItem[] | null
  isOvertime?: Flag | null
  handId?: Id | null
  handCode?: string | null
  saleId?: Id | null
  saleCardNo?: string | null
  price: number
  /** Minutes. */
  round?: number | null
  /** What an added clock costs and lasts. */
  plusPrice?: number | null
  plusRound?: number | null
}

/** Present while a room is billed by time. */
export interface RoomCostRecord {
  startTime: string
}

/** For whom a room is held. A tile names who receives them by job number, the room's detail by id. */
export interface RoomBooking {
  /** "YYYY-MM-DD HH:mm" */
  endTime: string
  saleId: Id
}

/** A room as the boards show it, in replies and in live frames. Its codes are text. */
export interface RoomTile {
  id: Id
  code: string
  name: string
  /** See `roomStates`. */
  status: string
  /** "1" while a checkout holds the room, else "0". */
  isOpen: string
  /** 1 while the guests are resting, else 0. */
  guestRest: Id
  /** Nothing more is to be paid before the guests leave. */
  isPre: Flag
  /** The room's bill, paid or not. */
  paidMoney: number
  /** The room is billed by time, for `costTime` minutes so far. */
  isCost: boolean
  costTime?: number | null
  roomCostRecordPO?: RoomCostRecord | null
  /** The number of guests. */
  roomNumber: number
  bedNumber: number
  /** Present if the room is joined with others for one party. */
  guestRoomVO?: { roomCode: string; roomName: string; linkRoomIndex: number } | null
  /**
   * The number of open calls. The tile shows one: for a waiter if `isCallWaiter` is set, else for tea; `callTime`
   * minutes old.
   */
  callNum: number
  isCallWaiter?: Flag | null
  callTime?: number | null
  /** What the guests are waiting for. */
  waitInfo?: string | null
  /** Minutes since the room was opened, as long as no technician is arranged. */
  waitArrangeTime?: number | null
  /** For how many minutes the guests have rested, the service has been over, or the checkout has run. */
  date?: Id | null
  /** Minutes of service left; negative when over time. */
  leaveTime?: number | null
  /** If it is `serviceOver`, the tile doesn't show the service time. */
  roomStatus?: Id | null
  remark?: string | null
  roomCardNumber?: string[] | null
  handList?: HandTag[] | null
  /** The technicians' clocks in the room. */
  staffList?: RoomWorkItem[] | null
  reservationRoomPO?: { endTime: string; saleCode?: string | null } | null
}

/** One room in full. Its codes are numbers. */
export interface RoomInfo {
  roomId: Id
  roomCode: string
  status: number
  isOpen: number
  guestRest: Id
  openTime: string | null
  /** Minutes until the guests are expected to leave; negative when overdue, 0 when nothing is expected. */
  leaveTime?: number | null
  receptionCode?: string | null
  openStaffNo?: string | null
  openStaffName?: string | null
  remark?: string | null
  roomCardNumber?: string[] | null
  billMoney: number
  /** The unpaid part of the bill. */
  unsettledMoney: number
  handList: HandTag[]
  /** Every clock of the room's present guests, finished ones too. */
  staffListPOList: RoomWorkItem[]
  reservationRoomPO?: RoomBooking | null
  roomCostRecordPO?: RoomCostRecord | null
}

/** An entry of a filter: `id` is the value that is sent. */
export interface Choice {
  id: Id
  name: string
}

export interface RoomConditions {
  roomType: Choice[]
  roomArea: Choice[]
  bedNumber: Choice[]
  floor: Choice[]
}

/** Which rooms a board loads; the empty text means any. */
export interface RoomQuery {
  /** Only rooms in this state. */
  id: Id
  /** Only rooms that this staff member has received. */
  staffId: Id
  roomTypeId: Id
  roomFloorName: Id
  roomAreaId: Id
  bedNumber: Id
  /** Only sent by owners: the store that they look at. */
  storeId?: Id
}

/** A room of the room picker. */
export interface PickerRoom {
  id: Id
  code: string
  name: string
  status: string
  staffList?: RoomWorkItem[] | null
  roomCostRecordPO?: RoomCostRecord | null
}

export interface OrderRoom {
  update: boolean
  /** "YYYY-MM-DD HH:mm:ss": the room is held until then. */
  endTime: string
  roomId: Id
  saleId: Id
  saleCode: string
}

export const roomsApi = {
  'GET /api/staffApplet/room/getHomeInfoCondition': readOrEmpty<{ storeId: Id }, RoomConditions>('JSON', {
    bedNumber: [],
    roomType: [],
    roomArea: [],
    floor: [],
  }),
  'POST /api/staffApplet/room/getHomeInfo': read<RoomQuery, RoomTile[]>('JSON', []),
  'POST /api/staffApplet/room/getRoomInfo': read<{ roomId: Id; storeId?: Id }, RoomInfo>('FORM', {
    handList: [],
    staffListPOList: [],
  }),
  'POST /api/homeApplet/room/getRoomInfo': read<{ roomId: Id; storeId: Id }, RoomInfo>('FORM', {
    handList: [],
    staffListPOList: [],
  }),
  'POST /api/staffApplet/room/getListByArray': read<
    { roomCode: string; showReceptionRoom: number; statusArray: number[] },
    { titleName: string; children: PickerRoom[] }[]
  >('JSON', [{ children: [] }]),

  /** Several hand tags are separated by "/". */
  'POST /api/staffApplet/room/openRoom': write<
    'room',
    {
      roomId: Id
      roomCode: string
      handCode?: string | null
      roomCardCode?: string | null
      remark?: string | null
    },
    null
  >('JSON'),
  'POST /api/staffApplet/room/updateRoomStatus': write<
    'room',
    { id: Id; status: Id; maintenanceRemark: string },
    null
  >('FORM'),
  'POST /api/staffApplet/room/changeRoom': write<
    ['room', 'guests'],
    { isPre: boolean; oldRoomId: Id; oldRoomCode: string; oldRoomIsCost: Flag; newRoomCode: string | null },
    null
  >('JSON'),
  'POST /api/staffApplet/room/updateGuestRest': write<'guests', { roomId: Id; state: number }, null>('FORM'),

  'POST /api/staffApplet/room/getFreeHand': read<object, HandTag[]>('FORM', []),
  'POST /api/staffApplet/room/getRoomOrHand': read<{ roomCodes: string[] }, HandTag[]>('JSON', []),
  /** `handCodeString` holds codes joined by ",". */
  'GET /api/staffApplet/room/handInRoom': write<
    ['tags', 'room'],
    { handCodeString: string; roomId: Id },
    null
  >('JSON'),
  'GET /api/staffApplet/room/handOutRoom': write<'tags', { handCodeString: string }, null>('JSON'),

  'POST /api/staffApplet/call/callAttendant': write<'nothing', { roomCode: string }, null>('FORM'),
  'POST /api/staffApplet/call/handleByRoom': write<'calls', { roomId: Id }, null>('FORM'),

  'POST /api/staffApplet/reservationRoom/create': write<'room', OrderRoom, null>('JSON'),
  'POST /api/staffApplet/reservationRoom/updateReservationRoom': write<'room', OrderRoom, null>('JSON'),
  'POST /api/staffApplet/reservationRoom/cancelReservationRoom': write<'room', { roomId: Id }, null>('FORM'),

  /**
   * Locks rooms for a checkout, or releases them. This releases only one's own locks; `updateBatchStatusManMade`
   * releases also those of others.
   */
  'POST /api/staffApplet/room/updateBatchStatus': write<'nothing', { ids: Id[]; isOpen: boolean }, null>(
    'JSON',
  ),
  'POST /api/staffApplet/room/updateBatchStatusManMade': write<'nothing', { ids: Id[]; isOpen: false }, null>(
    'JSON',
  ),
  'GET /api/staffApplet/room/lockHands': write<'nothing', { handCodeList: string }, null>('FORM'),
  'GET /api/staffApplet/room/unlockHands': write<'nothing', { handCodeList: string }, null>('FORM'),
  'GET /api/staffApplet/room/unlockHandsManMade': write<'nothing', { handCodeList: string }, null>('FORM'),
  /** Returns those of the tags that are locked. Refused with `errCodes.noHandTags` if no tag is given. */
  'GET /api/staffApplet/room/checkHandLock': read<{ handCodeString: string }, string[]>('FORM', []),
  'POST /api/staffApplet/room/getLockedHandCode': read<{ handCodeList: string[] }, string[]>('FORM', []),

  /** Returns the rooms that share a card with this room, and the room itself. */
  'GET /api/staffApplet/room/getRoomInfoByRoomCard': read<
    { roomCardCode: string },
    { id: Id; roomCode: string; roomName: string }[]
  >('JSON', []),
  /** `ids` holds room ids joined by ",". Refused with `errCodes.unpaidBill` while something is unpaid. */
  'POST /api/staffApplet/room/checkOutBatchRoom': write<'guests', { ids: Id }, null>('FORM'),
}
