import { errCodes, handRefusals, returnReasons, same, type FullHandTag, type HandTag } from '@contract'
import { replyOrLongToast, longToast, toastReason } from '@/common/feedback'
import { useTurns } from '@/common/inTurn'
import { reasonOf } from '@/common/request'
import { Outdated } from '@/common/seen'
import { readStay, type Stay } from '@/features/guests/seeTag'
import { emit, ifStillHere, msg, openLayer, showModal, usePage, waitFor } from '@/frame'
import { checkHand, readGroup, sendReturn, type TagReturn } from './requests'
import ReturnDialog from './ReturnDialog.vue'

/** Leaves time to read the toast that says why the checkout page is about to open. */
const BEFORE_TILL = 1500

interface ReturnHost {
  /** More refusals after which the dialog closes, besides those that this module handles. */
  closingCodes?: number[]
  /** Called when the backend has replied, or when a tag turned out to have another guest. */
  answered: (returned: boolean) => unknown
  canCheckOut: () => boolean | Promise<boolean>
  /** Called when the backend says that some of the tags aren't paid, and the user may settle them. */
  settle: (tag: FullHandTag, tags: HandTag[]) => Promise<unknown>
}

/**
 * Returns a function that takes back a tag or its whole group, after asking for the reason. It resolves with
 * `returned`, with `clocksEnded` if running services were ended for it, or with `undefined` if the tag wasn't
 * returned.
 */
export function useReturning({ closingCodes = [], answered, canCheckOut, settle }: ReturnHost) {
  const { active, pause } = usePage()
  const closing = [errCodes.success, handRefusals.unpaid, handRefusals.beingServed, ...closingCodes]

  async function send(request: TagReturn) {
    try {
      const { errCode, errMsg } = await waitFor(sendReturn(request))
      if (errCode === errCodes.success) msg('退牌成功！')
      else if (errCode !== handRefusals.beingServed) longToast(errMsg || '退牌失败')
      answered(errCode === errCodes.success)
      // The user has gone back to the board already, which loaded its tags before this reply.
      if (!active.value) emit('tagReturned')
      return { request, errCode, errMsg, closes: closing.includes(errCode) }
    } catch (error) {
      toastReason(error)
      if (error instanceof Outdated) answered(false)
      return { closes: error instanceof Outdated }
    }
  }

  return async function takeBack(tag: FullHandTag) {
    const group = await ifStillHere(readGroup(tag).then((tags) => Promise.all(tags.map(readStay)))).catch(
      toastReason,
    )
    const own = group?.find(({ id }) => same(id, tag.id))
    if (!group || !own) return undefined

    // The latest attempt. It counts even if the user left the dialog before the reply.
    let sent: ReturnType<typeof send> | undefined
    async function submit(tags: Stay[], returnReason: string) {
      sent = send({ handCode: tag.handCode, tags, returnReason })
      return (await sent).closes
    }
    await openLayer(ReturnDialog, { tag: own, group, submit })
    const outcome = await sent
    if (!outcome?.request) return undefined

    const { request, errCode, errMsg } = outcome
    if (errCode === errCodes.success) return 'returned'
    if (errCode === handRefusals.unpaid && (await canCheckOut())) {
      await pause(BEFORE_TILL)
      if (active.value) await settle(tag, request.tags)
    } else if (errCode === handRefusals.beingServed) {
      if (!active.value) longToast(errMsg)
      else if (
        (await showModal({ title: '提示', content: errMsg, nevertheless: '确定' })) &&
        (await replyOrLongToast(sendReturn(request, true)))
      )
        return 'clocksEnded'
    }
    return undefined
  }
}

/**
 * Returns tags by itself after they have been paid. Those of one payment are returned together. If that isn't
 * possible yet, `takeBack` shows why, and tries again at its next call.
 */
export function usePaidTags(returned: () => unknown) {
  const waiting = new Set<Stay[]>()
  const { inTurn, busy } = useTurns()

  /** Returns true if these tags need no further attempt. */
  async function tryToReturn(paid: Stay[]) {
    const now = await Promise.all(paid.map(readStay))
    // Leaves out tags that have been returned meanwhile: another guest may have them by now.
    const tags = now.filter(({ storeTime }, at) => storeTime && storeTime === paid[at]!.storeTime)
    if (!tags[0]) return true
    const checks = await Promise.all(tags.map(({ handCode }) => checkHand(handCode)))
    const objection = checks.find(({ result }) => !result)
    if (objection) throw new Error(objection.reason)
    const done = await replyOrLongToast(
      sendReturn({ handCode: tags[0].handCode, tags, returnReason: returnReasons.paid }),
    )
    if (done) returned()
    return !!done
  }

  async function tryAll() {
    for (const paid of waiting)
      if (await tryToReturn(paid).catch((error: unknown) => msg(reasonOf(error)))) waiting.delete(paid)
  }
  /**
   * A call during an attempt starts another one afterwards, because the running one may have found the tags still
   * locked.
   */
  async function takeBack() {
    if (waiting.size) await inTurn(tryAll)
  }

  return { add: (paid: Stay[]) => void waiting.add(paid), takeBack, busy }
}
