import {
  clockTypes,
  serviceStates,
  type CompaneRoom,
  type CompaneStaff,
  type RoomWorkItem,
  type TechQueueEntry,
} from '@contract'
import type { Backend } from '../../backend'
import { grouped } from '../../core/grouped'
import { textOf } from '../../core/params'
import { booksOf } from '../../ledger/books'
import { businessDay, within } from '../../ledger/period'
import type { Line } from '../../ledger/records'
import { find, type QueueGroup, type ServiceClock, type Staff, type Store } from '../../world'
import {
  clockOf,
  inRotation,
  isPreReservation,
  minutesLeft,
  technicianState,
  turnOf,
} from '../../world/derive'

type Scene = Pick<Backend, 'world' | 'time'>

export function workItem(scene: Scene, clock: ServiceClock): RoomWorkItem {
  const { world } = scene
  const technician = find(world.staff, clock.staffId, '技师')
  const item = find(world.items, clock.itemId, '项目')
  const added = world.clocks.filter((one) => one.parentId === clock.id && !one.closedAt)
  return {
    id: clock.id,
    staffId: clock.staffId,
    cardNo: technician.cardNo,
    name: technician.name,
    itemId: item.id,
    itemName: item.name,
    clockType: textOf(clock.clockType),
    clockType1: textOf(clock.clockType1),
    serviceStatus: textOf(clock.serviceStatus),
    remainingTime: minutesLeft(clock, scene.time.now()),
    addClockList: added.map((one) => workItem(scene, one)),
    isOvertime: clock.overtime,
    ...tagOf(scene, clock),
    ...saleOf(scene, clock),
    price: item.price,
    round: item.minutes,
    plusPrice: item.plusPrice,
    plusRound: item.plusMinutes,
  }
}

function tagOf({ world }: Scene, { handId }: ServiceClock) {
  const tag = world.handTags.find((one) => one.id === handId)
  return { handId: tag?.id ?? null, handCode: tag?.code ?? null }
}

function saleOf({ world }: Scene, { saleId }: ServiceClock) {
  const sale = world.staff.find((one) => one.id === saleId)
  return { saleId: sale?.id ?? null, saleCardNo: sale?.cardNo ?? null }
}

/** The clock that a technician serves or was dispatched to. */
export function companeRoom(scene: Scene, staffId: number): CompaneRoom | null {
  const { world } = scene
  const clock = clockOf(world, staffId)
  if (!clock) return null
  const room = find(world.rooms, clock.roomId, '房间')
  const item = find(world.items, clock.itemId, '项目')
  return {
    id: clock.id,
    staffId,
    cardNo: find(world.staff, staffId, '技师').cardNo,
    roomId: room.id,
    roomCode: room.code,
    roomName: room.name,
    itemId: item.id,
    itemCode: item.code,
    itemName: item.name,
    itemType: 1,
    clockType: textOf(clock.clockType),
    clockType1: textOf(clock.clockType1),
    groupId: clock.groupId,
    ...saleOf(scene, clock),
    ...tagOf(scene, clock),
    createTime: scene.time.text(clock.createdAt),
    distanceMin: scene.time.minutesSince(clock.createdAt),
    remainingTime: minutesLeft(clock, scene.time.now()),
  }
}

/** Today's services by technician, in the order in which they began. */
export function todaysServices({ world, time }: Scene, store: Store) {
  const day = businessDay(time.now(), store.setTime)
  const begun = (line: Line) => line.startedAt ?? line.createdAt
  const { lines } = booksOf(world, store)
  const services = lines.filter((line) => line.staffId && within(day, line.createdAt))
  services.sort((a, b) => begun(a) - begun(b))
  return new Map(grouped(services, ({ staffId }) => staffId!))
}
export type Services = ReturnType<typeof todaysServices>

/** The kind of each clock. A service that was booked three times on one line is three of them. */
export const kindsOf = (services: Line[]) =>
  services.flatMap(({ clockType, number }) => Array.from({ length: number }, () => clockType))

/** Counts a technician's clocks by kind. */
export function clockCounts(kinds: (number | undefined)[]) {
  const count = (kind: number) => kinds.filter((one) => one === kind).length
  const { rotation, requested, added, booked } = clockTypes
  return { lun: count(rotation), dian: count(requested), jia: count(added), yue: count(booked) }
}

function queued(scene: Scene, services: Services, group: QueueGroup, staff: Staff) {
  const { world, time } = scene
  const now = time.now()
  const kinds = kindsOf(services.get(staff.id) ?? [])
  const current = clockOf(world, staff.id)
  return {
    sex: textOf(staff.sex),
    status: textOf(technicianState(world, staff.id, now)),
    isCompane: inRotation(world, group, staff.id) ? '1' : '0',
    workStatus: textOf(staff.workStatus),
    workStatusType: staff.workStatusType ?? null,
    staffLeaveTime: staff.leaveUntil ? `至 ${time.text(staff.leaveUntil).slice(5, 16)}` : '',
    ...clockCounts(kinds),
    clockType: textOf(current?.clockType),
    sumClock: current ? kinds.filter((kind) => kind === current.clockType).length : 0,
    isStopCard: turnOf(world, staff.id)?.suspendedAt ? 1 : 0,
    isPreReservation: isPreReservation(world, staff.id, now),
    companeRoom: companeRoom(scene, staff.id),
  }
}

/** A technician in a group's list. */
export function queueEntry(
  scene: Scene,
  services: Services,
  group: QueueGroup,
  staff: Staff,
): TechQueueEntry {
  const current = clockOf(scene.world, staff.id)
  return {
    id: staff.id,
    code: staff.cardNo,
    staffName: staff.name,
    name: staff.shift,
    time: current?.serviceStatus === serviceStates.inService ? minutesLeft(current, scene.time.now()) : null,
    ...queued(scene, services, group, staff),
  }
}

/** The same technician in a live frame. */
export const companeStaff = (
  scene: Scene,
  services: Services,
  group: QueueGroup,
  staff: Staff,
): CompaneStaff => ({
  staffId: staff.id,
  cardNo: staff.cardNo,
  name: staff.name,
  shifts: staff.shift,
  ...queued(scene, services, group, staff),
})
