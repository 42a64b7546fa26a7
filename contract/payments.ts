import type { Call, Id } from './base'

/** A way to pay. */
export interface PayKind {
  id: Id
  name: string
  /** An address without its scheme. */
  payImage?: string | null
  /** A scan kind that has one isn't offered in a bill's correction. */
  outTradeNo?: string
}

/** The kinds that are known by their names. */
export const payKindNames = {
  card: '会员卡',
  groupBuy: '团购收款',
  scan: '扫呗支付',
  otherScan: '银盛支付',
} as const

/** One payment of a checkout, a card sale or a recharge. */
export interface CashierLine {
  paymentId: Id
  paymentName: string
  /** With two places. */
  receiptsMoney: string

  /** On a member card's line: its number, store and id. */
  memberCode?: string
  memberStoreId?: Id
  memberId?: Id
  /** And its check: "0" by `password`, "1" by `smsCode`. */
  checkSmsCode?: string
  password?: string
  smsCode?: string

  /** On the line of a scanned payment: see `ScanPay`. */
  payTrace?: string
  payTime?: string
}

/** What a scanned payment is known by. */
export interface ScanPay {
  terminal_trace: string
  terminal_time: string
}

/** The result code of a scanned payment that the guest hasn't confirmed yet. */
export const SCAN_PENDING = 3

export interface PaymentsApi {
  'GET /api/staffApplet/room/getListForPay': Call<{ storeId?: Id }, PayKind[]>
  /** `authNo` is the code on the guest's phone. */
  'POST /api/billCheckout/checkoutPrePay': Call<{ totalFee: string; authNo: string; type: 1 }, ScanPay>
  /** A success means that it is paid; any code but `SCAN_PENDING` that it never will be. */
  'POST /api/billCheckout/getResult': Call<{ payTime: string; payTrace: string; terminalTrace: string }, null>
}
