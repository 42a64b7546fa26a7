/*
 * Adds guests who wait for a technician and bookings for the coming hours and days. It reads the
 * occupied rooms, running clocks and free seats as they are now, so it has to run after the
 * evening's events. Both tables hold only what differs between entries, and the loops add the
 * shared fields.
 */
import { bookingStates, clockTypes, roomStates, serviceStates, sexes, staffTypes } from '@contract'
import { MINUTE } from '../core/time'
import type { Staff } from '../world'
import { clockOf, clocksIn, freeSeats, isTechnician } from '../world/derive'
import type { SeedContext } from './context'

/**
 * Booked times are rounded down to this step: at 19:47 a guest due in 20 minutes is entered for
 * 20:00, not 20:07.
 */
const SLOT = 10 * MINUTE

/** Guests who wait in rooms for a technician, and bookings of guests who are still to come. */
export function seedGuests({ world, time, store: { id: storeId } }: SeedContext) {
  const now = time.now()
  const staff = world.staff.filter((one) => one.storeId === storeId)
  const front = staff.find((one) => one.staffType === staffTypes.manager)!
  const waiter = staff.find((one) => one.staffType === staffTypes.waiter)!
  // The card number counts for technicians only. A number that nobody has gives undefined, and
  // reading its id below throws.
  const technician = (cardNo: string) => staff.find((one) => isTechnician(one) && one.cardNo === cardNo)!
  const own = technician('08')
  // Leaves out the technician of the first wait, so that the second one names somebody else. If
  // nobody is in service, that wait simply has no such person.
  const busy = staff.filter(
    (one) => one !== own && clockOf(world, one.id)?.serviceStatus === serviceStates.inService,
  )
  const group = world.queueGroups.find((one) => one.storeId === storeId)!
  const [main, other] = group.itemIds

  const rooms = world.rooms.filter((room) => room.storeId === storeId)
  const unserved = rooms.filter(
    (room) => room.status === roomStates.occupied && !clocksIn(world, room).length,
  )
  // Here "at" is a position among the unserved rooms, not a room's id, and "minutes" is how long
  // the guest has waited.
  const waits = [
    { saleId: front.id, clockType: 1, staffId: own.id, itemId: main!, minutes: 18, at: 0 },
    { saleId: waiter.id, clockType: 6, preStaffId: busy[0]?.id, itemId: other!, minutes: 9, at: 1 },
    { saleId: front.id, clockType: clockTypes.rotation, sex: sexes.male, itemId: main!, minutes: 4, at: 2 },
    // Technician 06 has run over, and 11 has a long service ahead.
    { saleId: waiter.id, clockType: 1, staffId: technician('06').id, itemId: main!, minutes: 3, at: 1 },
    { saleId: waiter.id, clockType: 1, staffId: technician('11').id, itemId: other!, minutes: 2, at: 2 },
  ]
  for (const { minutes, at, ...wait } of waits) {
    // Positions wrap around: with two unserved rooms, position 2 is the first room again. The
    // lower bound of 1 avoids a remainder by zero, and with no unserved room the lookup gives
    // undefined and the wait is skipped.
    const room = unserved[at % Math.max(unserved.length, 1)]
    if (!room) continue
    // A wait can't begin before the room's own "since": if that is 11 minutes ago, a wait of 18
    // minutes is cut to 11.
    const createdAt = Math.max(now - minutes * MINUTE, room.since)
    world.waiting.push({ id: world.newId(), storeId, roomId: room.id, createdAt, ...wait })
  }

  const free = freeSeats(world, group, now)
  // Prefers the last manager other than the first, and falls back on the waiter in a store with a
  // single manager.
  const colleague = staff.findLast((one) => one.staffType === staffTypes.manager && one !== front) ?? waiter
  const takenBy = ({ id }: Staff) => ({ saleId: id, receptionId: id })
  const usual = { ...takenBy(front), itemId: main, people: 1 }
  const bookings = [
    { guest: '王女士', phone: '13900001234', inMinutes: 20, staffIds: free.slice(-1) },
    { guest: '李先生', phone: '13900005678', inMinutes: 90, people: 2, staffIds: [own.id] },
    { guest: '许女士', phone: '13900002468', inMinutes: 26 * 60, staffIds: [own.id] },
    {
      guest: '张先生',
      phone: '13900001357',
      inMinutes: 27 * 60,
      people: 2,
      staffIds: [technician('15').id, technician('16').id],
      itemId: other,
      ...takenBy(colleague),
    },
    // A regular guest who told only the technician, and will choose the service on the spot.
    {
      guest: '刘姐',
      phone: '',
      inMinutes: 44 * 60,
      staffIds: [technician('16').id],
      itemId: undefined,
      ...takenBy(technician('16')),
    },
  ]
  // The booking is spread after the usual values, so an itemId that is explicitly undefined clears
  // the usual service, whereas leaving the key out would keep it.
  for (const { inMinutes, ...booking } of bookings)
    world.reservations.push({
      id: world.newId(),
      storeId,
      ...usual,
      ...booking,
      comingAt: Math.floor((now + inMinutes * MINUTE) / SLOT) * SLOT,
      beforeMinutes: 30,
      keepMinutes: 20,
      status: bookingStates.expected,
      createdAt: now - 2 * 60 * MINUTE,
    })
}
