import type { Time } from '../core/time'
import { booksOf } from '../ledger/books'
import { emptyWorld, type World } from '../world'
import { seedGoods } from './goods'
import { writeHistory } from './past'
import { seedStockTakes } from './stock'
import { seedStores } from './stores'

export interface WorldOptions {
  /** Rooms of each store. */
  rooms?: number
}

export function newWorld(time: Time, options: WorldOptions = {}): World {
  const world = emptyWorld()
  const now = time.now()
  seedStores(world, time, options)
  for (const store of world.stores) seedGoods(world, store.id)
  seedStockTakes(world)
  for (const store of world.stores) booksOf(world, store).beginWith((books) => writeHistory(books, now))
  return world
}
