import { auditStates, payKindNames, same, type CorrectedLine, type PayKind, type Verdict } from '@contract'
import { centsOf, sumOf, yuanText } from '@/common/cents'

/* The payments of a bill under review. Amounts are as they were typed: an empty one is 0. */

const { card, groupBuy, scan, otherScan } = payKindNames
const isScan = (name: string) => name === scan || name === otherScan
const isFixed = (name: string, outTradeNo?: string | null) =>
  name === card || name === groupBuy || (isScan(name) && !!outTradeNo)

export const methodName = (line: CorrectedLine) => line.changePaymentName || line.paymentName
export const hasFixedMethod = (line: CorrectedLine) => isFixed(methodName(line), line.outTradeNo)
export const hasFixedAmount = (line: CorrectedLine) => isFixed(line.paymentName, line.outTradeNo)

/** The methods that the reviewer can choose for a line. "扫呗支付" is only for the line that was settled by it. */
export function choicesFor(line: CorrectedLine, kinds: PayKind[]): PayKind[] {
  const offered = kinds.filter(({ name, outTradeNo }) => !isFixed(name, outTradeNo))
  if (line.paymentName !== scan) return offered.filter(({ name }) => name !== scan)
  return offered.some(({ name }) => name === scan)
    ? offered
    : [...offered, { id: line.paymentId, name: scan }]
}

export const isUnfinished = (line?: CorrectedLine) =>
  !!line?.isAdd && (!line.changePaymentId || !centsOf(line.changeReceiptsMoney))

export const newLine = (index: number, now: number): CorrectedLine => ({
  index,
  myId: now,
  isAdd: true,
  paymentId: '',
  paymentName: '',
  receiptsMoney: 0,
  changePaymentId: '',
  changePaymentName: '',
  changeReceiptsMoney: 0,
})

/** In cents. */
export const correctedSum = (lines: CorrectedLine[]) =>
  sumOf(lines, (line) => centsOf(line.changeReceiptsMoney))

const loweredBy = (line: CorrectedLine) => centsOf(line.receiptsMoney) - centsOf(line.changeReceiptsMoney)

/** What keeps these lines from being sent, if anything. */
export function faultOfLines(lines: CorrectedLine[], verdict: Verdict) {
  for (const line of lines) {
    if (!line.changePaymentId) return '有支付方式未选择！'
    if (verdict === auditStates.approved && isScan(line.paymentName) && loweredBy(line) < 0)
      return '扫码支付修改金额不得大于扫呗实际支付金额！'
  }
  return undefined
}

/** What an approval gives back to those who paid by a scanned code, in cents. */
export const refundOf = (lines: CorrectedLine[]) =>
  sumOf(lines, (line) => (isScan(line.paymentName) && line.outTradeNo ? Math.max(loweredBy(line), 0) : 0))

/** A typed amount as it is sent: "12." and "" are no numbers to a backend. */
export const sentAmount = (amount: number | string) =>
  typeof amount === 'number' ? amount : yuanText(centsOf(amount))

/** Copies of the lines, as they are sent. An added line is sent as if the bill had been settled with it. */
export const linesToSend = (lines: CorrectedLine[]) =>
  lines.map((line): CorrectedLine => {
    const copy = { ...line, changeReceiptsMoney: sentAmount(line.changeReceiptsMoney) }
    const { changePaymentId: paymentId, changePaymentName: paymentName } = copy
    return line.isAdd ? { ...copy, paymentId, paymentName, receiptsMoney: copy.changeReceiptsMoney } : copy
  })

/** The payments as they were settled. */
export const flowText = (lines: CorrectedLine[]) =>
  lines
    .filter(({ delFlag }) => same(delFlag, 0))
    .map(({ paymentName, receiptsMoney }) => `${paymentName}${receiptsMoney} `)
    .join('')
