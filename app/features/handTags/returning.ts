import { errCodes, handRefusals, returnReasons, same, type FullHandTag, type HandTag } from '@contract'
import { replyOrLongToast, longToast, toastReason } from '@/common/feedback'
import { useTurns } from '@/common/inTurn'
import { reasonOf } from '@/common/request'
import { allLooks, ifPermitted, justSeen, Outdated, seeAll } from '@/common/seen'
import { readStay, seeTag, type Stay } from '@/features/guests/seeTag'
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
 * Returns a function that takes back a tag or its whole group, after asking for the reason. `guest` is who had the tag
 * when the user saw it. The function resolves with `returned`, with `clocksEnded` if running services were ended for it,
 * or with `undefined` if the tag wasn't returned.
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

  return async function takeBack(tag: FullHandTag, guest = seeTag(tag)) {
    const looks = allLooks([readGroup(tag), ifPermitted(guest.check())])
    const [group] = (await ifStillHere(looks).catch(toastReason)) ?? []
    if (!group) return undefined
    // The others are looked at while the user chooses a reason.
    const guests = new Map(
      group.map((one) => [String(one.id), same(one.id, tag.id) ? guest : seeTag(one)] as const),
    )

    // The latest attempt. It counts even if the user left the dialog before the reply.
    let sent: ReturnType<typeof send> | undefined
    async function submit(tags: HandTag[], returnReason: string) {
      const theirs = tags.map(({ id }) => guests.get(String(id))!)
      sent = send({ handCode: tag.handCode, tags, guests: seeAll('tags', theirs), returnReason })
      return (await sent).closes
    }
    await openLayer(ReturnDialog, { tag, group, submit })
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

/** What keeps a tag from being returned, if anything does. */
const objectionTo = ({ handCode }: HandTag) =>
  checkHand(handCode).then(
    ({ result, reason }) => (result ? undefined : new Error(reason)),
    (error: unknown) => error,
  )

/**
 * Returns tags by itself after they have been paid. Those of one payment are returned together. If that isn't
 * possible yet, `takeBack` shows why, and tries again at its next call.
 */
export function usePaidTags(returned: () => unknown) {
  const waiting = new Set<Stay[]>()
  const { inTurn, busy } = useTurns()

  /** Returns true if these tags need no further attempt. */
  async function tryToReturn(paid: Stay[]) {
    const looks = paid.map((tag) => Promise.all([tag, readStay(tag), objectionTo(tag)]))
    // Leaves out tags that have been returned meanwhile: another guest may have them by now.
    const isStillOut = ([tag, now]: [Stay, Stay, unknown]) =>
      now.storeTime !== null && now.storeTime === tag.storeTime
    const left = (await Promise.all(looks)).filter(isStillOut)
    const tags = left.map(([tag]) => tag)
    if (!tags[0]) return true
    const objection = left.map((one) => one[2]).find(Boolean)
    if (objection) throw objection
    const guests = justSeen('tags', tags)
    const done = await replyOrLongToast(
      sendReturn({ handCode: tags[0].handCode, tags, guests, returnReason: returnReasons.paid }),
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
