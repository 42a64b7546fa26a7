import { useSession } from '@/store/session'
import { readStored, writeStored } from './storage'

/**
 * A request whose reply hasn't come (yet). It is stored on the phone as plain data, so that a restart doesn't lose
 * it; so it must hold no password and no payment code.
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
const LONGEST = 24 * 60 * 60_000

/**
 * Who finds the request again after another login: the same person in the same store, and for money and goods whoever
 * works there with this phone. The account comes with every login, the record in `userInfo` only later.
 */
function whoAsks(lasting?: boolean) {
  const { isOwner, homeAppletUser, staffAppletUser, storeInfo } = useSession()
  if (isOwner) return `owner ${homeAppletUser?.id}`
  return lasting ? `store ${storeInfo.id}` : `staff ${staffAppletUser?.id} of ${storeInfo.id}`
}

const all = () => (readStored<Kept[]>(STORED_AS) ?? []).filter(({ sentAt }) => Date.now() - sentAt < LONGEST)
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
