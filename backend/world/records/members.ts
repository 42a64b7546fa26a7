import type { CareLabel, CareMedia } from '@contract'
import type { Terms } from './cardTerms'

/* Members, their cards, vouchers and coupons are in the books: see `ledger/memberRecords.ts`. */

/** A kind of card that a store sells, with the terms of a new one. */
export interface CardType extends Terms {
  id: number
  storeId: number
  name: string
  /** See `cardKinds`. */
  kind: number
  /** A card is valid for `validDays` from its sale, or until just before `validUntil`; without either, for ever. */
  validDays?: number
  validUntil?: number
  /** Its cards are good in every store of the company. */
  chain: boolean
  onSale: boolean
  /**
   * What happens if the card doesn't cover a bill. 2: the member's discount is lost. `balanceNotEnoughRule` says what
   * counts as covered.
   */
  balanceNotEnough: number
  balanceNotEnoughRule: number
}

/** A template from which a store issues coupons. */
export interface CouponKind {
  id: number
  storeId: number
  name: string
  /** The coupon takes off `money`, or leaves `ratio` per cent to pay. */
  money?: number
  ratio?: number
  /** The coupon can be combined with a discount plan. */
  stacks: boolean
  /** The services, or the goods, for which the coupon can be used. */
  itemIds: number[]
  goodsIds: number[]
  /** Only for clocks of these kinds; empty for all. */
  clockTypes: number[]
  /** For how many days the coupon is valid; with `nextDay`, only from the next business day on. */
  days: number
  nextDay?: boolean
  activity: string
  /** Every new member gets one. */
  welcome?: boolean
}

/**
 * A member bound to a room or to a tag, perhaps with one of their cards. A room's binding also counts for the tags in
 * it.
 */
export interface Binding {
  storeId: number
  memberId: number
  cardId?: number
  roomId?: number
  handId?: number
}

export interface CareState {
  labels: CareLabel[]
  text: string
  media: CareMedia[]
}

/** One treatment of a member, as its technician has written it down. */
export interface CareFile {
  id: number
  storeId: number
  memberId: number
  cardId?: number
  itemId: number
  staffId: number
  saleId: number
  endedAt: number
  before: CareState
  after: CareState
}

/** Bottles that a member has left with a store, or has taken back. What is stored follows from these: see `wine.ts`. */
export interface WineEntry {
  id: number
  storeId: number
  memberId: number
  cardId?: number
  goodsId: number
  /** Negative when taken back. */
  number: number
  at: number
  staffId: number
  warehouseId?: number
}

export const memberRecords = () => ({
  cardTypes: [] as CardType[],
  couponKinds: [] as CouponKind[],
  bindings: [] as Binding[],
  careFiles: [] as CareFile[],
  wineEntries: [] as WineEntry[],
})
