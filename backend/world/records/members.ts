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
  /** A card holds for so many days from its sale, or until just before this moment; for ever without either. */
  validDays?: number
  validUntil?: number
  /** Its cards are good in every store of the company. */
  chain: boolean
  onSale: boolean
  /** For a bill that the card doesn't cover. 2: the member's discount is lost; the rule says what covering means. */
  balanceNotEnough: number
  balanceNotEnoughRule: number
}

/** What a store issues coupons from. */
export interface CouponKind {
  id: number
  storeId: number
  name: string
  /** It takes off this amount, or leaves so many per cent to pay. */
  money?: number
  ratio?: number
  /** It goes together with a discount plan. */
  stacks: boolean
  /** It is good for these services, or for these goods. */
  itemIds: number[]
  goodsIds: number[]
  /** Only for clocks of these kinds; empty for all. */
  clockTypes: number[]
  /** For how long it holds, and whether from the next business day only. */
  days: number
  nextDay?: boolean
  activity: string
  /** Every new member gets one. */
  welcome?: boolean
}

/** A member bound to a room or to a tag, perhaps with one of their cards. A room's counts for the tags in it too. */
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
