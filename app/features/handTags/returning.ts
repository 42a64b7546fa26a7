import { errCodes, handRefusals, returnReasons, type FullHandTag, type HandTag } from '@contract'
import { readonly, shallowRef } from 'vue'
import { ask, say, sayWhy } from '@/common/answers'
import { reasonOf } from '@/common/request'
import { here, msg, openLayer, showModal, usePage, waitFor } from '@/frame'
import { readStay, type Stay } from './checkout'
import { checkHand, readGroup, sendReturn, type TagReturn } from './requests'
import ReturnDialog from './ReturnDialog.vue'

/** Time to read why the till is about to open. */
const BEFORE_TILL = 1500

interface ReturnHost {
  /** Refusals after which the dialog closes, beside those that lead on to something else. */
  closingCodes?: number[]
  /** The backend has had its say. */
  answered: (returned: boolean) => unknown
  canCheckOut: () => boolean
  /** These tags still owe, and the user may settle them. */
  settle: (tag: FullHandTag, tags: HandTag[]) => Promise<unknown>
}

/**
 * Takes a tag back, or its group, for a reason that the user gives. Answers `returned`, or `clocksEnded` when
 * services ended with it; nothing when it stays.
 */
export function useReturning({ closingCodes = [], answered, canCheckOut, settle }: ReturnHost) {
  const { active, later } = usePage()
  const closing = [errCodes.success, handRefusals.unpaid, handRefusals.beingServed, ...closingCodes]

  async function send(request: TagReturn) {
    const reply = await waitFor(sendReturn(request)).catch(sayWhy)
    if (!reply) return undefined
    const { errCode, errMsg } = reply
    if (errCode === errCodes.success) msg('退牌成功！')
    else if (errCode !== handRefusals.beingServed) say(errMsg || '退牌失败')
    answered(errCode === errCodes.success)
    return { request, errCode, errMsg }
  }

  return async function takeBack(tag: FullHandTag) {
    const group = await here(readGroup(tag)).catch(sayWhy)
    if (!group) return undefined

    // The last try counts, also when the dialog was left before its reply.
    let sent: ReturnType<typeof send> | undefined
    async function submit(tags: HandTag[], returnReason: string) {
      const reply = await (sent = send({ handCode: tag.handCode, tags, returnReason }))
      return !!reply && closing.includes(reply.errCode)
    }
    await openLayer(ReturnDialog, { tag, group, submit })
    const outcome = await sent
    if (!outcome) return undefined

    const { request, errCode, errMsg } = outcome
    if (errCode === errCodes.success) return 'returned'
    if (errCode === handRefusals.unpaid && canCheckOut()) {
      await new Promise<void>((resolve) => later(BEFORE_TILL, resolve))
      if (active.value) await settle(tag, request.tags)
    } else if (errCode === handRefusals.beingServed) {
      if (!active.value) say(errMsg)
      else if (
        (await showModal({ title: '提示', content: errMsg })) &&
        (await ask(sendReturn(request, true)))
      )
        return 'clocksEnded'
    }
    return undefined
  }
}

/**
 * The tags that were paid and are to come back by themselves. Those of one payment come back together; while they may
 * not, `takeBack` says why and keeps them for its next call.
 */
export function usePaidTags(returned: () => unknown) {
  const waiting = new Set<Stay[]>()
  const busy = shallowRef(false)

  /** Answers whether nothing is left to do for them. */
  async function tryToReturn(paid: Stay[]) {
    const now = await Promise.all(paid.map(readStay))
    // The others were returned meanwhile, and may be another guest's by now.
    const tags = now.filter(({ storeTime }, at) => storeTime && storeTime === paid[at]!.storeTime)
    if (!tags[0]) return true
    const checks = await Promise.all(tags.map(({ handCode }) => checkHand(handCode)))
    const objection = checks.find(({ result }) => !result)
    if (objection) throw new Error(objection.reason)
    const done = await ask(sendReturn({ handCode: tags[0].handCode, tags, returnReason: returnReasons.paid }))
    if (done) returned()
    return !!done
  }

  async function takeBack() {
    if (busy.value || !waiting.size) return
    busy.value = true
    for (const paid of waiting)
      if (await tryToReturn(paid).catch((error: unknown) => msg(reasonOf(error)))) waiting.delete(paid)
    busy.value = false
  }

  return { add: (paid: Stay[]) => void waiting.add(paid), takeBack, busy: readonly(busy) }
}
