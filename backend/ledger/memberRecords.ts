/*
 * Members and what they hold. Each record is in the books of the store where it began. What is left of it is never
 * stored: it follows from the bills, see `accounts.ts`.
 */

export interface Member {
  id: number
  /** The store where they were enrolled. */
  storeId: number
  name: string
  phone: string
  /** 1 male, 0 female. */
  sex?: number
  /** "YYYY-MM-DD" */
  birthday?: string
  /** Personal tags, joined by ",". */
  labels?: string
  remark?: string
  picture?: string
  /** How they became a member: see `sourceType`. */
  source: number
  recommenderId?: number
  /** True if they get reminders by SMS. */
  isMessage: boolean
  createdAt: number
}

export interface Card {
  id: number
  storeId: number
  no: string
  /** The code that is stored in its chip. */
  code?: string
  typeId: number
  memberId: number
  openedAt: number
  /** Lost, void or frozen, see `cardStates`. Whether the card has expired follows from `expiresAt`. */
  status?: number
  expiresAt?: number
  /** The hash of its password, made by `digestOf`. */
  passwordDigest?: string
  /** Paying asks for an SMS code, or for the password instead where it has one. */
  sms?: boolean
  remark?: string
  /** The money that was on it when the books began. */
  imported?: Purse
}

/** The money on a card: what was paid for, and what was given on top. */
export interface Purse {
  principal: number
  gift: number
}

/** Gift money of a card sale or a recharge. It is on the card from the moment `from`. */
export interface MoneyGift {
  money: number
  from: number
  /** True for a monthly part. Any other gift that comes after its bill is one of the next day. */
  instalment?: boolean
}

/**
 * What a card sale or a recharge puts on a card, besides the money that its bill takes. Vouchers aren't listed here:
 * they name the bill.
 */
export interface TopUp {
  cardId: number
  /** The rule that it was sold by; without one, the card type's own terms. */
  ruleId?: number
  gifts: MoneyGift[]
  points?: number
  /** Who sold it, and which part of the money counts for each. */
  sellers: { staffId: number; money: number }[]
}

/** Uses of a service, or pieces of goods, on a card. Bills spend them by reductions of the kind `count`. */
export interface Voucher {
  id: number
  storeId: number
  cardId: number
  itemId?: number
  goodsId?: number
  /** The number that was given. */
  number: number
  /** What one use is worth. */
  price: number
  /** The card sale or recharge that the voucher came with. `extra` if it isn't part of the terms of that sale. */
  billId?: number
  extra?: boolean
  givenAt: number
  /** The voucher is valid from `from` until just before `expiresAt`; without that, for ever. */
  from: number
  expiresAt?: number
}

/** A member's coupon. A bill spends it by a reduction of the kind `coupon`. */
export interface HeldCoupon {
  id: number
  storeId: number
  kindId: number
  memberId: number
  givenAt: number
  from: number
  expiresAt: number
}

/** Points that a card has earned or spent. Those of a card sale or recharge are on its bill. */
export interface PointsChange {
  id: number
  storeId: number
  cardId: number
  at: number
  points: number
  /** What the points are for. */
  name: string
}

/**
 * Something that staff did to a card, apart from selling and charging it. `cardFlows.ts` works out which money it
 * moves.
 */
export interface CardOperation {
  id: number
  /** The store where it was done. */
  storeId: number
  /** See `cardOperations`. */
  kind: number
  at: number
  /** A staff id. */
  by: number
  cardId: number
  /** The member who held the card until then. */
  memberId: number
  /** If the card was handed over, the member who has held it since. */
  toMemberId?: number
  /** For a transfer, the card that got the money. */
  toCardId?: number
  /** The money that was taken off the card. */
  principal?: number
  gift?: number
  /** Points that were added; negative if they were taken. */
  points?: number
  /** The voucher that was written off, and how many of its uses. */
  voucherId?: number
  number?: number
  remark?: string
}
