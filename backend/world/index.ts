import { same, type Id } from '@contract'
import type { Clock } from '../core/clock'
import { refuse } from '../core/refusal'
import type {
  Call,
  Company,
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
  seedStores(world, clock, options)
  return world
}

/** The record with this id, else a refusal that names what is missing. */
export function find<T extends { id: Id }>(list: T[], id: unknown, what: string): T {
  return list.find((entry) => same(entry.id, id)) ?? refuse(`${what}不存在`)
}
