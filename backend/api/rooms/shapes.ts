import {
  roomStates,
  serviceStates,
  type HandTag,
  type RoomBooking,
  type RoomInfo,
  type RoomTile,
} from '@contract'
import type { Backend } from '../../backend'
import { roomBill } from '../../ledger/openBills'
import { workItem } from '../technicians/shapes'
import { find, type HandTag as Tag, type Room } from '../../world'
import {
  checkoutOf,
  clocksIn,
  heldFor,
  isBilledByTime,
  minutesLeft,
  roomState,
  tagsIn,
  waitingIn,
} from '../../world/derive'

type Scene = Pick<Backend, 'world' | 'time'>

export const handTag = ({ id, code }: Tag): HandTag => ({ id, handCode: code })

/** The running clocks in a room, one for each technician: if clocks were added, the last of them. */
const runningIn = ({ world }: Scene, room: Room) => {
  const running = clocksIn(world, room).filter((clock) => clock.serviceStatus !== serviceStates.finished)
  return running.filter((clock) => !running.some((one) => one.parentId === clock.id))
}

/** Minutes until the guests are expected to leave, negative if that time has passed; 0 if nobody serves them. */
export function leaveTime(scene: Scene, room: Room) {
  const left = runningIn(scene, room).map((clock) => minutesLeft(clock, scene.time.now()))
  return left.length ? Math.max(...left) : 0
}

function booking({ time }: Scene, room: Room): RoomBooking | null {
  const { endTime, saleId } = heldFor(room, time.now()) ?? {}
  return endTime && saleId ? { endTime: time.text(endTime).slice(0, 16), saleId } : null
}

function bookingOnTile(scene: Scene, room: Room): RoomTile['reservationRoomPO'] {
  const held = booking(scene, room)
  return held && { endTime: held.endTime, saleCode: find(scene.world.staff, held.saleId, '员工').cardNo }
}

function billing(scene: Scene, room: Room) {
  if (!isBilledByTime(room, scene.time.now())) return { isCost: false, costTime: 0, roomCostRecordPO: null }
  const { time } = scene
  const { startedAt } = room.billing!
  return {
    isCost: true,
    costTime: time.minutesSince(startedAt),
    roomCostRecordPO: { startTime: time.text(startedAt) },
  }
}

/** Joined rooms show the first room of their party and its number. */
function joined({ world }: Scene, room: Room): RoomTile['guestRoomVO'] {
  const first =
    room.joined && world.rooms.find((one) => one.storeId === room.storeId && one.joined === room.joined)
  return first ? { roomCode: first.code, roomName: first.name, linkRoomIndex: room.joined! } : null
}

function calls({ world, time }: Scene, room: Room) {
  const open = world.calls.filter((call) => call.roomId === room.id && !call.handledAt)
  const shown = open.find((call) => call.waiter) ?? open[0]
  return {
    callNum: open.length,
    isCallWaiter: shown?.waiter ? 1 : 0,
    callTime: shown ? time.minutesSince(shown.createdAt) : 0,
  }
}

/** What the guests of a room wait for: job numbers of technicians, or names of services. */
const waitInfo = ({ world }: Scene, room: Room) =>
  waitingIn(world, room.storeId)
    .filter((wait) => wait.roomId === room.id)
    .map(({ staffId, itemId }) =>
      staffId ? `${find(world.staff, staffId, '技师').cardNo}号` : find(world.items, itemId, '项目').name,
    )
    .join('、')

/** A room as the boards show it. */
export function roomTile(scene: Scene, room: Room): RoomTile {
  const { world, time } = scene
  const checkout = checkoutOf(world, room)
  const bill = roomBill(world, room)
  const running = runningIn(scene, room)
  const status = roomState(room, time.now())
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
    waitArrangeTime: occupied && !running.length ? time.minutesSince(room.since) : 0,
    date: time.minutesSince(checkout?.since ?? room.restingSince ?? room.since),
    leaveTime: leaveTime(scene, room),
    roomStatus: status,
    remark: room.remark,
    roomCardNumber: room.cards,
    handList: tagsIn(world, room).map(handTag),
    staffList: running.map((one) => workItem(scene, one)),
    reservationRoomPO: bookingOnTile(scene, room),
  }
}

/** All details of one room. */
export function roomInfo(scene: Scene, room: Room): RoomInfo {
  const { world, time } = scene
  const openedBy = world.staff.find((one) => one.id === room.openStaffId)
  const bill = roomBill(world, room)
  return {
    roomId: room.id,
    roomCode: room.code,
    status: roomState(room, time.now()),
    isOpen: checkoutOf(world, room) ? 1 : 0,
    guestRest: room.restingSince ? 1 : 0,
    openTime: room.openTime ? time.text(room.openTime) : null,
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
