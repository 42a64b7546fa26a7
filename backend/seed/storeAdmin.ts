import { staffTypes } from '@contract'
import { DAY } from '../core/time'
import { ofStore } from '../world'
import type { SeedContext } from './context'

/** One store whose owners see only a part of its bills; since yesterday that also applies to old ones. */
export function seedStoreAdmin({ world, time, store }: SeedContext) {
  const staff = ofStore(world.staff, store)
  // Waiters sit at the till when the cashier is away.
  for (const one of staff) if (one.cardNo === '911') one.standsInFor = staffTypes.cashier
  for (const one of staff) if (one.cardNo === '18') one.phone = ''
  if (store.id !== 12) return
  const staffIds = staff.filter(({ cardNo }) => ['901', '912'].includes(cardNo)).map(({ id }) => id)
  world.dataShares.push({ storeId: store.id, ratio: 60, staffIds })
  world.storeJobs.push({
    id: 'H1',
    storeId: store.id,
    kind: 'history',
    startedAt: time.now() - DAY,
    fails: false,
    read: false,
  })
}
