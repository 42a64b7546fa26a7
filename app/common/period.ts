import type { Id } from '@contract'

/** A period that the user chose; only the dates of its two times count. */
export interface TimeRangeChoice {
  /** What the asking page wants the period for, as it said. */
  type: Id
  startTime: string
  endTime: string
}
