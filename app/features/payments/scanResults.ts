import { errCodes, SCAN_PENDING } from '@contract'
import { yuanText } from '@/common/cents'
import { NoAnswer, reasonOf, sendPost } from '@/common/request'
import { showModal, waitFor } from '@/frame'
import { charges, scans, type Charge, type KeptScan } from './keptScans'

/** `silent`: no answer came. `failed`: the question was refused, which says nothing of the payment. */
export type Result =
  { state: 'paid' | 'pending' } | { state: 'silent' | 'failed' | 'refused'; reason: string }

export async function resultOf({
  terminal_time: payTime,
  terminal_trace: payTrace,
}: KeptScan): Promise<Result> {
  try {
    const asked = { payTime, payTrace, terminalTrace: payTrace }
    const { errCode, errMsg } = await sendPost('/api/billCheckout/getResult', asked, 'JSON')
    if (errCode === errCodes.success) return { state: 'paid' }
    if (errCode === SCAN_PENDING) return { state: 'pending' }
    const loginEnded = errCodes.loginEnded.some((code) => code === errCode)
    return { state: loginEnded ? 'failed' : 'refused', reason: errMsg || '支付失败' }
  } catch (error) {
    return { state: error instanceof NoAnswer ? 'silent' : 'failed', reason: reasonOf(error) }
  }
}

/** Over the app, since it must be read whatever becomes of the page. */
export const tell = (content: string) => showModal({ title: '提示', content, showCancel: false }, 'app')

export const scanOf = ({ cents }: { cents: number }) => `扫呗支付￥${yuanText(cents)}`

const unknown = (one: KeptScan | Charge) =>
  `此前的${scanOf(one)}结果未知。请查看顾客的手机：如已扣款又另行付款，请为顾客退款。`

function noticeOf(scan: KeptScan, { state }: Result) {
  if (state === 'refused' || state === 'pending') return undefined
  // It may have gone with a submit whose reply got lost.
  if (scan.state === 'paid')
    return `${scanOf(scan)}已到账，但可能未计入账单。请核对：如顾客已另行付款，请为顾客退款。`
  return state === 'paid' ? `此前超时的${scanOf(scan)}也已到账，未计入本单，请为顾客退款。` : unknown(scan)
}

/** Nothing is left that these could pay for. None is forgotten before the cashier knows what the guest may get back. */
export async function giveUp(leftScans: KeptScan[], leftCharges: Charge[]) {
  for (const scan of leftScans) {
    const notice = noticeOf(scan, await waitFor(resultOf(scan)))
    if (notice) await tell(notice)
    scans.forget(scan)
  }
  for (const charge of leftCharges) {
    await tell(unknown(charge))
    charges.forget(charge)
  }
}
