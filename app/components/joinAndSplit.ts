import type { ApiReply, Ground, Id } from '@contract'
import type { Seen } from '@/common/seen'

export interface Joinable {
  /** The id as the backend takes it. */
  id: Id
  code: string
  /** Small texts above the code. */
  labels?: string[]
}

interface TabTexts {
  name: string
  heading: string
  /** The toast when too few entries are chosen. */
  missing: string
  done: string
}

/** What differs between joining rooms and joining hand tags for one bill. */
export interface JoinTable<G extends Ground> {
  join: TabTexts
  split: TabTexts
  /** Put before the reason of a failure. */
  failed: string
  /** The two lists. Both reject with the reason of a failure. */
  splittable: () => Promise<Joinable[]>
  joinable: (splittable: Promise<Joinable[]>) => Promise<Joinable[]>
  /** `ids` are separated by ",". */
  send: (isSplit: 0 | 1, ids: string, guests: Seen<G>) => Promise<ApiReply>
  ground: G
  /** Remembers the guests of a single room or hand tag. */
  see: (one: Joinable) => Seen<G>
}
