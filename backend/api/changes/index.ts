import { frameCodes, type SocketFrame } from '@contract'
import type { Backend } from '../../backend'
import { contextWith, type StaffContext } from '../../endpoints'
import { businessDay } from '../../ledger/period'
import { roomTile } from '../rooms/shapes'
import { endForgottenStays, queueWhoIsDue } from '../../rules/duty'
import { Changes, type Floor } from '../../rules/floor'
import { vacateLeftRooms } from '../../rules/leaving'
import { requireRight } from '../../rules/rights'
import { settlePhases } from '../../rules/rooms'
import { companeStaff, todaysServices } from '../technicians/shapes'
import { find, ofStore, type Right, type Room, type Staff, type Store } from '../../world'
import { bookingsOf, isBilledByTime, roomState, technicianState } from '../../world/derive'
import { addNotices, standings } from './notices'

/** Runs a rule for a person in their store, and tells every phone of the store what has changed. */
export function change<Result>(context: StaffContext, rule: (floor: Floor) => Result): Result {
  const { world, time, store, staff } = context
  const floor = { world, time, store, staff, changed: new Changes() }
  const before = standings(floor)
  const result = rule(floor)
  vacateLeftRooms(floor)
  settlePhases(floor)
  addNotices(floor, before)
  tell(context, floor.changed)
  return result
}

/** The same, but refuses it without one of these rights: see `requireRight`. */
export function operate<Result>(
  rights: Right | Right[],
  context: StaffContext,
  rule: (floor: Floor) => Result,
  technicianId?: number,
) {
  requireRight(context, rights, technicianId)
  return change(context, rule)
}

/**
 * Tells phones about changes that come by time alone: a booking begins or ceases to hold technicians or a room, billing
 * by time ends, a shift begins, or the day's clocks are counted from zero. Returns the moment up to which they have
 * been told.
 */
export function tellWhatTimeChanged(backend: Backend, since: number) {
  const { world } = backend
  const now = backend.time.now()
  const roomAt = (room: Room, at: number) => `${roomState(room, at)} ${isBilledByTime(room, at)}`
  const technicianAt = (staffId: number, at: number) =>
    `${technicianState(world, staffId, at)} ${bookingsOf(world, staffId, at).length}`
  for (const store of world.stores.filter(({ isOpen }) => isOpen)) {
    const changed = new Changes()
    const place = { world, time: backend.time, store, changed }
    endForgottenStays(place)
    queueWhoIsDue(place)
    for (const room of ofStore(world.rooms, store))
      if (roomAt(room, since) !== roomAt(room, now)) changed.rooms.add(room)
    for (const id of ofStore(world.reservations, store).flatMap(({ staffIds }) => staffIds))
      if (technicianAt(id, since) !== technicianAt(id, now)) changed.technicians.add(id)
    if (since < businessDay(now, store.setTime).from)
      for (const id of ofStore(world.queueGroups, store).flatMap(({ seats }) => seats))
        changed.technicians.add(id)
    tell(contextWith(backend, { store }), changed)
  }
  return now
}

/** Tells the boards of a store about all its technicians, because their clocks of the day are counted from zero. */
export function showTechniciansAnew(backend: Backend, store: Store) {
  const changed = new Changes()
  for (const id of ofStore(backend.world.queueGroups, store).flatMap(({ seats }) => seats))
    changed.technicians.add(id)
  tell(contextWith(backend, { store }), changed)
}

/**
 * Sends live frames to every link of the store, the sender's included, and notices to the phones of the people
 * concerned, except the one who did it.
 */
function tell(
  context: Backend & { store: Store; staff?: Staff },
  { rooms, technicians, moves, notices }: Changes,
) {
  const { world, store, live } = context
  const isHeard = live.isHeard(store.id)
  const send = (frame: SocketFrame) => live.send(store.id, frame)
  if (isHeard) for (const room of rooms) send({ code: frameCodes.roomChanged, data: roomTile(context, room) })
  if (isHeard && technicians.size) {
    const services = todaysServices(context, store)
    // Technicians who kept their place have changed in another way, so send them with that place.
    const stayed = ofStore(world.queueGroups, store).flatMap((group) =>
      group.seats
        .map((staffId, seat) => ({ group, staffId, seat }))
        .filter(
          ({ staffId }) =>
            technicians.has(staffId) &&
            !moves.some((move) => move.group === group && move.staffId === staffId),
        ),
    )
    const groupList = [...moves, ...stayed].map(({ group, staffId, seat }) => ({
      groupId: group.id,
      seatIndex: seat,
      companeStaff: companeStaff(context, services, group, find(world.staff, staffId, '技师')),
    }))
    send({ code: frameCodes.techniciansChanged, data: { groupList } })
  }

  for (const { staffId, title, content, event } of notices.filter((one) => one.staffId !== context.staff?.id))
    context.push(find(world.staff, staffId, '技师').phone, title, content, {
      dataCode: event,
      type: String(event),
      storeId: store.id,
      storeName: store.name,
    })
}
