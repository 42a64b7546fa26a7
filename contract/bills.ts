import { read, type Flag, type Id } from './base'

/** The state of a bill's line. Two codes mean unpaid. */
export const payStates = { unpaid: 0, settled: 1, refunded: 2, alsoUnpaid: 3 } as const

/** Something that guests consumed, with its discounts. Amounts are in yuan. */
export interface BillLine {
  id: Id
  itemId: Id
  itemCode: string
  itemName: string
  /** See `lineTypes`. */
  itemType: number
  /** An address without its scheme. */
  mainPicture?: string | null
  number: number
  /** The amount before any discount, voucher or gift. */
  originalMoney: number
  /** The amount that is left to pay after them. */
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

  /** Set if the discount plan applies to the line. */
  isDiscount: Flag
  /** Set if the line may be paid with a member card. */
  isCard: Flag
  /** Set if the member gets points for it. */
  isIntegral: Flag
  /** Set for a minor item. In some stores only a card's principal can pay for it. */
  isMinorItems: Flag

  /** The id of the discount plan. The app sets it before it asks for prices. */
  discountId?: Id
  /** The part that the plan leaves to pay, such as 0.85. */
  discountRate?: number | null
  /** The same in tenths, such as "8.50". Only bills that can't be changed have it. */
  discounted?: number | string | null
  discountMoney: number
  /** A further discount. */
  allDiscountMoney: number
  /** Set if the line is free, with the amount that is waived. */
  isGive: Flag
  freeMoney: number

  /** Group-buy vouchers: how many, what they cover, and what the guest paid the platform for them. */
  tuanNumber: number
  tuanMoney: number
  tuanRealMoney: number
  /** The voucher, and the one of another platform that is topped up to it. */
  tuanDiscountId?: Id
  tuanRepairDiscountId?: Id
  /** Set if the platform itself has verified the voucher. */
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

  /** The gifts of reduction rules. */
  ruleGiveNumber: number
  ruleGiveMoney: number

  /** The app sets these on a line that it clears, and at the checkout. */
  handleType?: '' | 2 | 3
  detailId?: Id
}

/** The bill of hand tags in a hand-tag store, else the bill of rooms. */
export interface BillQuery {
  roomIds?: Id[]
  handCodes?: string[]
  storeId?: Id
}

export const billsApi = {
  'POST /api/staffApplet/room/getDetailList': read<BillQuery, BillLine[]>('JSON', []),
  'POST /api/homeApplet/room/getDetailList': read<BillQuery, BillLine[]>('JSON', []),
}
