import { errCodes, SCAN_PENDING } from '@contract'
import { longToast } from '@/common/feedback'
import { yuanText } from '@/common/cents'
import { reasonOf, Refusal, sendPost } from '@/common/request'
import { showModal, waitFor } from '@/frame'
import { charges, scans, type Charge, type KeptScan } from './keptScans'

/** `silent`: no reply came. `failed`: the login has ended, so nothing is known about the payment. */
export type Result =
  { state: 'paid' | 'pending' } | { state: 'silent' | 'failed' | 'refused'; reason: string }

export async function resultOf({
  terminal_time: payTime,
  terminal_trace: payTrace,
}: KeptScan): Promise<Result> {
  try {
    const asked = { payTime, payTrace, terminalTrace: payTrace }
    const { errCode, errMsg } = await sendPost('/api/billCheckout/getResult', asked)
    if (errCode === errCodes.success) return { state: 'paid' }
    if (errCode === SCAN_PENDING) return { state: 'pending' }
    const loginEnded = errCodes.loginEnded.some((code) => code === errCode)
    return { state: loginEnded ? 'failed' : 'refused', reason: errMsg || '支付失败' }
  } catch (error) {
    return { state: error instanceof Refusal ? 'refused' : 'silent', reason: reasonOf(error) }
  }
}

/** Shown over the app, not the page, so that it stays until it has been read. */
export const tell = (content: string) => showModal({ title: '提示', content, showCancel: false }, 'app')

export const scanOf = ({ cents }: { cents: number }) => `扫呗支付￥${yuanText(cents)}`

const unknownResult = (one: KeptScan | Charge, answer = '') =>
  `此前的${scanOf(one)}结果未知${answer && `（${answer}）`}。请查看顾客的手机：如已扣款又另行付款，请为顾客退款。`

/** What to tell the cashier before this payment is forgotten, if anything. */
async function noticeOf(scan: KeptScan) {
  // It may have been sent with an order whose reply got lost. The payment service doesn't know what it paid for.
  if (scan.state === 'paid')
    return `${scanOf(scan)}已到账，但可能未计入账单。请核对：如顾客已另行付款，请为顾客退款。`
  const result = await waitFor(resultOf(scan))
  if (result.state === 'paid') return `此前超时的${scanOf(scan)}也已到账，未计入本单，请为顾客退款。`
  if (result.state !== 'refused') return unknownResult(scan)
  // After one refusal, the payment may have failed or the service may have been busy. After two, it has failed.
  return scan.state === 'refused' ? undefined : unknownResult(scan, result.reason)
}

/**
 * Forgets payments that can't pay for anything any more. Before that, the cashier is told of each what the guest may
 * have to get back.
 */
export async function giveUp(leftScans: KeptScan[], leftCharges: Charge[] = []) {
  for (const scan of leftScans) {
    const notice = await noticeOf(scan)
    if (notice) await tell(notice)
    scans.forget(scan)
  }
  for (const charge of leftCharges) {
    await tell(unknownResult(charge))
    charges.forget(charge)
  }
}

/** Asks for the result of a paid scan again, because the cashier wants to know. */
export async function askForRefund(scan: KeptScan) {
  const result = await waitFor(resultOf(scan))
  if (result.state === 'paid' && !scan.sent) return longToast('未查到退款')
  if (result.state === 'silent' || result.state === 'failed') return longToast(result.reason)
  await askToRemove(scan, 'reason' in result ? result.reason : '已到账，可能已计入一笔没有收到答复的订单')
}

/** Only the cashier can decide to remove a paid scan: a refusal such as "系统繁忙" doesn't mean that it was refunded. */
export async function askToRemove(scan: KeptScan, answer: string) {
  const content = `${scanOf(scan)}的查询结果：${answer}。\n如已为顾客退款，或已计入其他订单，请移除；否则请保留。`
  if (await showModal({ title: '提示', content, nevertheless: '移除', cancelText: '保留' }))
    scans.forget(scan)
}
