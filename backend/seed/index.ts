import { randomFor } from '../core/random'
import { stoppedAt, type Time } from '../core/time'
import { emptyWorld, type World } from '../world'
import { seedApprovals } from './approvals'
import { seedAttendance } from './attendance'
import { seedCardTypes } from './cardTypes'
import { seedCallServices } from './callServices'
import { seedCommissions } from './commissions'
import { seedCouponKinds } from './couponKinds'
import { seedDiscounts } from './discounts'
import { seedEvening } from './evening'
import { seedGoods } from './goods'
import { seedGuests } from './guests'
import { seedHandTags, seedRoomCards, seedTagGuests } from './handTags'
import { seedItems } from './items'
import { seedBindings, seedMemberCare } from './memberCare'
import { seedMessages } from './messages'
import { seedFounder, seedOwners } from './owners'
import { seedPast } from './past'
import { seedQueues } from './queues'
import { seedRegulars } from './regulars'
import { seedRooms } from './rooms'
import { block, type SeedContext } from './context'
import { seedStaff } from './staff'
import { seedStock } from './stock'
import { seedStoreAdmin } from './storeAdmin'
import { seedNewStore, seedStores } from './stores'
import { seedTravellers } from './travellers'

/**
 * Each seed runs for every store before the next one begins. Its name seeds its random numbers, so that a new seed
 * doesn't change the others.
 */
const seeds: Record<string, (context: SeedContext) => void> = {
  staff: seedStaff,
  attendance: seedAttendance,
  rooms: seedRooms,
  handTags: seedHandTags,
  roomCards: seedRoomCards,
  items: seedItems,
  queues: seedQueues,
  goods: seedGoods,
  callServices: seedCallServices,
  stock: seedStock,
  cardTypes: seedCardTypes,
  couponKinds: seedCouponKinds,
  discounts: seedDiscounts,
  regulars: seedRegulars,
  travellers: seedTravellers,
  memberCare: seedMemberCare,
  evening: seedEvening,
  tagGuests: seedTagGuests,
  guests: seedGuests,
  bindings: seedBindings,
  approvals: seedApprovals,
  messages: seedMessages,
  commissions: seedCommissions,
  storeAdmin: seedStoreAdmin,
  // Last, because the past must not clash with the people who are here now.
  past: seedPast,
}

export interface WorldOptions {
  /** How many rooms each store has. */
  rooms?: number
}

/** Creates the companies and their stores, as they stand at this moment. */
export function newWorld(running: Time, { rooms = block.rooms }: WorldOptions = {}): World {
  const world = emptyWorld()
  const time = stoppedAt(running.now())
  seedStores(world)
  seedOwners(world)
  for (const [name, seed] of Object.entries(seeds))
    for (const store of world.stores) seed({ world, time, store, rooms, random: randomFor(name, store.id) })
  seedNewStore(world)
  seedFounder(world)
  return world
}
