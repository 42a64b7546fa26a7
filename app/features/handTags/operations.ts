import { errCodes, handRefusals, same, storeModels, type FullHandTag, type HandTag } from '@contract'
import { sendOnce } from '@/common/sendOnce'
import { replyOrToast } from '@/common/feedback'
import { useLeftInput } from '@/common/leftInput'
import { dataOf, reasonOf, sendGet, sendPost } from '@/common/request'
import { msg, openLayer, openPage } from '@/frame'
import IssueDialog, { type Reception } from './IssueDialog.vue'
import { isFree, readTag, receptionOf } from './requests'

/**
 * Sent with `sendOnce`: if the first request arrived without a reply, a second one would be refused, because the tag
 * isn't free any more. If it has another receptionist, though, a colleague has issued it to another guest.
 */
const giveHand = (tag: HandTag, remark: string, reception: Reception) =>
  sendOnce({
    key: `issue tag ${tag.id}`,
    order: { remark, cardNo: reception.cardNo },
    send: () =>
      sendPost('/api/staffApplet/hand/giveHand', {
        handCodeString: tag.handCode,
        remark,
        staffId: reception.id,
      }),
    async trace({ order }) {
      const isIssued = !isFree(await readTag(tag))
      const receivedBy = isIssued && (await dataOf(receptionOf(tag.handCode)))?.receptionCode
      return isIssued && same(receivedBy, order.cardNo) && `手牌【${tag.handCode}】已发出`
    },
    certain: true,
  })

/**
 * Returns a function that issues a tag with a dialog. `settled` is called when the tag is no longer free: with true
 * if it was issued here, with false if somebody else was faster. That may be after the user has left the dialog.
 */
export function useIssuing(settled: (issued: boolean) => unknown) {
  const formFor = useLeftInput({ remark: '' })

  return async function issue(tag: HandTag) {
    const { handCode } = tag
    const { form, keep, forget } = formFor(handCode)

    async function submit(reception: Reception) {
      try {
        const { errCode, errMsg } = await giveHand(tag, form.remark, reception)
        const issued = errCode === errCodes.success
        if (issued) msg('发牌成功')
        else msg(errCode === errCodes.operationRefused ? `发牌失败，${errMsg}` : errMsg || '发牌失败')
        if (!issued && errCode !== handRefusals.taken) return false
        forget()
        settled(issued)
        return true
      } catch (error) {
        msg(reasonOf(error))
        return false
      }
    }
    const cancelled = (await openLayer(IssueDialog, { handCode, form, submit })) === false
    if (cancelled) forget()
    else keep()
  }
}

/**
 * Releases a checkout's lock on a tag, whoever holds it. Returns true if the backend has replied, even with a
 * refusal.
 */
export async function unlock({ handCode }: HandTag) {
  const call = sendGet('/api/staffApplet/hand/unlockHand', { handCode })
  if (await replyOrToast(call)) msg('解锁手牌成功！')
  return call.then(
    () => true,
    () => false,
  )
}

/** Opens the page that books goods and services on a tag. With `ishandAdd`, the page offers no technicians. */
export const newConsumption = ({ roomId, roomCode, handId, handCode }: FullHandTag, ishandAdd: boolean) =>
  openPage('pages/newConsumer/index', {
    roomId: roomId ?? '',
    roomCode: roomCode ?? '',
    storeModel: storeModels.handTags,
    handId,
    handCode,
    ishandAdd,
  })
