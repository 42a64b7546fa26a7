import {
  roomStates,
  serviceStates,
  type HandTag,
  type RoomBooking,
  type RoomInfo,
  type RoomTile,
} from '@contract'
import type { Backend } from '../backend'
import { workItem } from '../technicians/shapes'
import { find } from '../world'
import { clocksIn, heldFor, minutesLeft, roomBill, roomState, tagsIn, waitingIn } from '../world/derive'
import type { HandTag as Tag, Room } from '../world/entities'

type Scene = Pick<Backend, 'world' | 'clock'>

export const handTag = ({ id, code }: Tag): HandTag => ({ id, handCode: code })

/** The checkout that holds a room; in hand-tag stores the room's tags are held. */
export const checkoutOf = ({ world }: Scene, room: Room) =>
  room.lock ?? tagsIn(world, room).find((tag) => tag.lock)?.lock

/** Whom a technician serves or is about to serve there now; of a clock and what was added to it, the last. */
const runningIn = ({ world }: Scene, room: Room) => {
  const running = clocksIn(world, room).filter((clock) => clock.serviceStatus !== serviceStates.finished)
  return running.filter((clock) => !running.some((one) => one.parentId === clock.id))
}

/** Minutes until the guests are expected to leave, negative when they should have; 0 when nobody serves them. */
function leaveTime(scene: Scene, room: Room) {
  const left = runningIn(scene, room).map((clock) => minutesLeft(clock, scene.clock.now()))
  return left.length ? Math.max(...left) : 0
}

function booking({ world, clock }: Scene, room: Room): RoomBooking | null {
  const booking = heldFor(room, clock.now())
  if (!booking) return null
  const sale = find(world.staff, booking.saleId, '员工')
  return { endTime: clock.text(booking.endTime).slice(0, 16), saleId: sale.id, saleCode: sale.cardNo }
}

/** Billing by time ends by itself when the time is over. */
export const isBilledByTime = ({ clock }: Scene, { billing }: Room) =>
  !!billing && clock.now() < billing.endsAt

function billing(scene: Scene, room: Room) {
  if (!isBilledByTime(scene, room)) return { isCost: false, costTime: 0, roomCostRecordPO: null }
  const { clock } = scene
  const { startedAt } = room.billing!
  return {
    isCost: true,
    costTime: clock.minutesSince(startedAt),
    roomCostRecordPO: { startTime: clock.text(startedAt) },
  }
}

/** Rooms joined for one party show its first room and its number. */
function joined({ world }: Scene, room: Room): RoomTile['guestRoomVO'] {
  const first =
    room.joined && world.rooms.find((one) => one.storeId === room.storeId && one.joined === room.joined)
  return first ? { roomCode: first.code, roomName: first.name, linkRoomIndex: room.joined! } : null
}

function calls({ world, clock }: Scene, room: Room) {
  const open = world.calls.filter((call) => call.roomId === room.id && !call.handledAt)
  const shown = open.find((call) => call.waiter) ?? open[0]
  return {
    callNum: open.length,
    isCallWaiter: shown?.waiter ? 1 : 0,
    callTime: shown ? clock.minutesSince(shown.createdAt) : 0,
  }
}

/** What the guests of a room wait for: technicians by job number, or services. */
const waitInfo = ({ world }: Scene, room: Room) =>
  waitingIn(world, room.storeId)
    .filter((wait) => wait.roomId === room.id)
    .map(({ staffId, itemId }) =>
      staffId ? `${find(world.staff, staffId, '技师').cardNo}号` : find(world.items, itemId, '项目').name,
    )
    .join('、')

/** A room as the boards show it. */
export function roomTile(scene: Scene, room: Room): RoomTile {
  const { world, clock } = scene
  const checkout = checkoutOf(scene, room)
  const bill = roomBill(world, room)
  const running = runningIn(scene, room)
  const status = roomState(room, clock.now())
  const occupied = status === roomStates.occupied
  return {
    id: room.id,
    code: room.code,
    name: room.name,
    status: String(status),
    isOpen: checkout ? '1' : '0',
    guestRest: room.restingSince ? 1 : 0,
    isPre: bill.total > 0 && bill.due === 0 ? '1' : '0',
    paidMoney: bill.total,
    ...billing(scene, room),
    roomNumber: room.guests,
    bedNumber: room.beds,
    guestRoomVO: joined(scene, room),
    ...calls(scene, room),
    waitInfo: waitInfo(scene, room),
    waitArrangeTime: occupied && !running.length ? clock.minutesSince(room.since) : 0,
    date: clock.minutesSince(checkout?.since ?? room.restingSince ?? room.since),
    leaveTime: leaveTime(scene, room),
    roomStatus: status,
    remark: room.remark,
    roomCardNumber: room.cards,
    handList: tagsIn(world, room).map(handTag),
    staffList: running.map((one) => workItem(scene, one)),
    reservationRoomPO: booking(scene, room),
  }
}

/** One room in full. */
export function roomInfo(scene: Scene, room: Room): RoomInfo {
  const { world, clock } = scene
  const openedBy = world.staff.find((one) => one.id === room.openStaffId)
  const bill = roomBill(world, room)
  return {
    roomId: room.id,
    roomCode: room.code,
    roomName: room.name,
    status: roomState(room, clock.now()),
    isOpen: checkoutOf(scene, room) ? 1 : 0,
    guestRest: room.restingSince ? 1 : 0,
    openTime: room.openTime ? clock.text(room.openTime) : null,
    leaveTime: leaveTime(scene, room),
    receptionCode: openedBy?.cardNo ?? null,
    openStaffNo: openedBy?.cardNo ?? null,
    openStaffName: openedBy?.name ?? null,
    remark: room.remark,
    roomCardNumber: room.cards,
    billMoney: bill.total,
    unsettledMoney: bill.due,
    handList: tagsIn(world, room).map(handTag),
    staffListPOList: clocksIn(world, room).map((one) => workItem(scene, one)),
    reservationRoomPO: booking(scene, room),
    roomCostRecordPO: billing(scene, room).roomCostRecordPO,
  }
}
