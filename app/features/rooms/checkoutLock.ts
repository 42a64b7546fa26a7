import type { Id } from '@contract'
import { onScopeDispose, readonly, shallowRef } from 'vue'
import { dataOf, reasonOf, Refusal, sendGet, sendPost } from '@/common/request'
import { device } from '@/device'
import { emit, on, usePage } from '@/frame'
import { useSession } from '@/store/session'
import type { Bill } from './operations'

/** The waits before a release is sent again: after no answer, and after a refusal, which doesn't pass so soon. */
const AGAIN = 5000
const AGAIN_REFUSED = 60_000

/** One checkout, with its request that is under way or was the last. That promise never rejects. */
interface Holder {
  request?: Promise<unknown>
}
type Payers = Pick<Bill, 'roomIds' | 'handCodes'>
const keyOf = (one: Id, { handCodes }: Payers, token: string) =>
  `${token} ${handCodes ? 'tag' : 'room'} ${one}`

/** The rooms and tags that the backend may hold for this phone, each with the checkout that has to free it. */
const holders = new Map<string, Holder>()
/** How each open checkout lets go of its lock for now. Answers false while nobody knows whether it did. */
const openCheckouts = new Set<() => Promise<boolean>>()

/**
 * For whoever is about to replace the login, which alone can free what it has locked. True when nothing stays behind. A
 * checkout that goes on after all locks anew before it takes money.
 */
export const freeOpenCheckouts = async () =>
  (await Promise.all([...openCheckouts].map((letGo) => letGo()))).every((isFree) => isFree)

/**
 * Nobody else changes a room (in hand-tag stores, its tags) while its bill is being settled. The lock belongs to the
 * page that settles it: it is asked for at once, and released when the page goes at the latest, paid or not.
 */
export function useCheckoutLock(payers: Payers) {
  const { roomIds, handCodes } = payers
  const session = useSession()
  const { token } = session
  const all: Id[] = handCodes ?? roomIds
  const key = (one: Id) => keyOf(one, payers, token)
  const send = (some: Id[], isOpen: boolean) =>
    dataOf(
      handCodes
        ? sendGet(`/api/staffApplet/room/${isOpen ? 'lockHands' : 'unlockHands'}`, {
            handCodeList: some.join(','),
          })
        : sendPost('/api/staffApplet/room/updateBatchStatus', { ids: some, isOpen }, 'JSON'),
    )

  const me: Holder = {}
  /** A later checkout of this phone takes over what it locks itself. */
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
    // A release that arrived after the lock would undo it.
    await Promise.all(former)
    try {
      await send(all, true)
      held.value = !released
      failed.value = ''
    } catch (error) {
      held.value = false
      failed.value = reasonOf(error)
      // A lock whose reply never came may hold all the same.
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

  /** One try; answers how long to wait before the next, when one is needed. */
  async function free(before: Holder['request']) {
    await before
    try {
      // Under another login the same codes may be another store's tags.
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
    released ??= tryToFree().then((wait) => {
      if (wait) void keepTrying(wait)
      emit('lockRelease', !wait)
      return !wait
    })
    return released
  }
  onScopeDispose(release)

  return {
    /** Whether the first try got the lock. Never rejects. */
    locked: lock(),
    /** Another try. */
    lock,
    /** Money is taken only while this is so. */
    held: readonly(held),
    /** Why the last try didn't get the lock: "801正在由他人结账". */
    failed: readonly(failed),
    /** For a bill that is paid. Answers whether the first try freed the lock; if not, it is repeated. Never rejects. */
    release,
  }
}

/** Ends once this phone has freed all that the bill had locked. Never, where somebody else signs in before that. */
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

/**
 * For pages that show a room or a tag and load anew on it: a checkout's release has ended its first try, or a later try
 * has got through. `free`: this phone holds the lock no longer.
 */
export const onLockRelease = (listener: (free: boolean) => void) => usePage().listen('lockRelease', listener)

/** Ends early when the phone wakes up or its network returns. */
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
