import type { Id } from '@contract'
import { onScopeDispose, readonly, shallowRef } from 'vue'
import { soon } from '@/common/looks'
import { shownOnBoards } from '@/common/ownChange'
import { dataOf, reasonOf, Refusal, sendGet, sendPost } from '@/common/request'
import { device } from '@/device'
import { emit, on, oncePer, usePage } from '@/frame'
import { useSession } from '@/store/session'
import type { Bill } from './settling'

/**
 * How long to wait before sending a release again: after no reply, and after a refusal, whose cause takes longer to
 * pass.
 */
const AGAIN = 5000
const AGAIN_REFUSED = 60_000
const BETWEEN_LOOKS = 5000
/** Long enough for a release that is sent twice. */
const LONGEST_RELEASE = 8000

/** One checkout. */
interface Holder {
  /** Its present or last request, as a promise that never rejects. */
  request?: Promise<unknown>
  /** It has ended, and its lock is being released. */
  isReleasing?: true
}
type Payers = Pick<Bill, 'roomIds' | 'handCodes'>
const keyOf = (one: Id, { handCodes }: Pick<Payers, 'handCodes'>, token: string) =>
  `${token} ${handCodes ? 'tag' : 'room'} ${one}`

/**
 * The rooms and tags that the backend may have locked for this phone, each with the checkout that has to release it.
 */
const holders = new Map<string, Holder>()
/**
 * For each open checkout, a function that releases its lock for the moment. It returns false if nobody knows whether
 * that worked.
 */
const openCheckouts = new Set<() => Promise<boolean>>()

/**
 * Call this before replacing the login, because only the login that locked something can release it. Returns true if
 * nothing stays locked. A checkout that is still open afterwards locks again before it takes money.
 */
export const freeOpenCheckouts = async () =>
  (await Promise.all([...openCheckouts].map((letGo) => letGo()))).every((isFree) => isFree)

/**
 * Locks the rooms (in hand-tag stores, the tags) of a bill, so that nobody else changes them while it is being
 * settled. Locks at once, and releases when the page closes at the latest, whether the bill was paid or not.
 */
export function useCheckoutLock(payers: Payers) {
  const { roomIds, handCodes } = payers
  const session = useSession()
  const { token } = session
  const all: Id[] = handCodes ?? roomIds
  const key = (one: Id) => keyOf(one, payers, token)
  const send = (some: Id[], isOpen: boolean) =>
    dataOf(
      shownOnBoards(
        handCodes
          ? sendGet(`/api/staffApplet/room/${isOpen ? 'lockHands' : 'unlockHands'}`, {
              handCodeList: some.join(','),
            })
          : sendPost('/api/staffApplet/room/updateBatchStatus', { ids: some, isOpen }),
      ),
    )

  const me: Holder = {}
  /**
   * What this checkout has to release. If a later checkout on this phone locks the same room or tag, that one has to.
   */
  const mine = () => all.filter((one) => holders.get(key(one)) === me)
  const forget = (some: Id[]) => some.forEach((one) => holders.delete(key(one)))
  const held = shallowRef(false)
  const failed = shallowRef('')
  let taking: Promise<boolean> | undefined
  let released: Promise<boolean> | undefined

  async function take() {
    const fresh = all.filter((one) => !holders.has(key(one)))
    const former = all.map((one) => holders.get(key(one))?.request)
    for (const one of all) holders.set(key(one), me)
    // Waits for earlier requests: a release that arrived after this lock would undo it.
    await Promise.all(former)
    try {
      await send(all, true)
      held.value = !released
      failed.value = ''
    } catch (error) {
      held.value = false
      failed.value = reasonOf(error)
      // After a refusal nothing is locked. If no reply came, the backend may have locked them all the same.
      if (error instanceof Refusal) forget(mine().filter((one) => fresh.includes(one)))
    }
    taking = undefined
    return held.value
  }
  async function lock() {
    if (released) return false
    me.request = taking ??= take()
    return taking
  }

  /** Makes one attempt. Returns how long to wait before the next, or `undefined` if none is needed. */
  async function free(before: Holder['request']) {
    await before
    try {
      // After a change of login nothing is sent: the same codes may belong to tags of another store.
      if (mine().length && session.token === token) await send(mine(), false)
      forget(mine())
      return undefined
    } catch (error) {
      return error instanceof Refusal ? AGAIN_REFUSED : AGAIN
    }
  }
  const tryToFree = () => (me.request = free(me.request))

  async function keepTrying(firstWait: number) {
    for (let wait: number | undefined = firstWait; wait; wait = await tryToFree()) {
      await pause(wait)
      if (!mine().length) return
    }
    emit('lockRelease', true)
  }

  async function letGo() {
    await taking
    held.value = false
    return (await tryToFree()) !== AGAIN
  }
  openCheckouts.add(letGo)

  function release() {
    openCheckouts.delete(letGo)
    held.value = false
    me.isReleasing = true
    released ??= tryToFree().then((wait) => {
      if (wait) void keepTrying(wait)
      emit('lockRelease', !wait)
      return !wait
    })
    return released
  }
  onScopeDispose(release)

  return {
    /** Resolves with true if the first attempt got the lock. Never rejects. */
    locked: lock(),
    /** Tries to lock again. */
    lock,
    /** True while the lock is held. Without it, no money may be taken. */
    held: readonly(held),
    /** Why the last attempt failed: "801正在由他人结账". */
    failed: readonly(failed),
    /**
     * Call this when the bill is paid. Resolves with true if the first attempt released the lock; if not, more
     * attempts follow. Never rejects.
     */
    release,
    /** Whether nothing is left to release, after the first attempt or a later one. */
    isFree: () => !mine().length,
  }
}

