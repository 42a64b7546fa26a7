import type { Random } from '../../core/random'
import { MINUTE } from '../../core/time'
import type { Books } from '../../ledger/books'
import type { Card, Purse } from '../../ledger/memberRecords'
import type { Store, World } from '../../world'
import type { Holdings } from './holdings'

export const DAYS = 130

/** What all chapters of a store's past share. */
export interface Past {
  world: World
  store: Store
  books: Books
  /** Returns the next id. It doesn't depend on when the past is generated. */
  newId: () => number
  /** The same for records beside the bills, so that the ids of bills stay the same. */
  newSideId: () => number
  /** Ids of the staff at the front desk, and of those who may sell. */
  front: number[]
  sellers: number[]
  /** Ids of the staff who may let guests go without paying. */
  grantors: number[]
  /** What is on the cards at this point of the generated past. */
  purses: (Purse & { card: Card })[]
  holdings: Holdings
}

/** A day of the calendar, with the night that follows it. */
export interface Day {
  /** From `DAYS` down to 0. */
  ago: number
  midnight: number
  /** A random generator for this chapter and day alone. */
  random: Random
}

/** A planned past event. `write` books it once `at` has passed, with its own random generator. */
export interface Happening {
  at: number
  write: (random: Random) => void
}

/**
 * Plans one kind of event for every day. The outer function runs when the world is created and may look at it; the
 * inner one runs later, once for each day, and plans the whole day, whatever the time is now.
 */
export type Chapter = (past: Past) => (day: Day) => Happening[]

const OPENS_AT = 10
/** How busy each hour is, from the opening until two at night. */
const busyness = [3, 4, 5, 4, 4, 3, 3, 4, 6, 8, 9, 8, 6, 4, 2, 1]
const hours = busyness.flatMap((weight, i) => Array<number>(weight).fill(OPENS_AT + i))

/** Random moments within a day's opening hours in order, most of them in the evening. */
export const momentsOf = ({ midnight, random }: Day, count: number) =>
  Array.from(
    { length: count },
    () => midnight + Math.floor((random.pick(hours) + random.next()) * 60 * MINUTE),
  ).sort((a, b) => a - b)

/** A chapter for events that happen so many times a day. */
export const timesADay = (
  day: Day,
  count: number,
  write: (random: Random, at: number) => void,
): Happening[] => momentsOf(day, count).map((at) => ({ at, write: (random) => write(random, at) }))
