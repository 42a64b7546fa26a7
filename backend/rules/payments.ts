import { same, SCAN_PENDING, type CashierLine } from '@contract'
import { recordsOf, textOf } from '../core/params'
import { refuse } from '../core/refusal'
import { payMethods, type Bill, type Payment } from '../ledger/records'
import { find, type Scan } from '../world'
import type { Here } from './floor'

/**
 * The payment methods that a cashier can choose, the member card first. Platforms aren't among them: they pay only by
 * their vouchers.
 */
export const offeredMethods = () =>
  payMethods
    .filter(({ groupBuy }) => !groupBuy)
    .toSorted((a, b) => Number(b.name === '会员卡') - Number(a.name === '会员卡'))

/** Reads an amount that a phone has sent. It must not be negative, and have at most two decimals. */
export const amountOf = (value: unknown) =>
  /^\d{1,8}(\.\d{1,2})?$/.test(textOf(value)) ? Number(value) : refuse('收款金额有误')

/**
 * The demo has no payment service. The last two digits of the scanned code decide what the guest does; any other code
 * is paid at once.
 */
const guests: Record<string, (now: number) => Pick<Scan, 'paidAt' | 'failure'>> = {
  77: (now) => ({ paidAt: now + 5000 }),
  44: () => ({ failure: '顾客账户余额不足' }),
  '00': () => ({}),
}

/**
 * Begins a payment by a scanned code. A code pays only once: if the phone sends it again, the same payment is returned.
 */
export function beginScan({ world, time }: Here, storeIds: number[], code: string, money: number): Scan {
  if (!/^\d{6,32}$/.test(code)) refuse('付款码无效')
  if (!money) refuse('收款金额有误')
  const known = world.scans.find((scan) => scan.code === code)
  if (known) {
    const isSame = known.money === money && !known.billId && known.storeIds.includes(storeIds[0]!)
    return isSame ? known : refuse('付款码已使用，请顾客刷新后再试')
  }
  const now = time.now()
  const outcome = guests[code.slice(-2)]?.(now) ?? { paidAt: now }
  const scan = { id: world.newId(), storeIds, code, money, createdAt: now, ...outcome }
  world.scans.push(scan)
  return scan
}

/** Returns the scan with this trace if the guest has paid it, even if a bill has used the money already. */
export function paidScan({ world, time, store }: Here, trace: unknown): Scan {
  const here = world.scans.filter(({ storeIds }) => storeIds.includes(store.id))
  const scan = find(here, trace, '扫码支付')
  if (scan.failure) refuse(scan.failure)
  if (!scan.paidAt || scan.paidAt > time.now()) refuse('等待顾客确认支付', SCAN_PENDING)
  return scan
}

/**
 * Reads the payments that a phone sends, in their order. Each scan among them must be paid, unused and of that amount.
 * The caller checks the sum and the card, and calls `spendScans` once it has its bill.
 */
export function paymentsFrom(here: Here, cashierCreateList: unknown): Payment[] {
  const payments = recordsOf(cashierCreateList as CashierLine[]).map((line): Payment => {
    const method = find(offeredMethods(), line.paymentId, '支付方式')
    const money = amountOf(line.receiptsMoney)
    if (!line.payTrace) return { methodId: method.id, money }
    const scan = paidScan(here, line.payTrace)
    if (scan.billId) refuse('该笔扫码支付已结账')
    if (!method.scan || scan.money !== money) refuse('扫码支付的金额不符')
    return { methodId: method.id, money, scanId: scan.id }
  })
  const scanIds = payments.flatMap(({ scanId }) => scanId ?? [])
  if (new Set(scanIds).size < scanIds.length) refuse('扫码支付重复')
  return payments
}

export function spendScans({ world }: Here, bill: Bill) {
  for (const scan of world.scans)
    if (bill.payments.some(({ scanId }) => same(scanId, scan.id))) scan.billId = bill.id
}
