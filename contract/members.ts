import { read, readOrEmpty, write, type Flag, type Id, type Sums } from './base'

/** Only a normal card can pay, be recharged, be bound or keep wine. */
export const cardStates = { normal: 0, lost: 1, void: 2, frozen: 3, expired: 4 } as const

export const cardKinds = { storedValue: 1, count: 2 } as const

/** The ways of checking a card: the `type` of `checkPassword`. */
export const checkWays = { password: '1', sms: '2' } as const
export type CheckWay = (typeof checkWays)[keyof typeof checkWays]

/** The kinds of changes of a card's money. */
export const moneyFlows = {
  opened: 1,
  consumed: 2,
  recharged: 3,
  transferredOut: 4,
  transferredIn: 5,
  gift: 6,
  reopened: 7,
  replaced: 8,
  writtenOff: 9,
  repaid: 10,
  imported: 11,
  refunded: 12,
  pointsExchanged: 13,
} as const

/** The kinds of changes of a voucher's uses. */
export const countFlows = {
  opened: 1,
  gift: 2,
  consumed: 3,
  expired: 4,
  reopened: 5,
  writtenOff: 6,
  extended: 7,
  refunded: 8,
} as const

/** A coupon's `status`, and a voucher's `isExpiry`, while it waits for the next day. */
export const fromNextDay = { coupon: 4, voucher: 3 } as const
/** The `isUse` of a coupon or a voucher: whether it is applied to the bill, and whether it can be. */
export const applyStates = { unused: 0, applied: 1, unusable: 2 } as const

/** A member bound to a room or a hand tag. */
export interface BoundMember {
  id: Id
  /** Absent when the member is bound without a card. */
  cardId?: Id
  cardNo?: string
  name: string
  phone?: string | null
}

/** One aspect of a member's health or habits, perhaps with a grade. */
export interface CareLabel {
  labelName: string
  gradeId?: Id | null
  /** If it is 2, the grade is a number with a unit; otherwise it has a name. */
  gradeType?: Id | null
  gradeNumberName?: Id | null
  unit?: string | null
  gradeDetailName?: string | null
}

export interface CareMedia {
  /** Host and path, without a scheme. */
  path: string
  /** 1 for a picture, 2 for a video. */
  model: Id
}

/** One treatment, with the member's state before and after it. */
export interface CareRecord {
  id: Id
  itemName: string
  downTime?: string | null
  technicianCode: string
  technicianName?: string | null
  saleCode?: string | null
  saleName?: string | null
  beforeLabelList?: CareLabel[] | null
  afterLabelList?: CareLabel[] | null
  before?: string | null
  after?: string | null
  beforeFileList?: CareMedia[] | null
  afterFileList?: CareMedia[] | null
}

export interface MemberUser {
  id: Id
  name: string
  /** See `sexes`. Anybody who isn't male counts as a woman. */
  sex: Id
  phone?: string | null
  /** "YYYY-MM-DD" */
  birthday?: string | null
  /** Personal tags, joined by ",". */
  labels?: string | null
  remark?: string | null
  /** Host and path, without a scheme. */
  mainPicture?: string | null
  labelList?: CareLabel[] | null
  /** The store that enrolled the member. */
  storeName?: string | null
  /** How the member came to the store, from 0 to 7. */
  sourceType?: Id | null
  recommenderName?: string | null
  /** For how long they have been a member, as it is shown. */
  userTime?: string | null
  isMessage?: Flag | null
  createTime?: string | null
}

/** A coupon that a member holds. */
export interface Coupon {
  id: Id
  /** The id of the kind of coupon. */
  couponId: Id
  couponName: string
  /** The amount that it takes off. Without one, `discountRatio` counts. */
  discountMoney?: Id | null
  /** How many per cent are left to pay. */
  discountRatio?: Id | null
  /** Set if it can be combined with other discounts. */
  isDiscount: Flag
  expiryTime: string
  /** See `applyStates`. */
  isUse: Id
  /** `fromNextDay.coupon` if it takes effect the next day. */
  status: Id
  /** 1 or 2 for services, any other value for goods. */
  type: Id
  itemNames: string
  /** The kinds of clocks that it is limited to; empty for all. */
  limitClockName?: string | null
  createTime: string
  activitiesName?: string | null
  /** Set if it expires soon. */
  overTime?: Flag | null
}

