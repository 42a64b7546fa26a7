import { roomStates, serviceStates } from '@contract'
import { MINUTE } from '../core/time'
import { clockOf, clocksIn, freeSeats, isTechnician } from '../world/derive'
import type { Sowing } from './sowing'

const SLOT = 10 * MINUTE

/** Guests who wait in rooms without a technician, and who are still to come. */
export function seedGuests({ world, time, store: { id: storeId } }: Sowing) {
  const now = time.now()
  const staff = world.staff.filter((one) => one.storeId === storeId)
  const front = staff.find((one) => one.staffType === '1')!
  const waiter = staff.find((one) => one.staffType === '3')!
  const own = staff.find((one) => isTechnician(one) && one.cardNo === '08')!
  const busy = staff.filter(
    (one) => one !== own && clockOf(world, one.id)?.serviceStatus === serviceStates.inService,
  )
  const group = world.queueGroups.find((one) => one.storeId === storeId)!
  const [main, other] = group.itemIds

  const rooms = world.rooms.filter((room) => room.storeId === storeId)
  const unserved = rooms.filter(
    (room) => room.status === roomStates.occupied && !clocksIn(world, room).length,
  )
  const waits = [
    { saleId: front.id, clockType: 1, staffId: own.id, itemId: main!, minutes: 18 },
    { saleId: waiter.id, clockType: 6, preStaffId: busy[0]?.id, itemId: other!, minutes: 9 },
    { saleId: front.id, clockType: 6, sex: 1, itemId: main!, minutes: 4 },
  ]
  waits.forEach(({ minutes, ...wait }, i) => {
    const room = unserved[i % Math.max(unserved.length, 1)]
    if (!room) return
    const createdAt = Math.max(now - minutes * MINUTE, room.since)
    world.waiting.push({ id: world.newId(), storeId, roomId: room.id, createdAt, ...wait })
  })

  const free = freeSeats(world, group, now)
  const bookings = [
    { guest: '王女士', phone: '13900001234', inMinutes: 20, people: 1, staffId: free.at(-1) },
    { guest: '李先生', phone: '13900005678', inMinutes: 90, people: 2, staffId: own.id },
    { guest: '许女士', phone: '13900002468', inMinutes: 26 * 60, people: 1, staffId: own.id },
  ]
  for (const { inMinutes, staffId, ...booking } of bookings)
    world.reservations.push({
      id: world.newId(),
      storeId,
      ...booking,
      comingAt: Math.floor((now + inMinutes * MINUTE) / SLOT) * SLOT,
      beforeMinutes: 30,
      keepMinutes: 20,
      staffIds: staffId ? [staffId] : [],
      itemId: main,
      saleId: front.id,
      receptionId: front.id,
      status: 0,
      createdAt: now - 2 * 60 * MINUTE,
    })
}
