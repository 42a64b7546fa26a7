import type { Call, Flag, Id } from './base'

/** The state of a bill's line. Two codes mean that it is still to be paid. */
export const payStates = { unpaid: 0, settled: 1, refunded: 2, alsoUnpaid: 3 } as const

/** Something that guests consumed, with all that is taken off it. Amounts are in yuan. */
export interface BillLine {
  id: Id
  itemId: Id
  itemCode: string
  itemName: string
  /** 1 a service, 2 goods. */
  itemType: number
  /** An address without its scheme. */
  mainPicture?: string | null
  number: number
  /** Before any discount, voucher or gift. */
  originalMoney: number
  /** What is left to pay after them. */
  totalMoney: number
  /** A fee on top of `totalMoney`. */
  serviceMoney: number
  /** See `payStates`. */
  payStatus: number
  /** "1" to "6", see `clockKinds`. */
  clockType?: string | null
  isOvertime?: Flag
  /** Job numbers, and the hand tag. */
  technicianCode?: string | null
  saleCode?: string | null
  receptionCode?: string | null
  handCode?: string | null
  /** Who entered it, and when. */
  createName?: string | null
  createTime?: string | null

  /** It takes the discount plan. */
  isDiscount: Flag
  /** It may be paid with a member card. */
  isCard: Flag
  /** It earns points. */
  isIntegral: Flag
  /** 1: a minor item, which some stores take from a card's principal only. */
  isMinorItems: number

  /** The plan; the phone sets it before the line is priced. */
  discountId?: Id
  /** What the plan leaves to pay, as a fraction: 0.85. */
  discountRate?: number | null
  /** The same in tenths, "8.50", where a bill is only shown. */
  discounted?: number | string | null
  discountMoney: number
  /** A further discount. */
  allDiscountMoney: number
  /** It is given free, and so much is waived. */
  isGive: Flag
  freeMoney: number

  /** Group-buy vouchers: how many, what they cover, and what the guest paid the platform for them. */
  tuanNumber: number
  tuanMoney: number
  tuanRealMoney: number
  /** The voucher, and the one of another platform that is topped up to it. */
  tuanDiscountId?: Id
  tuanRepairDiscountId?: Id
  /** Set where the platform itself has verified the voucher. */
  dealId?: Id | null
  /** The voucher's receipt code. */
  couponCode?: string | null
  /** The platform. */
  groupTypeName?: string | null

  /** A member's coupon. */
  couponId?: Id
  couponName?: string
  couponMoney: number
  couponNumber: number

  /** Vouchers of count cards. */
  quanNumber: number
  quanMoney: number

  /** What reduction rules give. */
  ruleGiveNumber: number
  ruleGiveMoney: number

  /** Set by the phone: on a line that it clears, and at the checkout. */
  handleType?: '' | 2 | 3
  detailId?: Id
}

/** Whose bill: that of hand tags in a hand-tag store, else that of rooms. */
export interface BillQuery {
  roomIds?: Id[]
  handCodes?: string[]
  storeId?: Id
}

export interface BillsApi {
  'POST /api/staffApplet/room/getDetailList': Call<BillQuery, BillLine[]>
  'POST /api/homeApplet/room/getDetailList': Call<BillQuery, BillLine[]>
}