/** A voucher on a card: it pays for one item a number of times. */
export interface CountVoucher {
  id: Id
  itemId: Id
  itemCode: string
  itemName: string
  mainPicture: string | null
  /** Uses left. */
  number: number
  /** What one use is worth. */
  price: number
  expiryTime: string
  /** `fromNextDay.voucher` if it takes effect the next day. */
  isExpiry: Id
  /** See `applyStates`. */
  isUse: Id
}

export interface MemberCard {
  id: Id
  /** The member who holds it. */
  userId: Id
  cardNo: string
  typeId: Id
  typeName: string
  /** See `cardKinds`. */
  type: Id
  /** See `cardStates`. */
  status: number
  /** Set if the card is valid in all stores of the chain. */
  isChain?: Flag | null
  balance: number
  /** The part of the balance that was paid for; the rest was given. */
  realMoney: number
  integralScore: number
  /** Set while cards of its type are on sale. */
  isOpen?: Flag | null
  /** Never the password itself. A text of more than 10 characters means that the card has one. */
  password?: string | null
  /** Set if paying with the card needs a check, which may be a code by SMS. */
  isCardSms: Flag
  storeId: Id
  userName: string
  phone?: string | null
  remark?: string | null
  /** When the card was last used to pay. */
  updateTime?: string | null
  itemList?: CountVoucher[] | null
  couponList?: Coupon[] | null
  /** 2 if the member loses the discount when the balance is too small for a bill. */
  balanceNotEnough?: Id | null
  /** Which balance counts as too small, from 1 to 4. */
  balanceNotEnoughRule?: Id | null
}

/** A member with all that they hold. */
export interface MemberDetail {
  user: MemberUser
  cardList: MemberCard[]
  couponList: Coupon[]
  itemList: CountVoucher[]
  couponNumber: number
  /** The number of vouchers. */
  number: number
}

/** The enrolment form. */
export interface NewMember {
  phone: string
  name: string
  /** "MMDD", or empty. */
  birthday: string
  isMessage: boolean
  remark: string
  recommenderId: Id
  recommenderName: string
  /** The job number of the person who fills in the form. */
  cardNo: string
}

/** A change of a card. `storeId` is where it was made, `cardStoreId` the store of the card. */
interface FlowEntry {
  createTime: string
  cardStoreId?: Id
  storeId?: Id
}

export interface CardFlowEntry extends FlowEntry {
  id: Id
  /** See `moneyFlows`. */
  type: Id
  changeRealMoney: number
  changeGiveMoney: number
  /** The card's balance after it. */
  finalTotalMoney: number
}

const noFlow = { balance: 0, recharge: 0, give: 0, consumption: 0, integral: 0 } as const
export type FlowTotals = Sums<typeof noFlow>

export interface CountFlowEntry extends FlowEntry {
  /** See `countFlows`. */
  sourceType?: Id | null
  consumeTimes: number
  itemName: string
}

export interface PointsEntry {
  changeIntegral: number
  commodityName: string
  createTime: string
}

/** How much a member has left of one kind of goods. */
export interface WineStockLine {
  goodsId: Id
  goodsName: string
  number: number
  /** Set if it is kept in a warehouse. */
  stockStatus: Flag
  mainPicture: string | null
}

/** `offset` is the page, counted from 1, and `size` the number of rows on a page. */
type Paged = { offset: number; size: number }
type Listed<Row> = { list: Row[] }
type CardPage = Listed<MemberCard> & { total: number }
/** An empty `cardId` stands for all of the member's cards. */
export type Holder = { userId: Id; cardId: Id }

type CardSearch = Paged & { param: string; type: 1 }
const carePage = readOrEmpty<Holder & Paged, Listed<CareRecord>>('JSON', { list: [] })
const moneyFlowPage = readOrEmpty<
  Holder & Paged & { type: Id; excludeTypes?: string[] },
  Listed<CardFlowEntry>
