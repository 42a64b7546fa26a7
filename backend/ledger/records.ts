import { roundToCent } from '../core/amounts'
import type { BillChange, Staff } from '../world'
import type { Card, CardOperation, HeldCoupon, Member, PointsChange, TopUp, Voucher } from './memberRecords'

/*
 * What a store's books hold. Every report is a filter and a sum over these records. Amounts are in yuan, times in
 * milliseconds since the epoch; staff, rooms, tags, items and goods are named by their ids in the world.
 */

/** Something that guests consumed: a service or goods. Without a `bill` it is unsettled. */
export interface Line extends Partial<Settlement> {
  /** The id of its clock or its order. */
  id: number
  itemId?: number
  goodsId?: number
  number: number
  /** Price of one, before any discount. */
  price: number
  /** The service fee of the whole line. Nothing is ever taken off it. */
  fee?: number
  /** When it was entered, and by whom. */
  createdAt: number
  enteredBy?: number
  roomId?: number
  handId?: number
  saleId?: number
  receptionId?: number

  /** Of a service, as on the clocks of the world. */
  staffId?: number
  clockType?: number
  clockType1?: number
  startedAt?: number
  endedAt?: number
  overtime?: boolean
  /** The guest's first service: it stands for the guest. */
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

/** What a line's units cost together, without its fee. */
export const priceOf = ({ price, number }: Line) => roundToCent(price * number)
/** What a line costs before anything is taken off. */
export const costOf = (line: Line) => roundToCent(priceOf(line) + (line.fee ?? 0))

/** A settled bill. A refund is a bill with a negative payment. */
export interface Bill {
  /** Also its number on paper. */
  id: number
  kind: 'consumption' | 'card' | 'recharge' | 'reservation'
  paidAt: number
  /** One of the staff; a recharge can be an owner's too. */
  cashierId: number
  payments: Payment[]
  /** What the guests didn't have to pay: off single lines, and off the whole. */
  reductions: Reduction[]
  /** The member card that was chosen at the till, whether or not it paid. */
  cardId?: number
  remark?: string
  /** Card sales and recharges: what was put on which card beside the money. */
  topUp?: TopUp
}

export interface Payment {
  methodId: number
  money: number
  /** Paid with this member card; so much of it was gift money. */
  cardId?: number
  gift?: number
  /** The scanned payment that it is. */
  scanId?: number
}

export interface Reduction {
  /** `count`: vouchers of count cards. `gift`: what a reduction rule gives. */
  kind: 'free' | 'discount' | 'rounding' | 'coupon' | 'groupBuy' | 'count' | 'gift'
  /** Negative where a sum was rounded up, or a platform's voucher cost more than what it covers. */
  money: number
  /** Who allowed it. */
  grantedBy?: number
  /** The plan, coupon or group-buy offer that it comes from, with its name; of an offer, its platform's. */
  sourceId?: number
  name?: string
  /** The units of the line that it stands for. */
  number?: number
  /** Of a plan: what it leaves to pay, as a fraction. */
  rate?: number
  voucher?: PlatformVoucher
}

/** The group-buy vouchers on a line. */
export interface PlatformVoucher {
  /** What the guests paid the platform for them. That is no reduction: it is among the bill's payments. */
  paid: number
  /** The offer of another platform that the guests really hold; they pay the difference. */
  toppedUpId?: number
  code?: string
  /** The platform has verified the code. */
  dealId?: number
}

/** A bill was changed after it had been settled. */
export interface Correction {
  /** That of its request. */
  id: number
  at: number
  askedBy: number
  /** One of the staff, or an owner. */
  decidedBy: number
  /** A copy of what stood, and what was made of it. */
  before: { bill: Bill; vouchers: Voucher[] }
  booked: BillChange
  /** What went back to the guests, of each scanned payment that was lowered. */
  refunds: { scanId: number; money: number }[]
}

/** A hand tag from its issue to its return. */
export interface TagUse {
  id: number
  handId: number
  issuedAt: number
  returnedAt?: number
  /** Its guest consumed something; else it was only handed back. */
  consumed: boolean
}

/** Work that earns a commission without a bill. */
export interface Task {
  id: number
  kind: 'booking' | 'cleaning' | 'call' | 'reward' | 'punishment'
  staffId: number
  /** Of a cleaning. */
  startedAt?: number
  doneAt: number
  /** Positive for a punishment too. */
  money: number
  roomId?: number
  /** Of a call, a reward or a punishment: what it was ("迟到"), and the category of that ("考勤"). */
  name?: string
  category?: string
  /** How many were called for. */
  count?: number
  remark?: string
}

/** Something that an owner is to look at. */
export interface AbnormalOperation {
  id: number
  /** See `abnormalKinds`. */
  kind: number
  at: number
  /** One of the staff. */
  by: number
  /** The member whom it concerns, and their card. */
  memberId?: number
  cardId?: number
  remark?: string
}

/** The kinds of records that are entered into the books. */
export interface Records {
  /** Those of the past; the others follow from clocks and orders. */
  lines: Line
  /** Lines that were taken back before they were paid. They stand apart, so that no income counts them. */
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
  /** The money comes in with the payment. */
  cash: boolean
  /** On a consumption bill it counts as business income. */
  turnover: boolean
  /** A voucher of a group-buying platform. */
  groupBuy?: true
  /** The store's own account for scanned payment codes. */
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

/** The id of a way to pay. */
export const methodOf = (name: string) => payMethods.find((method) => method.name === name)!.id
