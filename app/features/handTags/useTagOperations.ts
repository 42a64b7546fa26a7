import { handOps as op, same, type FullHandTag, type HandTag, type Id } from '@contract'
import { computed, ref } from 'vue'
import {
  failedBy,
  replyOrLongToast,
  toastOutcome,
  prefixed,
  toastReason,
  replyOrToast,
} from '@/common/feedback'
import { soon } from '@/common/looks'
import { sendOnce } from '@/common/sendOnce'
import { dataOf, sendPost } from '@/common/request'
import {
  allLooks,
  amend,
  ifPermitted,
  justSeen,
  Outdated,
  see,
  seeAll,
  sendSeen,
  stillHolds,
  type Seen,
} from '@/common/seen'
import { MENU_UNREAD, useRights } from '@/common/useRights'
import RemarkDialog from '@/components/RemarkDialog.vue'
import { heldMark, roomsToTake, seeRoom, type SeenRoom } from '@/features/guests/seeRoom'
import { seeTag, type Stay } from '@/features/guests/seeTag'
import { checkOut, onTagsChanged } from '@/features/handTags/checkout'
import { newConsumption, unlock, useIssuing } from '@/features/handTags/operations'
import { readGroup, readTag } from '@/features/handTags/requests'
import { usePaidTags, useReturning } from '@/features/handTags/returning'
import { ifStillHere, msg, useSubmitLock, openLayer, openPage, showModal, usePage, waitFor } from '@/frame'
import { useStoreSettings } from '@/store/settings'
import ChooseTagRoom from './ChooseTagRoom.vue'
import type { useTagRecord } from './useTagRecord'

