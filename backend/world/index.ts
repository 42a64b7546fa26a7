import { same, type Id } from '@contract'
import type { Clock } from '../core/clock'
import { refuse } from '../core/refusal'
import type { Books } from '../ledger'
import type {
  Call,
  Company,
  Goods,
  GoodsType,
  HandTag,
  Item,
  ItemType,
  Owner,
  QueueGroup,
  Reservation,
  Room,
  RoomArea,
  RoomType,
  ServiceClock,
  Staff,
  Store,
  Turn,
  Waiting,
} from './entities'
import { seedStores } from './seed'
import { seedGoods } from './seedGoods'

/** Everything that the demo stores hold. */
export class World {
  companies: Company[] = []
  stores: Store[] = []
  staff: Staff[] = []
  owners: Owner[] = []
  roomTypes: RoomType[] = []
  roomAreas: RoomArea[] = []
  rooms: Room[] = []
  handTags: HandTag[] = []
  calls: Call[] = []
  itemTypes: ItemType[] = []
  items: Item[] = []
  queueGroups: QueueGroup[] = []
  turns: Turn[] = []
  clocks: ServiceClock[] = []
  waiting: Waiting[] = []
  reservations: Reservation[] = []
  goodsTypes: GoodsType[] = []
  goods: Goods[] = []
  /** The books of each store, by its id: ask `booksOf`. */
  readonly books = new Map<number, Books>()
  /** When this world began to run; what came before stands in the books. */
  openedAt = 0

  private lastId = 100_000
  newId = () => ++this.lastId

  storeOf = (id: Id) => find(this.stores, id, '门店')
}

export interface WorldOptions {
  /** Rooms of each store. */
  rooms?: number
}

export function newWorld(clock: Clock, options: WorldOptions = {}): World {
  const world = new World()
  world.openedAt = clock.now()
  seedStores(world, clock, options)
  for (const store of world.stores) seedGoods(world, store.id)
  return world
}

/** The record with this id, else a refusal that names what is missing. */
export function find<T extends { id: Id }>(list: T[], id: unknown, what: string): T {
  return list.find((entry) => same(entry.id, id)) ?? refuse(`${what}不存在`)
}

export const ofStore = <T extends { storeId: number }>(list: T[], store: Store) =>
  list.filter((entry) => entry.storeId === store.id)
