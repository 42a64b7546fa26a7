import type { Id } from '@contract'

/** What a tap on a tag does: issue it, order on it, settle it, take it back, or put a clock on it. */
export type SearchMode = 'spfp' | 'spxz' | 'spjz' | 'sptp' | 'ghsp'

/** The clock that is to go onto another tag. */
export interface MovingClock {
  id: Id
  staffId: Id
  handCode?: string | null
}