/** The operations of the tag page. `handOver` closes the page and leaves it to the board to return these paid tags. */
export function useTagOperations(record: ReturnType<typeof useTagRecord>, handOver: (paid: Stay[]) => void) {
  const { tag, bill, reload } = record
  const { id, handCode } = tag.value
  const { later, closePage } = usePage()
  const store = useStoreSettings()
  const { menu, hasRight, rightsBelow } = useRights(MENU_UNREAD)

  const leaving = ref(false)
  function leaveAfter(ms: number) {
    leaving.value = true
    later(ms, closePage)
  }

  const paid = usePaidTags(() => {
    msg('退牌成功！')
    leaveAfter(2000)
  })
  onTagsChanged(() => {
    const loaded = Promise.all([reload(), menu.reload(), paid.takeBack()])
    // Until the page can offer something, it has to say that it is loading.
    return menu.data.value ? loaded : waitFor(loaded)
  })

  const arrival = computed(() => bill.value?.storeTime)
  /**
   * The guest whom the page shows. After a refusal, what was found then counts for the next try, until the page knows it,
   * too.
   */
  const guests = computed(() => seeTag({ id, handCode, storeTime: arrival.value }))
  const isCurrent = () => stillHolds(ifPermitted(guests.value.check()))

  async function settle(from: FullHandTag, tags: HandTag[], always = false) {
    const payment = await checkOut({ from, tags, always, guests: guests.value })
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
   * Moves the tag into a room, or out of its present one. Sent with `sendOnce`: if the first request arrived without a
   * reply, a second one would be refused, and the user would think that it failed.
   */
  const moveTo = (room: SeenRoom | 'out' | 'unchosen', guest: Seen<'tags'>) =>
    sendOnce({
      // Who lets a guest out again isn't trying a second time to let them in.
      key: `${room === 'out' ? 'tag out' : 'tag in'} ${tag.value.id}`,
      order: typeof room === 'object' ? room.id : room,
      send() {
        const tags = { handCodeString: handCode }
        if (room === 'out') return sendSeen('GET /api/staffApplet/hand/handOutRoom', tags, guest)
        // Without a room the backend refuses, and says what is missing.
        const [roomId, seen] = room === 'unchosen' ? ['', seeAll('room', [])] : [room.id, room.seen]
        return sendSeen('GET /api/staffApplet/hand/handInRoom', { ...tags, roomId }, guest, seen)
      },
      async trace({ order }) {
        const now = await readTag(tag.value)
        if (order === 'out') return !now.roomId && `手牌【${handCode}】已出房`
        return same(now.roomId, order) && `手牌【${handCode}】已进入房间【${now.roomCode}】`
      },
      certain: true,
    })

  async function enterRoom() {
    const call = sendPost('/api/staffApplet/room/getRoomForGuestHand')
    // Tells which of the listed rooms have no guests. If it can't be read, a room is looked at when it is chosen.
    const roomsWithoutGuests = dataOf(roomsToTake()).catch(() => [])
    const looks = Promise.all([replyOrLongToast(call, prefixed('获取空闲手牌失败')), isCurrent()])
    const [reply, holds] = (await ifStillHere(looks)) ?? []
    if (!reply || !holds) return
    if (!reply.data.length) return showModal({ title: '手牌进房提示', content: '暂无可用房间' })
    const vacant = (await soon(roomsWithoutGuests)) ?? []
    const rooms = reply.data.map((room) => ({
      ...room,
      code: room.roomCode,
      status: vacant.find(({ id }) => same(id, room.id))?.status,
    }))
    const options = rooms.map(({ id, roomCode, roomName, status }) => ({
      value: id,
      name: store.showCode ? roomCode : roomName,
      note: heldMark({ status }),
    }))

    const guest = guests.value
    let chosen: SeenRoom | undefined
    const choose = (roomId: Id) => {
      const room = rooms.find(({ id }) => id === roomId)
      chosen = room && seeRoom(room)
    }
    async function submit() {
      const move = moveTo(chosen ?? 'unchosen', guest)
      const done = await toastOutcome(move, '手牌进房成功', prefixed('手牌进房失败'))
      if (done) leaveAfter(1000)
      // A colleague may have taken the guest into a room already.
      else await soon(reload(), 3000)
      return done || !!tag.value.roomId || failedBy(move, Outdated)
    }
    return openLayer(ChooseTagRoom, { rooms: options, choose, submit })
  }

  /** The tag in the room that the page shows. A colleague may have moved the guest on. */
  const inRoom = computed(() =>
    see('tags', {
      name: `手牌${handCode}`,
      shown: tag.value,
      read: () => readTag(tag.value),
      change: ({ roomId, roomCode }, now) =>
        !same(roomId, now.roomId) && `手牌【${handCode}】已不在房间【${roomCode}】，请重新操作`,
    }),
  )
  async function leaveRoom() {
    const guest = seeAll('tags', [guests.value, inRoom.value])
    if (await toastOutcome(moveTo('out', guest), '手牌出房成功')) leaveAfter(2000)
    else void reload()
  }

  const takeBack = useReturning({
    answered: (returned) => returned || reload(),
    canCheckOut: () => hasRight('手牌管理', '结账'),
    settle: (from, tags) => settle(from, tags, true),
  })
  async function returnTag() {
    if (await takeBack(tag.value, guests.value)) leaveAfter(2000)
  }

  function editRemark() {
    const guest = guests.value
    const shown = tag.value
    async function submit(remark: string) {
      const call = amend({
        shown,
        change: { remark },
        async read() {
          // If another guest has the tag by now, their remark mustn't be taken for a colleague's change.
          const [now] = await allLooks([readTag(shown), ifPermitted(guest.check())])
          return now
        },
        rival: (now) => `手牌${handCode}的备注已被改为“${now.remark ?? ''}”。`,
        save(now, seen) {
          const sent = { remark: now.remark ?? '', handCode }
          return sendSeen('GET /api/staffApplet/hand/updateHandRemark', sent, justSeen('tags', now), seen)
        },
      })
      if (!(await replyOrToast(call, prefixed('修改备注失败')))) {
        const isOutdated = await failedBy(call, Outdated)
        if (isOutdated) void reload()
        return isOutdated
      }
      msg('备注修改成功！')
      await record.showRemark(remark)
      return true
    }
    return openLayer(RemarkDialog, { remark: shown.remark ?? '', submit })
  }

  const issue = useIssuing(reload)
  const operations: Record<number, () => Promise<unknown>> = {
    [op.leaveRoom]: leaveRoom,
    [op.enterRoom]: enterRoom,
    [op.consume]: async () => (await ifStillHere(isCurrent())) && newConsumption(tag.value, true),
    [op.settleOne]: () => settle(tag.value, [tag.value]),
    [op.settleGroup]: settleGroup,
    [op.takeBack]: returnTag,
    // This page is for tags in use, but the tag may have been returned or locked since the board was loaded.
    [op.issue]: () => issue(tag.value),
    [op.unlock]: () => unlock(tag.value).then(reload),
  }

  const choose = useSubmitLock(async (id: number) => void (await operations[id]!()))
  const busy = computed(() => choose.busy.value || paid.busy.value || leaving.value)

  return { menu, hasRight, rightsBelow, choose, busy, openBill, editRemark, guests, isCurrent }
}
