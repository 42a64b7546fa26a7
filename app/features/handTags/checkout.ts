import { errCodes, same, type FullHandTag, type HandTag } from '@contract'
import { dataOf, reasonOf } from '@/common/request'
import { allLooks, ifPermitted, type Seen } from '@/common/seen'
import { checkHandLock, onLockRelease } from '@/features/bills/checkoutLock'
import { cannotSettle, lockedModal, tagLists } from '@/features/bills/settling'
import { codesOf, readStay, type Stay } from '@/features/guests/seeTag'
import { ifStillHere, msg, onShow, openPage, showModal, usePage } from '@/frame'
import { readTag } from './requests'

/** The tags whose bill has been paid at the checkout. */
export interface Payment {
  stays: Stay[]
  /** True if the cashier has confirmed "结账成功！". */
  confirmed: boolean
}

interface Checkout {
  /** The tag on which the user tapped "结账", as the page shows it. The checkout page gets its room. */
  from: FullHandTag
  tags: HandTag[]
  /** Opens the checkout page even if `from` has nothing to pay. */
  always?: boolean
  /** The guests whom the page shows with these tags. If others have them by now, the checkout page doesn't open. */
  guests?: Seen<'tags'>
}

/**
 * Checks with fresh data whether the tags can be settled. Returns what the checkout page needs, or the dialog that
 * says what stands in the way. Whoever may not read the data settles what the page shows.
 */
async function prepare({ from, tags, always }: Checkout) {
  const locks = checkHandLock(codesOf(tags))
  // Nobody waits for it if there is nothing to settle.
  locks.catch(() => {})
  const [place = from, stays] = await Promise.all([
    ifPermitted(readTag(from)),
    Promise.all(tags.map(readStay)),
  ])
  const own = stays.find(({ id }) => same(id, from.id))
  const owes = own?.hasOpenLines ?? Number(from.unPayMoney) !== 0
  if (!always && !owes) throw new Error('手牌未消费')
  const { errCode } = await locks.catch((error: unknown) => {
    throw new Error(`检查是否有锁定手牌失败：${reasonOf(error)}`)
  })
  if (errCode === errCodes.noHandTags) return { obstacle: cannotSettle('房间无结账手牌') }
  const locked = await dataOf(locks)
  return locked?.length ? { obstacle: lockedModal(locked) } : { place, stays }
}

/** True from opening the checkout page until `checkOut` has its result. */
let isTillOpen = false

/**
 * Opens the checkout page for these tags. Returns `undefined` if it couldn't open, or if the user left it without
 * paying.
 */
export async function checkOut(checkout: Checkout): Promise<Payment | undefined> {
  const looks = allLooks([prepare(checkout), checkout.guests && ifPermitted(checkout.guests.check())])
  const [ready] = (await ifStillHere(looks).catch((error: unknown) => void msg(reasonOf(error)))) ?? []
  if (ready?.obstacle) await showModal(ready.obstacle)
  if (!ready?.stays) return undefined

  const { roomId, roomCode } = ready.place
  isTillOpen = true
  const confirmed = await openPage('pages/checkOut/index', {
    roomIds: roomId ? [roomId] : [],
    roomCodes: roomCode ? [roomCode] : [],
    ...tagLists(checkout.tags),
  })
  isTillOpen = false
  return confirmed === undefined ? undefined : { stays: ready.stays, confirmed }
}

/**
 * Calls `reload` whenever the page's tags may have changed: when it is shown, when a checkout has tried to release
 * its lock, and when a tag was returned after its own page had closed. Back from a checkout that was left unpaid, the
 * page waits for that release: a moment earlier, it would find the tags still locked.
 */
export function onTagsChanged(reload: () => unknown) {
  const { active, listen } = usePage()
  listen('tagReturned', () => active.value && reload())
  onShow(() => isTillOpen || reload())
  onLockRelease(() => active.value && reload())
}