/**
 * Resolves when this phone has released everything that the bill had locked. Never resolves if somebody else signs in
 * before that.
 */
export function whenFree(payers: Payers): Promise<void> {
  const session = useSession()
  const { token } = session
  const all: Id[] = payers.handCodes ?? payers.roomIds
  const isFree = () => !all.some((one) => holders.has(keyOf(one, payers, token)))
  if (isFree()) return Promise.resolve()
  return new Promise((resolve) => {
    const stop = on('lockRelease', () => {
      if (!isFree()) return
      stop()
      if (session.token === token) resolve()
    })
  })
}

/** Asks which of these tags are locked. What this phone is just releasing is no obstacle, so this waits for it a while. */
export async function checkHandLock(handCodes: string[]) {
  const { token } = useSession()
  const isReleasing = (code: string) => holders.get(keyOf(code, { handCodes }, token))?.isReleasing
  const leaving = handCodes.filter(isReleasing)
  await soon(whenFree({ roomIds: [], handCodes: leaving }), LONGEST_RELEASE)
  return sendGet('/api/staffApplet/room/checkHandLock', { handCodeString: handCodes.join(',') })
}

/**
 * For pages that show a room or a tag, and reload when its lock may have changed. Called after a checkout's first
 * attempt to release its lock, and when a later one has succeeded. `free` is true if this phone no longer holds the
 * lock.
 */
export const onLockRelease = (listener: (free: boolean) => void) => usePage().listen('lockRelease', listener)

interface Locked {
  /** Whether the page shows a lock. */
  isShown: () => boolean
  isGone: () => Promise<boolean>
  reload: () => unknown
}

/**
 * For pages that show a room or a tag which a colleague may be settling: nobody tells them when the checkout has ended, so
 * they look every few seconds.
 */
export function onColleaguesRelease({ isShown, isGone, reload }: Locked) {
  const page = usePage()
  const look = oncePer(
    () => '',
    async () => (await isGone().catch(() => false)) && reload(),
  )
  page.every(BETWEEN_LOOKS, () => page.active.value && isShown() && look())
}

/** Waits, but no longer than until the phone wakes up or is online again. */
function pause(ms: number) {
  return new Promise<void>((resolve) => {
    const timer = setTimeout(end, ms)
    const stopListening = device().onWake(end)
    function end() {
      clearTimeout(timer)
      stopListening()
      resolve()
    }
  })
}
