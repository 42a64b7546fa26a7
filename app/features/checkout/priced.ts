import type {
  BillLine,
  CountedItem,
  CountVoucher,
  Coupon,
  DiscountPlan,
  GiftItem,
  Id,
  ReductionRule,
} from '@contract'
import type { CardChoice } from '@/features/members'

/** The rooms or hand tags whose bill it is. */
export interface Payers {
  roomIds: Id[]
  roomCodes: string[]
  handCodes?: string[]
  handIds?: Id[]
}

/** How many times one count voucher is used. */
export type VoucherUse = CountedItem & { id: Id }

/** A bill with its latest prices, and the choices that led to them. */
export interface Priced {
  /** The lines as the backend had them before any choice; used to notice that the bill has changed since. */
  stored: BillLine[]
  lines: BillLine[]
  /** The plans that are open to everybody, starting with "不打折". */
  generalPlans: DiscountPlan[]
  plan?: DiscountPlan
  /** The plans that the cashier has chosen, the last one first. Which of them is on offer depends on the card. */
  chosenPlans: DiscountPlan[]
  rules: ReductionRule[]
  /** The rules with the gifts that the cashier has marked in them. */
  markedRules: ReductionRule[]
  gifts: GiftItem[]

  choice?: CardChoice
  cardPlans: DiscountPlan[]
  /** The card didn't hold enough, so its plan was removed. */
  isShort: boolean
  /** The coupons on offer, and all that the member has for these lines. */
  coupons: Coupon[]
  allCoupons: Coupon[]
  vouchers: CountVoucher[]
  voucherUses: VoucherUse[]
  /** Why the last attempt to load one of these lists failed. */
  unread: { coupons?: string; vouchers?: string }
}

export const NO_PLAN: DiscountPlan = { id: '', name: '不打折' }
export const NO_CARD = {
  choice: undefined,
  cardPlans: [],
  isShort: false,
  coupons: [],
  allCoupons: [],
  vouchers: [],
  voucherUses: [],
  unread: {},
} satisfies Partial<Priced>

export const unpriced: Priced = {
  stored: [],
  lines: [],
  generalPlans: [],
  chosenPlans: [],
  rules: [],
  markedRules: [],
  gifts: [],
  ...NO_CARD,
}
