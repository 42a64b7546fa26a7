import { handOps as op, same, type FullHandTag, type HandTag, type Id } from '@contract'
import { computed, ref } from 'vue'
import { replyOrLongToast, toastOutcome, prefixed, toastReason, replyOrToast } from '@/common/feedback'
import { sendOnce } from '@/common/sendOnce'
import { sendGet, sendPost } from '@/common/request'
import { GuestChanged } from '@/common/seenGuests'
import RemarkDialog from '@/components/RemarkDialog.vue'
import { checkOut, onTagsChanged } from '@/features/handTags/checkout'
import { newConsumption, unlock, useIssuing } from '@/features/handTags/operations'
import { needSameGuest, readGroup, readTag, type Stay } from '@/features/handTags/requests'
import { usePaidTags, useReturning } from '@/features/handTags/returning'
import { useTagRights } from '@/features/handTags/rights'
import { ifStillHere, msg, useSubmitLock, openLayer, openPage, showModal, usePage, waitFor } from '@/frame'
import { useStoreSettings } from '@/store/settings'
import ChooseTagRoom from './ChooseTagRoom.vue'
import type { useTagRecord } from './useTagRecord'

/** The operations of the tag page. `handOver` closes the page and leaves it to the board to return these paid tags. */
export function useTagOperations(record: ReturnType<typeof useTagRecord>, handOver: (paid: Stay[]) => void) {
  const { tag, bill, members, reload } = record
  const { handCode } = tag.value
  const { later, closePage } = usePage()
  const store = useStoreSettings()
  const { menu, rights, canCheckOut } = useTagRights()

  const leaving = ref(false)
  function leaveAfter(ms: number) {
    leaving.value = true
    later(ms, closePage)
  }
  /** After a refusal the page reloads, because the tag may have changed. */
  function conclude(done: boolean, ms: number) {
    if (done) leaveAfter(ms)
    else void reload()
    return done
  }

  const paid = usePaidTags(() => {
    msg('退牌成功！')
    leaveAfter(2000)
  })
  onTagsChanged(() => Promise.all([reload(), menu.reload(), paid.takeBack()]))

  async function settle(from: FullHandTag, tags: HandTag[]) {
    const payment = await checkOut({ from, tags, members: () => members.value ?? [] })
    if (payment?.confirmed) handOver(payment.stays)
    else if (payment) paid.add(payment.stays)
  }

  async function settleGroup() {
    const group = await ifStillHere(readGroup(tag.value)).catch(toastReason)
    if (group) await settle(tag.value, group)
  }

  async function openBill(type: 1 | 2) {
    const stays = await openPage('pages/storeOperations/handDetail', { tag: tag.value, type })
    if (stays) paid.add(stays)
  }

  /**
   * Moves the tag into a room, or with `null` out of its present one. Sent with `sendOnce`: if the first request
   * arrived without a reply, a second one would be refused, and the user would think that it failed.
   */
  const moveTo = (roomId: Id | null) =>
    sendOnce({
      key: `move tag ${tag.value.id}`,
      order: roomId,
      send: () =>
        roomId === null
          ? sendGet('/api/staffApplet/hand/handOutRoom', { handCodeString: handCode })
          : sendGet('/api/staffApplet/hand/handInRoom', { handCodeString: handCode, roomId }),
      async trace({ order }) {
        const now = await readTag(tag.value)
        if (order === null) return !now.roomId && `手牌【${handCode}】已出房`
        return same(now.roomId, order) && `手牌【${handCode}】已进入房间【${now.roomCode}】`
      },
      certain: true,
    })

  async function enterRoom() {
    const call = sendPost('/api/staffApplet/room/getRoomForGuestHand')
    const reply = await ifStillHere(replyOrLongToast(call, prefixed('获取空闲手牌失败')))
    if (!reply) return
    if (!reply.data.length) return showModal({ title: '手牌进房提示', content: '暂无可用房间' })
    const rooms = reply.data.map(({ id, roomCode, roomName }) => ({
      value: id,
      name: store.showCode ? roomCode : roomName,
    }))
    const seen = bill.value
    async function submit(roomId: Id) {
      // Returning true closes the dialog: the room was meant for a guest who has left.
      if (!(await waitFor(isCurrent(seen)))) return true
      return conclude(await toastOutcome(moveTo(roomId), '手牌进房成功', prefixed('手牌进房失败')), 1000)
    }
    return openLayer(ChooseTagRoom, { rooms, submit })
  }

  async function leaveRoom() {
    conclude(await toastOutcome(moveTo(null), '手牌出房成功'), 2000)
  }

  const takeBack = useReturning({
    answered: (returned) => returned || reload(),
    canCheckOut: () => canCheckOut.value,
    settle,
  })
  async function returnTag() {
    if (await takeBack(tag.value)) leaveAfter(2000)
  }

  function editRemark() {
    const seen = bill.value
    async function submit(remark: string) {
      // Returning true closes the dialog: the remark was meant for a guest who has left.
      if (!(await waitFor(isCurrent(seen)))) return true
      const call = sendGet('/api/staffApplet/hand/updateHandRemark', { remark, handCode })
      if (!(await replyOrToast(call, prefixed('修改备注失败')))) return false
      msg('备注修改成功！')
      await record.showRemark(remark)
      return true
    }
    return openLayer(RemarkDialog, { remark: tag.value.remark, submit })
  }

  const issue = useIssuing(reload)
  const operations: Record<number, () => Promise<unknown>> = {
    [op.leaveRoom]: leaveRoom,
    [op.enterRoom]: enterRoom,
    [op.consume]: () => newConsumption(tag.value, true),
    [op.settleOne]: () => settle(tag.value, [tag.value]),
    [op.settleGroup]: settleGroup,
    [op.takeBack]: returnTag,
    // This page is for tags in use, but the tag may have been returned or locked since the board was loaded.
    [op.issue]: () => issue(tag.value),
    [op.unlock]: () => unlock(tag.value).then(reload),
  }

  /**
   * True if the tag still has the guest whom the page shows. If that can't be checked it counts as true, and the
   * operation itself reports the failure.
   */
  async function isCurrent(seen = bill.value) {
    try {
      if (seen) await needSameGuest({ ...tag.value, storeTime: seen.storeTime })
    } catch (error) {
      if (!(error instanceof GuestChanged)) return true
      toastReason(error)
      void reload()
      return false
    }
    return true
  }
  const choose = useSubmitLock(async (id: number) => {
    if (await ifStillHere(isCurrent())) await operations[id]!()
  })
  const busy = computed(() => choose.busy.value || paid.busy.value || leaving.value)

  return { menu, rights, choose, busy, openBill, editRemark, isCurrent }
}
