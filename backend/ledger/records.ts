import { roundToCent } from '../core/amounts'
import type { BillChange, Staff } from '../world'
import type { Card, CardOperation, HeldCoupon, Member, PointsChange, TopUp, Voucher } from './memberRecords'

/*
 * The records in a store's books. Every report filters and sums these. Amounts are in yuan, times in milliseconds since
 * the epoch; staff, rooms, tags, items and goods are named by their ids in the world.
 */

/** Something that guests consumed: a service or goods. A line without a `bill` is unsettled. */
export interface Line extends Partial<Settlement> {
  /** The id of its clock or its order. */
  id: number
  itemId?: number
  goodsId?: number
  number: number
  /** Price of one, before any discount. */
  price: number
  /** The service fee of the whole line. No reduction applies to it. */
  fee?: number
  /** When it was entered, and by whom. */
  createdAt: number
  enteredBy?: number
  roomId?: number
  handId?: number
  saleId?: number
  receptionId?: number

  /** For services, as on the clocks of the world. */
  staffId?: number
  clockType?: number
  clockType1?: number
  startedAt?: number
  endedAt?: number
  overtime?: boolean
  /** True for a guest's first service: guests are counted by these. */
  first?: boolean
}

/** How a line was paid. */
export interface Settlement {
  bill: Bill
  /** Its share of what the guests paid. */
  paid: number
  /** What was taken off this line alone. */
  reductions: Reduction[]
}

/** The price of all units of a line, without its fee. */
export const priceOf = ({ price, number }: Line) => roundToCent(price * number)
/** What a line costs before reductions, fee included. */
export const costOf = (line: Line) => roundToCent(priceOf(line) + (line.fee ?? 0))

/** A settled bill. A refund is a bill with a negative payment. */
export interface Bill {
  /** Also its number on paper. */
  id: number
  kind: 'consumption' | 'card' | 'recharge' | 'reservation'
  paidAt: number
  /** A staff id; for a recharge also an owner's. */
  cashierId: number
  payments: Payment[]
  /** What the guests didn't have to pay: reductions of single lines, and of the whole bill. */
  reductions: Reduction[]
  /** The member card that was chosen at the till, whether it paid or not. */
  cardId?: number
  remark?: string
  /** For card sales and recharges: what was put on which card besides the money. */
  topUp?: TopUp
}

export interface Payment {
  methodId: number
  money: number
  /** The member card that paid, and how much of the amount was gift money. */
  cardId?: number
  gift?: number
  /** The scanned payment by which the money came. */
  scanId?: number
}

export interface Reduction {
  /** `count`: vouchers of count cards. `gift`: what a reduction rule gives. */
  kind: 'free' | 'discount' | 'rounding' | 'coupon' | 'groupBuy' | 'count' | 'gift'
  /** Negative if a sum was rounded up, or if a platform's voucher cost more than what it covers. */
  money: number
  /** The staff member who allowed it. */
  grantedBy?: number
  /**
   * The id and the name of the plan, coupon or group-buy offer that it comes from. For an offer, the name is its
   * platform's.
   */
  sourceId?: number
  name?: string
  /** How many units of the line it covers. */
  number?: number
  /** For a plan: the fraction that is left to pay. */
  rate?: number
  voucher?: PlatformVoucher
}

/** The group-buy vouchers on a line. */
export interface PlatformVoucher {
  /** What the guests paid the platform for the vouchers. That is no reduction: it is among the bill's payments. */
  paid: number
  /** The offer that the guests really hold, if it is another platform's; they pay the difference. */
  toppedUpId?: number
  code?: string
  /** The platform has verified the code. */
  dealId?: number
}

/** A change to a bill after it had been settled. */
export interface Correction {
  /** The same id as its request. */
  id: number
  at: number
  askedBy: number
  /** One of the staff, or an owner. */
  decidedBy: number
  /** A copy of the bill as it was, and the change that was booked. */
  before: { bill: Bill; vouchers: Voucher[] }
  booked: BillChange
  /** What was refunded to the guests, for each scanned payment that was lowered. */
  refunds: { scanId: number; money: number }[]
}

/** A hand tag from its issue to its return. */
export interface TagUse {
  id: number
  handId: number
  issuedAt: number
  returnedAt?: number
  /** True if its guest consumed something, false if the tag was only handed back. */
  consumed: boolean
}

/** Work that earns a commission without a bill. */
export interface Task {
  id: number
  kind: 'booking' | 'cleaning' | 'call' | 'reward' | 'punishment'
  staffId: number
  /** Only for a cleaning. */
  startedAt?: number
  doneAt: number
  /** Positive for a punishment too. */
  money: number
  roomId?: number
  /** For a call, a reward or a punishment: what it was ("迟到"), and the category of that ("考勤"). */
  name?: string
  category?: string
  /** For a call, how many were called for. */
  count?: number
  remark?: string
}

/** An unusual operation that the owner should look at. */
export interface AbnormalOperation {
  id: number
  /** See `abnormalKinds`. */
  kind: number
  at: number
  /** One of the staff. */
  by: number
  /** The member concerned, and their card. */
  memberId?: number
  cardId?: number
  remark?: string
}

/** The kinds of records that are entered into the books. */
export interface Records {
  /** Only lines of the past; later ones follow from clocks and orders. */
  lines: Line
  /** Lines that were taken back before they were paid. They are kept apart, so that no income counts them. */
  refunds: Line
  bills: Bill
  corrections: Correction
  tags: TagUse
  tasks: Task
  abnormal: AbnormalOperation
  members: Member
  cards: Card
  vouchers: Voucher
  coupons: HeldCoupon
  points: PointsChange
  cardOperations: CardOperation
  /** Staff who have left the store. */
  formerStaff: Staff
}

interface PayMethod {
  id: number
  name: string
  /** True if the store receives money by this payment. */
  cash: boolean
  /** True if it counts as business income on a consumption bill. */
  turnover: boolean
  /** A voucher of a group-buying platform. */
  groupBuy?: true
  /** True for scanned payment codes, which the store's own account receives. */
  scan?: true
}

export const payMethods: PayMethod[] = [
  { id: 1, name: '现金', cash: true, turnover: true },
  { id: 2, name: '微信', cash: true, turnover: true },
  { id: 3, name: '支付宝', cash: true, turnover: true },
  { id: 4, name: '银行卡', cash: true, turnover: true },
  { id: 5, name: '会员卡', cash: false, turnover: true },
  { id: 6, name: '平台团购', cash: true, turnover: true, groupBuy: true },
  { id: 7, name: '直播团购', cash: true, turnover: true, groupBuy: true },
  { id: 8, name: '招待', cash: false, turnover: false },
  { id: 9, name: '扫呗支付', cash: true, turnover: true, scan: true },
]

/** The id of the payment method with this name. */
export const methodOf = (name: string) => payMethods.find((method) => method.name === name)!.id
