/*
 * Turns a tap on a hand tag into the operation for which the search page was opened. The returned
 * function picks the action by `type` and runs it under a submit lock. Actions that end the page's
 * work go through `leaveAfter`, which also blocks further taps, or through `settle`, which
 * finishes the quick operation after a confirmed payment. A return may lead into the same
 * `settle`, so both ways end alike.
 */
import { errCodes, handRefusals, same, type FullHandTag, type HandTag } from '@contract'
import { ref } from 'vue'
import { sendOnce } from '@/common/sendOnce'
import { failedBy, replyOrToast } from '@/common/feedback'
import { dataOf } from '@/common/request'
import { Outdated, see, sendSeen } from '@/common/seen'
import { MENU_UNREAD, useRights } from '@/common/useRights'
import { checkOut } from '@/features/handTags/checkout'
import { newConsumption, useIssuing } from '@/features/handTags/operations'
import { useReturning } from '@/features/handTags/returning'
import { ownClockOf } from '@/features/ownClock/clock'
import { getStaffInfo } from '@/features/ownClock/requests'
import { CLOCK_CHANGED } from '@/features/technicians/clock'
import { finishQuickOperation } from '@/features/workbench/finishQuickOperation'
import { msg, useSubmitLock, relaunch, usePage } from '@/frame'
import type { MovingClock, SearchMode } from './modes'

/** A refusal without a meaning of its own. */
const OTHER_FAILURE = 1000000

/** What a tap on a tag does. `unmark` takes the highlight off all tags. */
export function useSearchActions(type: SearchMode, clock: MovingClock | undefined, unmark: () => void) {
  const { later, closePage } = usePage()
  const { menu, hasRight } = useRights(MENU_UNREAD)
  void menu.reload()

  const leaving = ref(false)
  // The delay leaves the page open for a moment. `leaving` is set at once and never reset, so a
  // tap in that time can't start a second operation.
  function leaveAfter(ms: number, leave: () => unknown = closePage) {
    leaving.value = true
    later(ms, leave)
  }

  /** The tags aren't returned after the payment, not even if the user began with a return. */
  async function settle(from: FullHandTag, tags: HandTag[], always = false) {
    if ((await checkOut({ from, tags, always }))?.confirmed) finishQuickOperation(closePage)
  }

  const takeBack = useReturning({
    closingCodes: [handRefusals.notReturnable, OTHER_FAILURE, errCodes.failure],
    answered: unmark,
    async canCheckOut() {
      // The menu was requested when the page opened, but it may not have arrived or may have
      // failed. It is then read again before the right is checked.
      if (!menu.data.value) await menu.reload()
      return hasRight('手牌管理', '结账')
    },
    settle: (from, tags) => settle(from, tags, true),
  })
  async function drawHand(tag: FullHandTag) {
    const outcome = await takeBack(tag)
    if (outcome === 'returned') leaveAfter(1000)
    else if (outcome === 'clocksEnded') leaveAfter(2000)
  }

  async function changHand({ handId, handCode }: FullHandTag) {
    // `clock` may be undefined in the other modes, but `ghsp` needs it.
    const { id, staffId } = clock!
    const seen = see('clock', {
      name: '您的钟',
      shown: clock,
      read: async () => ownClockOf(await dataOf(getStaffInfo())),
      change(_, now) {
        // A clock without a tag may have null, undefined or an empty string as its code; these
        // count as equal. A different clock id or another tag code, such as one changed on a
        // second phone, yields `CLOCK_CHANGED`.
        const isSame = same(now?.id, id) && (now?.handCode ?? '') === (clock!.handCode ?? '')
        return !isSame && CLOCK_CHANGED
      },
    })
    const call = sendOnce({
      key: `replace tag of clock ${id}`,
      order: handCode,
      send: () =>
        sendSeen('POST /api/staff/replaceHand', { companeRoomId: id, staffId, newHandId: handId }, seen),
      // Looks for the effect of the order: the user's clock still has the same id and now carries
      // the ordered tag code. Another id or code gives false.
      async trace({ order }) {
        const now = ownClockOf(await dataOf(getStaffInfo()))
        return same(now?.id, id) && same(now?.handCode, order) && `手牌已更换为【${order}】`
      },
      certain: true,
    })
    if (!(await replyOrToast(call))) {
      // The clock isn't the one for which the page was opened: every further try would be refused, too.
      if (await failedBy(call, Outdated)) closePage()
      return unmark()
    }
    msg('更换手牌成功')
    // Starts afresh at the studio page instead of going back.
    leaveAfter(2000, () => relaunch('pages/studio'))
  }

  const actions: Record<SearchMode, (tag: FullHandTag) => Promise<unknown>> = {
    spfp: useIssuing((issued) => issued && leaveAfter(2000)),
    spxz: (tag) => newConsumption(tag, true),
    spjz: (tag) => settle(tag, [tag]),
    sptp: drawHand,
    ghsp: changHand,
  }
  // `leaving` is checked before `mark`, so a late tap doesn't even highlight its tag.
  return useSubmitLock(async (tag: FullHandTag, mark: () => void) => {
    if (leaving.value) return
    mark()
    await actions[type](tag)
  })
}
