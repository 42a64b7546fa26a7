import { useSession } from '@/store/session'
import { readStored, writeStored } from './storage'

/**
 * A request whose reply hasn't come (yet). It is stored on the phone, so that a restart doesn't lose it. That means:
 * only plain data, and no password or payment code.
 */
export interface Doubt<Order = unknown, Seen = unknown> {
  key: string
  /** What the request orders. */
  order: Order
  /** What `before` returned right before the request was sent. */
  seen: Seen
  sentAt: number
}
type Kept = Doubt & { who: string }

const STORED_AS = 'unansweredRequests'
const KEPT_FOR = 24 * 60 * 60_000

/**
 * Names whom a request concerns: only they are told of it after another login. Usually that is the same person in the
 * same store, but for money and goods everybody who works in the store with this phone. A person is known by their
 * account, because the record in `userInfo` comes only after the login.
 */
function whoAsks(lasting?: boolean) {
  const { isOwner, homeAppletUser, staffAppletUser, storeInfo } = useSession()
  if (isOwner) return `owner ${homeAppletUser?.id}`
  return lasting ? `store ${storeInfo.id}` : `staff ${staffAppletUser?.id} of ${storeInfo.id}`
}

const all = () => (readStored<Kept[]>(STORED_AS) ?? []).filter(({ sentAt }) => Date.now() - sentAt < KEPT_FOR)
const store = (kept: Kept[]) => writeStored(STORED_AS, kept.length ? kept : undefined)

/** The unanswered requests that concern the user who is signed in, each under its key; `lasting` as in `Trail`. */
export function ownDoubts(lasting?: boolean) {
  const who = whoAsks(lasting)
  const others = (key: string) => all().filter((one) => one.who !== who || one.key !== key)
  return {
    find: (key: string): Doubt | undefined => all().find((one) => one.who === who && one.key === key),
    keep: (doubt: Doubt) => store([...others(doubt.key), { ...doubt, who }]),
    forget: (key: string) => store(others(key)),
  }
}
