import { useSession } from '@/store/session'
import { readStored, writeStored } from './storage'

/**
 * A request that has had no answer so far. It is plain data on the phone, so that a restart of the app doesn't lose it:
 * no password and no payment code belongs into it.
 */
export interface Doubt<Order = unknown, Seen = unknown> {
  key: string
  /** What was ordered. */
  order: Order
  /** What the last look before the sending has found. */
  seen: Seen
  sentAt: number
}
type Kept = Doubt & { who: string }

const STORED_AS = 'unansweredRequests'
const LONGEST = 24 * 60 * 60_000

/** A doubt is one person's, in one store: another login there finds it again, and nobody else does. */
function whoAsks() {
  const { isOwner, homeAppletUser, userInfo, storeInfo } = useSession()
  return isOwner ? `owner ${homeAppletUser?.id}` : `staff ${userInfo.staffId} of ${storeInfo.id}`
}

const all = () => (readStored<Kept[]>(STORED_AS) ?? []).filter(({ sentAt }) => Date.now() - sentAt < LONGEST)
const store = (kept: Kept[]) => writeStored(STORED_AS, kept.length ? kept : undefined)

/** The doubts of whoever is signed in, by the keys of their requests. */
export function ownDoubts() {
  const who = whoAsks()
  const others = (key: string) => all().filter((one) => one.who !== who || one.key !== key)
  return {
    find: (key: string): Doubt | undefined => all().find((one) => one.who === who && one.key === key),
    keep: (doubt: Doubt) => store([...others(doubt.key), { ...doubt, who }]),
    forget: (key: string) => store(others(key)),
  }
}
