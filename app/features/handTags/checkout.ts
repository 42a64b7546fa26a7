import { errCodes, type BoundMember, type HandTag } from '@contract'
import { dataOf, reasonOf, sendGet } from '@/common/request'
import { onLockRelease } from '@/features/rooms/checkoutLock'
import { cannotSettle, lockedModal } from '@/features/rooms/leaving'
import { tagLists } from '@/features/rooms/operations'
import { ifStillHere, msg, onShow, openPage, showModal, usePage } from '@/frame'
import { codesOf, readStay, readTag, type Stay } from './requests'

/** The tags that the till was given, once they are paid. */
export interface Payment {
  stays: Stay[]
  /** The cashier has confirmed the till's last message. */
  confirmed: boolean
}

interface Checkout {
  /** The tag that it starts from: the till is given its room. */
  from: HandTag
  tags: HandTag[]
  /** Those whom the till offers. */
  members?: () => Promise<BoundMember[]> | BoundMember[]
  /** The till opens even when there is nothing to pay. */
  always?: boolean
}

/** Asks anew what stands in the way; answers with what the till needs, or with how to tell the user. */
async function prepare({ from, tags, members, always }: Checkout) {
  const [place, stays] = await Promise.all([readTag(from), Promise.all(tags.map(readStay))])
  if (!always && !stays.some(({ hasOpenLines }) => hasOpenLines)) throw new Error('手牌未消费')
  const locks = sendGet('/api/staffApplet/room/checkHandLock', { handCodeString: codesOf(tags).join(',') })
  const { errCode } = await locks.catch((error: unknown) => {
    throw new Error(`检查是否有锁定手牌失败：${reasonOf(error)}`)
  })
  if (errCode === errCodes.noHandTags) return { obstacle: cannotSettle('房间无结账手牌') }
  const locked = await dataOf(locks)
  return locked?.length
    ? { obstacle: lockedModal(locked) }
    : { place, stays, bindMemberList: await members?.() }
}

/** Until its opener has heard that it has closed. */
let isTillOpen = false

/** Hands tags to the till. Nothing comes back when it couldn't open, or was left without a payment. */
export async function checkOut(checkout: Checkout): Promise<Payment | undefined> {
  const ready = await ifStillHere(prepare(checkout)).catch((error: unknown) => void msg(reasonOf(error)))
  if (ready?.obstacle) await showModal(ready.obstacle)
  if (!ready?.stays) return undefined

  const { roomId, roomCode } = ready.place
  isTillOpen = true
  const confirmed = await openPage('pages/checkOut/index', {
    roomIds: roomId ? [roomId] : [],
    roomCodes: roomCode ? [roomCode] : [],
    ...tagLists(checkout.tags),
    bindMemberList: ready.bindMemberList,
  })
  isTillOpen = false
  return confirmed === undefined ? undefined : { stays: ready.stays, confirmed }
}

/**
 * When a page is to read its tags anew: whenever it is shown, when a till has tried to free them, and when one
 * was returned after its own page had closed. Back from a till
 * that was left unpaid it waits for that: a moment earlier it would find them locked.
 */
export function onTagsChanged(reload: () => unknown) {
  const { active, listen } = usePage()
  listen('tagReturned', () => active.value && reload())
  onShow(() => isTillOpen || reload())
  onLockRelease(() => active.value && reload())
}
