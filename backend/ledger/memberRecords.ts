/*
 * Members and what they hold, each in the books of the store where it began. What is left of it is never written down:
 * it follows from the bills, see `accounts.ts`.
 */

export interface Member {
  id: number
  /** Where they were enrolled. */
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
  /** How they came, as `sourceType` counts. */
  source: number
  recommenderId?: number
  /** They get reminders by SMS. */
  isMessage: boolean
  createdAt: number
}

export interface Card {
  id: number
  storeId: number
  no: string
  /** What its chip says. */
  code?: string
  typeId: number
  memberId: number
  openedAt: number
  /** Lost, void or frozen, see `cardStates`. That it has expired, `expiresAt` tells. */
  status?: number
  expiresAt?: number
  /** What `digestOf` makes of its password. */
  passwordDigest?: string
  /** Paying asks for an SMS code, or for the password instead where it has one. */
  sms?: boolean
  remark?: string
  /** What was on it when the books began. */
  imported?: Purse
}

/** The money on a card: what was paid for, and what was given. */
export interface Purse {
  principal: number
  gift: number
}

/** Gift money of a card sale or a recharge. It counts from its moment on. */
export interface MoneyGift {
  money: number
  from: number
  /** One of the months; any other that comes after its bill is a gift of the next day. */
  instalment?: boolean
}

/** What a card sale or a recharge puts on a card, beside the money that its bill takes. Its vouchers name the bill. */
export interface TopUp {
  cardId: number
  /** The rule that it was sold by; without one, the card type's own terms. */
  ruleId?: number
  gifts: MoneyGift[]
  points?: number
  /** Who sold it, and how much of it counts for each. */
  sellers: { staffId: number; money: number }[]
}

/** So many uses of a service, or pieces of goods, on a card. Bills spend them by reductions of the kind `count`. */
export interface Voucher {
  id: number
  storeId: number
  cardId: number
  itemId?: number
  goodsId?: number
  /** As many as were given. */
  number: number
  /** What one is worth. */
  price: number
  /** The card sale or recharge that it came with; `extra` when it isn't part of that one's terms. */
  billId?: number
  extra?: boolean
  givenAt: number
  /** It can be used from this moment until just before that one; without `expiresAt` for ever. */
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

/** Points that a card has earned, or has been charged for something; those of a top-up stand on its bill. */
export interface PointsChange {
  id: number
  storeId: number
  cardId: number
  at: number
  points: number
  /** What for. */
  name: string
}

/** Something that staff did to a card, apart from selling and charging it. What it moves, `accounts.ts` tells. */
export interface CardOperation {
  id: number
  /** Where it was done. */
  storeId: number
  /** See `cardOperations`. */
  kind: number
  at: number
  /** One of the staff. */
  by: number
  cardId: number
  /** Who held the card until then. */
  memberId: number
  /** Who holds it since it was handed over. */
  toMemberId?: number
  /** Of a transfer, the card that got the money. */
  toCardId?: number
  /** What was taken off the card. */
  principal?: number
  gift?: number
  /** Points that were added or, where negative, taken. */
  points?: number
  /** The voucher of which so many uses were taken. */
  voucherId?: number
  number?: number
  remark?: string
}
