import { errCodes, handRefusals, storeModels, type PickerRoom } from '@contract'
import { failedBy, replyOrLongToast, toastOutcome, prefixed, longToast } from '@/common/feedback'
import { loadMenu } from '@/common/loadMenu'
import { hasRight } from '@/common/menu'
import { hasOwnText, reasonOf } from '@/common/request'
import { Outdated } from '@/common/seen'
import { whenFree } from '@/features/bills/checkoutLock'
import { cannotSettle } from '@/features/bills/settling'
import { hasSameGuests, shownRoom, type SeenRoom } from '@/features/guests/seeRoom'
import { bindMember } from '@/features/members'
import { confirmLeaving, dueOf, letLeave } from '@/features/rooms/leaving'
import * as rooms from '@/features/rooms/operations'
import { chooseTag, newConsumption } from '@/features/rooms/tags'
import { finishQuickOperation } from '@/features/workbench/finishQuickOperation'
import { ifStillHere, openPage, showModal, usePage } from '@/frame'
import { useStoreSettings } from '@/store/settings'
import type { PickerMode } from './modes'

/** The refusals because of an unpaid bill: that of the room, or of a hand tag. */
const UNPAID = [errCodes.unpaidBill, handRefusals.unpaid]

/** The chosen room, with the guests whom it had at the tap. */
type Chosen = PickerRoom & SeenRoom

/** What each mode does with the chosen room. If one rejects, the user hasn't been told the reason yet. */
export function usePickerActions(reload: () => unknown) {
  const page = usePage()
  const store = useStoreSettings()

  const toastWith = (words: string) => (error: unknown) => {
    // Others have the room by now, so the list is out of date, too.
    if (error instanceof Outdated) reload()
    longToast((hasOwnText(error) ? '' : words) + reasonOf(error))
  }

  /**
   * Goes back to the quick operations if the user came from there. Otherwise the picker stays open for the next room.
   */
  const finish = () => page.active.value && finishQuickOperation(() => {})

  async function vacate(room: Chosen) {
    const outcome = await letLeave(room, '退房成功', UNPAID)
    if (outcome === 'declined') longToast('取消退房')
    else if (outcome === 'toSettle') await settleIfPermitted(room)
    else if (outcome === 'left') {
      reload()
      page.later(1000, finish)
    }
  }

  async function settleIfPermitted(room: Chosen) {
    const menu = await ifStillHere(loadMenu())
    if (menu && hasRight(menu, '房态技师', '房间结账')) await settle(room)
    else if (menu) longToast('您没有结账权限！')
  }

  /** The guests leave when the cashier confirms the payment. */
  async function settle(room: Chosen) {
    const { storeModel } = store
    const due = await dueOf(room, storeModel, {
      alone: true,
      unreported: (cardNos) => cannotSettle(`【${room.name}】房间有【${cardNos.join(',')}】技师未报钟！`),
      noTags: { title: '提示', content: `【${room.code}】号房间暂无手牌！` },
    }).catch(toastWith(storeModel === storeModels.handTags ? '获取指定房间手牌失败：' : ''))
    if (!due) return
    const till = { ...due.bill, showHomeName: !store.showCode }
    if (!(await openPage('pages/checkOut/index', till))) return
    // A locked room can't be vacated. This waits for its release, and repeats that if it has failed.
    await whenFree(till)
    await vacate(room)
  }

  const actions: Record<Exclude<PickerMode, 'dpbz'>, (room: Chosen) => Promise<unknown>> = {
    async kf(room) {
      const call = rooms.openRoom(room)
      const done = await toastOutcome(call, '接待开房成功！', prefixed('接待开房失败,'))
      if (done || (await failedBy(call, Outdated))) reload()
      if (done) finish()
    },
    dp: ({ id, code, status }) => openPage('pages/dispatch/index', { room: { id, code, status } }),
    xzxf: (room) =>
      newConsumption(room, store.storeModel, () =>
        chooseTag(room, prefixed('获取指定房间手牌失败：'), '请先选择一个手牌'),
      ),
    jz: settle,
    async hjfw({ code }) {
      const call = replyOrLongToast(rooms.callWaiter(code), prefixed('呼叫服务员失败：'))
      const isHere = !!(await ifStillHere(call))
      if (!(await call)) return
      const content = `房间【${code}】呼叫服务员成功！`
      if (!isHere) return longToast(content)
      await showModal({ title: '提示', content })
      finish()
    },
    xzhj: async (room) =>
      (await hasSameGuests(room)) &&
      openPage('pages/createCall/index', { roomId: room.id, roomCode: room.code }),
    async tf(room) {
      const unread = '获取房间详情失败：'
      const texts = { billing: '房间计费未结束，不能退房!', unknown: (reason: string) => unread + reason }
      if (await confirmLeaving(room, texts).catch(toastWith(unread))) await vacate(room)
    },
    bdhy: async (room) => bindMember({ room: await shownRoom(room) }),
  }
  return actions
}
