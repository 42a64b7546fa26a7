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

/** Whose bill it is. */
export interface Payers {
  roomIds: Id[]
  roomCodes: string[]
  handCodes?: string[]
  handIds?: Id[]
}

/** So many uses of one count voucher. */
export type VoucherUse = CountedItem & { id: Id }

/** A bill as it was last priced, with the choices that have led to it. */
export interface Priced {
  /** The lines as they were read, before any price: these tell whether the bill has changed since. */
  stored: BillLine[]
  lines: BillLine[]
  /** The plans for everybody, "不打折" first. */
  generalPlans: DiscountPlan[]
  plan?: DiscountPlan
  rules: ReductionRule[]
  /** The rules as the cashier has last marked them. */
  markedRules: ReductionRule[]
  gifts: GiftItem[]

  choice?: CardChoice
  cardPlans: DiscountPlan[]
  /** The card fell short, and its plan was dropped. */
  isShort: boolean
  /** Those on offer, and all that the member has for these lines. */
  coupons: Coupon[]
  allCoupons: Coupon[]
  vouchers: CountVoucher[]
  voucherUses: VoucherUse[]
  /** Why the last try to read one of these lists has failed. */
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
  rules: [],
  markedRules: [],
  gifts: [],
  ...NO_CARD,
}
