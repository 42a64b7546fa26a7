import { same, type AppVersion, type Id } from '@contract'
import type { Clock } from '../core/clock'
import { refuse } from '../core/refusal'
import type { Books } from '../ledger'
import type {
  Binding,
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
  StockTake,
  Store,
  Turn,
  Waiting,
  Warehouse,
  Workbench,
} from './entities'
import { seedStores } from './seed'
import { seedGoods } from './seedGoods'
import { seedStockTakes } from './seedStockTakes'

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
  bindings: Binding[] = []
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
  workbenches: Workbench[] = []
  warehouses: Warehouse[] = []
  stockTakes: StockTake[] = []
  /** The latest published version of the app. */
  release: AppVersion = { ver: '1.0.0', downloadLink: '', updateContentList: [], updateType: 1 }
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
  seedStockTakes(world)
  return world
}

/** The record with this id, else a refusal that names what is missing. */
export function find<T extends { id: Id }>(list: T[], id: unknown, what: string): T {
  return list.find((entry) => same(entry.id, id)) ?? refuse(`${what}不存在`)
}

export const ofStore = <T extends { storeId: number }>(list: T[], store: Store) =>
  list.filter((entry) => entry.storeId === store.id)

/** The same for a store's own records: those of other stores don't exist for it. */
export const findIn = <T extends { id: Id; storeId: number }>(
  list: T[],
  store: Store,
  id: unknown,
  what: string,
): T => find(ofStore(list, store), id, what)
