import type { Random } from '../core/random'
import { MINUTE, stoppedAt, type Time } from '../core/time'
import { Changes, type Floor } from '../rules/floor'
import { settlePhases } from '../rules/rooms'
import type { Staff, Store, World } from '../world'

/** What a seed function gets. It runs once for each store. */
export interface SeedContext {
  world: World
  time: Time
  store: Store
  /** A random generator for this seed and store alone. */
  random: Random
  /** How many rooms the store has. */
  rooms: number
}

/** A standard store. A larger one has several such blocks of rooms, each with its technicians and hand tags. */
export const block = { rooms: 24, technicians: 22, handTags: 60 }
export const blocksOf = (rooms: number) => Math.max(1, Math.ceil(rooms / block.rooms))

/** Runs a rule as if this person had done it so many minutes ago. Phones aren't told. */
export function earlier(
  { world, time, store }: Pick<SeedContext, 'world' | 'time' | 'store'>,
  minutesAgo: number,
  staff: Staff,
  rule: (floor: Floor) => void,
) {
  const floor = {
    world,
    time: stoppedAt(time.now() - minutesAgo * MINUTE),
    store,
    staff,
    changed: new Changes(),
  }
  rule(floor)
  settlePhases(floor)
}
