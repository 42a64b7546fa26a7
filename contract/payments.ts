import { read, write, type Id } from './base'

/** A way to pay. */
export interface PayKind {
  id: Id
  name: string
  /** An address without its scheme. */
  payImage?: string | null
  /** Scan payments with a trade number aren't offered when a bill is corrected. */
  outTradeNo?: string
}

/** The kinds of payment that the app knows by name. */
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
  /** The amount with two decimals. */
  receiptsMoney: string

  /** Only for a member card: its number, store and id. */
  memberCode?: string
  memberStoreId?: Id
  memberId?: Id
  /** How the card was checked: "0" by `password`, "1" by `smsCode`. */
  checkSmsCode?: string
  password?: string
  smsCode?: string

  /** Only for a scanned payment, see `ScanPay`. */
  payTrace?: string
  payTime?: string
}

/** The numbers that identify a scanned payment. */
export interface ScanPay {
  terminal_trace: string
  terminal_time: string
}

/** The result code of a scanned payment that the guest hasn't confirmed yet. */
export const SCAN_PENDING = 3

export const paymentsApi = {
  'GET /api/staffApplet/room/getListForPay': read<{ storeId?: Id }, PayKind[]>('FORM', []),
  /** `authNo` is the code on the guest's phone. */
  'POST /api/billCheckout/checkoutPrePay': write<
    'nothing',
    { totalFee: string; authNo: string; type: 1 },
    ScanPay
  >('FORM'),
  /**
   * `errCode` 0 means paid, `SCAN_PENDING` not yet; any other code means that it never will be. The app asks for it in its
   * own rhythm, and what it asks may settle the payment.
   */
  'POST /api/billCheckout/getResult': write<
    'nothing',
    { payTime: string; payTrace: string; terminalTrace: string },
    null
  >('JSON'),
}