>('JSON', { list: [] })
const countFlowPage = readOrEmpty<Holder & Paged & { type: Id }, Listed<CountFlowEntry>>('JSON', { list: [] })
const pointsPage = readOrEmpty<Holder & Paged, Listed<PointsEntry>>('JSON', { list: [] })
const winePage = readOrEmpty<Paged & { userId: Id; cardId?: Id }, Listed<WineStockLine>>('JSON', { list: [] })

/** `handId` holds ids joined by ",". */
type Bound = { memberUserId: Id; memberCardId?: Id; roomId?: Id; handId: string }

export const membersApi = {
  'POST /api/memberUser/getCardInfoPage': readOrEmpty<CardSearch, CardPage>('JSON', { list: [], total: 0 }),
  'POST /api/staffApplet/member/getUserByParam': read<{ param: string }, MemberUser[]>('FORM QUERY', []),
  'POST /api/memberUser/get': read<{ cardId: Id; id: Id }, { user: MemberUser }>('FORM QUERY'),
  /** `sendCoupon` names the gifts that the new member has got. */
  'POST /api/staffApplet/member/createUser': write<'nothing', NewMember, { sendCoupon?: string }>('JSON'),
  'POST /api/staffApplet/member/get': read<{ id: Id }, MemberDetail>('FORM QUERY', {
    itemList: [],
    couponList: [],
    cardList: [],
  }),
  'POST /api/staffApplet/member/update': write<
    'record',
    { id: Id; remark: string | null; labels: string | null },
    null
  >('JSON'),

  'POST /api/staffApplet/member/bindMember': write<'guests' | 'tags', Bound & { phone: string }, null>(
    'JSON',
  ),
  'POST /api/staffApplet/member/deleteBindMember': write<'guests' | 'tags', Bound, null>('JSON'),
  'POST /api/staffApplet/member/getBindMemberList': read<
    { roomIdList?: Id[]; handCodeList?: string[] },
    BoundMember[]
  >('JSON', []),

  'GET /api/sendMessage/cardSendSmsCode': write<
    'nothing',
    { phone: string; cardId: Id; operationType: 1 },
    null
  >('FORM'),
  /** `password` holds the code by SMS if `type` is `checkWays.sms`. */
  'POST /api/staffApplet/room/checkPassword': read<{ id: Id; type: CheckWay; password: string }, null>(
    'FORM',
  ),

  'GET /api/staffApplet/userCare/getUserLabelList': read<{ userId: Id }, CareLabel[]>('JSON', []),
  'POST /api/staffApplet/userCare/getUserCarePage': carePage,
  'POST /api/staffApplet/member/getMemberCardFlowPage': moneyFlowPage,
  'POST /api/staffApplet/member/flowStatistics': readOrEmpty<Holder, FlowTotals>('FORM QUERY', noFlow),
  'POST /api/staffApplet/member/getConsumptionList': countFlowPage,
  'POST /api/staffApplet/member/cardIntegralPage': pointsPage,
  'POST /api/staffStorage/numberPage': winePage,

  'POST /api/homeAppleMemberUser/getCardInfoPage': readOrEmpty<CardSearch & { storeId: Id }, CardPage>(
    'JSON',
    { list: [], total: 0 },
  ),
  'POST /api/homeAppleMemberUser/getUserByParam': read<{ storeId: Id; param: string }, MemberUser[]>(
    'FORM QUERY',
    [],
  ),
  'POST /api/homeAppleMemberUser/get': read<{ cardId?: Id; id: Id }, MemberDetail>('JSON QUERY', {
    itemList: [],
    couponList: [],
    cardList: [],
  }),
  'GET /api/homeAppleMemberUser/getUserLabelList': read<{ storeId: Id; userId: Id }, CareLabel[]>('JSON', []),
  'POST /api/homeAppleMemberUser/getUserCarePage': carePage,
  'POST /api/homeAppleMemberCard/getMemberCardFlowPage': moneyFlowPage,
  'POST /api/homeAppleMemberCard/flowStatistics': readOrEmpty<Holder, FlowTotals>('FORM QUERY', noFlow),
  'POST /api/homeAppleMemberUser/getConsumptionList': countFlowPage,
  'POST /api/homeAppleMemberCard/cardIntegralPage': pointsPage,
  'POST /api/homeAppleMemberUser/numberPage': winePage,
}
