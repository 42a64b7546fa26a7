import { clockTypes, same, techStateNames, type StaffDetail } from '@contract'
import { findInOwnStores, type Context, type EitherContext } from '../../endpoints'
import { find, findIn, ofStore, type QueueGroup, type Staff, type Store } from '../../world'
import { bookedUntil, bookingsOf, clockOf, countedState, technicianState, turnOf } from '../../world/derive'
import { clockCounts, kindsOf, queueEntry, todaysServices } from './shapes'

const { added, booked, outside, requested, rotation } = clockTypes

const groupsOf = ({ world, store }: EitherContext, groupId: unknown): QueueGroup[] =>
  groupId ? [findIn(world.queueGroups, store, groupId, '排钟分组')] : ofStore(world.queueGroups, store)

/** How many technicians are in each state. Each is counted once, even if they are in several groups. */
export function stateCounts(context: EitherContext, groupId: unknown) {
  const { world, time, store } = context
  const technicians = new Set(groupsOf(context, groupId).flatMap((group) => group.seats))
  const states = [...technicians].map((id) => countedState(world, id, time.now()))
  return {
    statusList: [
      { id: '', status: '', name: `全部(${states.length})` },
      ...Object.entries(techStateNames).map(([status, name]) => ({
        id: status,
        status,
        name: `${name}(${states.filter((state) => same(state, status)).length})`,
      })),
    ],
    groupList: [
      { groupId: '', name: '全部分组' },
      ...ofStore(world.queueGroups, store).map(({ id, name }) => ({ groupId: id, name })),
    ],
  }
}

/** A group's technicians in queue order; `state` narrows them down. */
export function queueOf(context: EitherContext, groupId: unknown, state: unknown) {
  const { world, time, store } = context
  const group = findIn(world.queueGroups, store, groupId, '排钟分组')
  const services = todaysServices(context, store)
  return group.seats
    .filter((id) => state == null || state === '' || same(countedState(world, id, time.now()), state))
    .map((id) => queueEntry(context, services, group, find(world.staff, id, '技师')))
}

/** Today's clocks of a technician in a group: by kind, and the added ones by the kind of what they were added to. */
function counters(context: Context, store: Store, group: QueueGroup, staff: Staff) {
  const today = todaysServices(context, store).get(staff.id) ?? []
  const kinds = kindsOf(today.filter(({ itemId }) => group.itemIds.includes(itemId!)))
  const addedTo = (kind: number) => kinds.filter((one, i) => one === added && kinds[i - 1] === kind).length
  return {
    ...clockCounts(kinds),
    feilun: kinds.filter((kind) => kind === outside).length,
    lunguo: turnOf(context.world, staff.id)?.passed ?? 0,
    jialun: addedTo(rotation),
    jiadian: addedTo(requested),
    jiajia: addedTo(added),
    jiayue: addedTo(booked),
    jiafei: addedTo(outside),
  }
}

/** All details of one technician. An owner may ask for those of any of their stores. */
export function staffDetail(context: EitherContext, staffId: unknown, groupId: unknown): StaffDetail {
  const { world, time } = context
  const [staff, { store }] = findInOwnStores(context, (one) => ofStore(world.staff, one), staffId, '技师')
  const group = findIn(world.queueGroups, store, groupId, '排钟分组')
  const current = clockOf(world, staff.id)
  const item = world.items.find((one) => one.id === current?.itemId)
  const roomCode = world.rooms.find((room) => room.id === current?.roomId)?.code ?? null
  return {
    detail: {
      id: staff.id,
      cardNo: staff.cardNo,
      sex: staff.sex,
      gradeName: staff.grade ?? null,
      workStatus: staff.workStatus,
      shiftsName: staff.shift,
      status: technicianState(world, staff.id, time.now()),
    },
    ...counters(context, store, group, staff),
    distanceMin: current ? time.minutesSince(current.createdAt) : 0,
    roomCode,
    item: item ? { name: item.name } : null,
    reservationList: bookingsOf(world, staff.id, time.now()).map((booking) => {
      const booked = world.items.find((one) => one.id === booking.itemId)
      return {
        startTime: time.text(booking.comingAt),
        endTime: time.text(bookedUntil(world, booking)),
        itemName: booked?.name ?? null,
        price: booked?.price ?? null,
      }
    }),
    staffGroupItem: ofStore(world.queueGroups, store)
      .filter(({ seats }) => seats.includes(staff.id))
      .map(({ name, itemIds }) => ({
        groupName: name,
        items: itemIds.map((id) => ({ name: find(world.items, id, '项目').name })),
      })),
  }
}
