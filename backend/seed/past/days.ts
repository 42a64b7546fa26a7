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
  /** Ids of the past don't depend on when it is written. */
  newId: () => number
  /** Numbers of their own for what happens beside the bills: these keep theirs. */
  newSideId: () => number
  /** Staff ids: who works at the front, and who may sell. */
  front: number[]
  sellers: number[]
  /** Who may let guests go without paying. */
  grantors: number[]
  /** What is on the cards at this point of the story. */
  purses: (Purse & { card: Card })[]
  holdings: Holdings
}

/** A day of the calendar, with the night that follows it. */
export interface Day {
  /** From `DAYS` down to 0. */
  ago: number
  midnight: number
  /** The chapter's own stream for this day. */
  random: Random
}

/** It is written down only once its moment has come, and draws what it still needs from a stream of its own. */
export interface Happening {
  at: number
  write: (random: Random) => void
}

/**
 * One kind of thing that happens day after day. The outer function runs when the world begins and may look at it; the
 * inner one runs later and plans a whole day, whatever the time is now.
 */
export type Chapter = (past: Past) => (day: Day) => Happening[]

const OPENS_AT = 10
/** How busy each hour is, from the opening until two at night. */
const busyness = [3, 4, 5, 4, 4, 3, 3, 4, 6, 8, 9, 8, 6, 4, 2, 1]
const hours = busyness.flatMap((weight, i) => Array<number>(weight).fill(OPENS_AT + i))

/** Moments within a day's opening hours, most of them in the evening, in their order. */
export const momentsOf = ({ midnight, random }: Day, count: number) =>
  Array.from(
    { length: count },
    () => midnight + Math.floor((random.pick(hours) + random.next()) * 60 * MINUTE),
  ).sort((a, b) => a - b)

/** Something that happens so many times a day. */
export const timesADay = (
  day: Day,
  count: number,
  write: (random: Random, at: number) => void,
): Happening[] => momentsOf(day, count).map((at) => ({ at, write: (random) => write(random, at) }))
