import type { Id } from '@contract'

/**
 * What a tap on a tag does: `spfp` issues it, `spxz` orders on it, `spjz` settles it, `sptp` takes it back, and `ghsp`
 * puts a clock on it.
 */
export type SearchMode = 'spfp' | 'spxz' | 'spjz' | 'sptp' | 'ghsp'

/** The clock that is to go onto another tag. */
export interface MovingClock {
  id: Id
  staffId: Id
  handCode?: string | null
}
