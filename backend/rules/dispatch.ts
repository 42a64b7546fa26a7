import {
  clockTypes,
  dispatchTypes,
  isOn,
  roomStates,
  same,
  sexes,
  techStates,
  type DispatchCheck,
  type DispatchWish,
} from '@contract'
import { listOf, wholeOf, type Received } from '../core/params'
import { refuse } from '../core/refusal'
import { find, findIn, ofStore, type Item, type QueueGroup, type ServiceClock, type Staff } from '../world'
import {
  clockOf,
  freeSeats,
  isPreReservation,
  isTechnician,
  isWorking,
  minutesLeft,
  nextFree,
  technicianState,
} from '../world/derive'
import { honourBooking } from './bookings'
import { addClocks, assign, checkAddable, checkReplaceable, replace } from './clocks'
import type { Floor, Here, Scene } from './floor'
import { needGuests, openRoom, roomIn } from './rooms'

type Wish = Received<DispatchWish>

const { added, booked, outside, rotation } = clockTypes

const isWoman = (staff: Staff) => staff.sex === sexes.female

/** Reads how many technicians are wanted. */
function count(value: unknown) {
  const wanted = value ? wholeOf(value) : 0
  return wanted >= 0 && wanted < 100 ? wanted : refuse('技师人数有误')
}

/** The technicians whom a wish names by job number. */
function named({ world, store }: Scene, { cardNo }: Wish) {
  return listOf(cardNo, '/').map(
    (number) =>
      ofStore(world.staff, store).find((one) => isTechnician(one) && one.cardNo === number) ??
      refuse(`没有工号为${number}的技师`),
  )
}

/**
 * Refuses somebody who can't come at all. Returns true if they can come now, false if guests would have to wait for
 * them.
 */
export function canCome({ world, time }: Scene, staff: Staff, clockType: number) {
  const state = technicianState(world, staff.id, time.now())
  if (state === techStates.suspended) refuse(`技师${staff.cardNo}已停牌`)
  if (state === techStates.booked) return clockType === booked
  if (state !== techStates.free) return false
  // For a clock outside the rotation, somebody off duty may help out, too.
  if (clockType !== outside && !isWorking(staff)) refuse(`技师${staff.cardNo}不在班`)
  return true
}

/** Takes technicians who fit from the head of a queue, and says how many are missing. */
function take(queue: Staff[], wanted: number, fits: (staff: Staff) => boolean) {
  const taken = queue.filter(fits).slice(0, wanted)
  for (const one of taken) queue.splice(queue.indexOf(one), 1)
  return { taken, missing: wanted - taken.length }
}

/** Who would come if a wish were granted now, and for whom guests would have to wait. */
function plan(floor: Scene, wish: Wish) {
  const { world, store, time } = floor
  const item = findIn(world.items, store, wish.itemId, '项目')
  const group = findIn(world.queueGroups, store, wish.groupId, '排钟分组')
  if (!group.itemIds.includes(item.id)) refuse(`${group.name}没有${item.name}`)

  const clockType = wholeOf(wish.clockType)
  const asked = named(floor, wish)
  if (asked.length && !(clockType >= 1 && clockType <= outside)) refuse('请选择钟类型')
  const extended =
    clockType === added ? asked.map((staff) => extensible(floor, staff, wish.roomId, item)) : []
  const coming = clockType === added ? [] : asked.filter((staff) => canCome(floor, staff, clockType))
  const busy = clockType === added ? [] : asked.filter((staff) => !coming.includes(staff))

  const queue = freeSeats(world, group, time.now())
    .map((id) => find(world.staff, id, '技师'))
    .filter((staff) => !asked.includes(staff))
  const women = take(queue, count(wish.lunRoyaltyWomen), isWoman)
  const men = take(queue, count(wish.lunRoyaltyMan), (staff) => !isWoman(staff))
  const others = take(queue, count(wish.lunRoyaltyAll), () => true)
  return {
    item,
    group,
    clockType,
    extended,
    coming,
    busy,
    turns: [...women.taken, ...men.taken, ...others.taken],
    missing: { women: women.missing, men: men.missing, others: others.missing },
  }
}
type Plan = ReturnType<typeof plan>

/** Returns the service that an added clock would extend: it must run in the same room. */
function extensible(floor: Scene, staff: Staff, roomId: unknown, item: Item): ServiceClock {
  const clock = clockOf(floor.world, staff.id)
  if (!clock || !same(clock.roomId, roomId)) return refuse(`技师${staff.cardNo}没有在该房间上钟，不能加钟`)
  checkAddable(floor, clock, item, 1)
  return clock
}

/** Minutes until all wanted technicians could be there. */
function waitFor({ world, time }: Scene, { busy, missing, group }: Plan) {
  const left = busy
    .map((staff) => clockOf(world, staff.id))
    .map((running) => (running ? minutesLeft(running, time.now()) : 0))
  if (missing.women || missing.men || missing.others) left.push(nextFree(world, group, time.now()) ?? 0)
  return Math.max(0, ...left)
}

export function checkDispatch(floor: Scene, wish: Wish): DispatchCheck {
  const planned = plan(floor, wish)
  const { busy, missing } = planned
  const busyWomen = busy.filter(isWoman).length
  return {
    woman: missing.women + busyWomen,
    man: missing.men + busy.length - busyWomen,
    unlimited: missing.others,
    staffPOS: busy.map((staff) => ({
      cardNo: staff.cardNo,
      sex: String(staff.sex),
      isPreReservation: isPreReservation(floor.world, staff.id, floor.time.now()),
    })),
    estimateWait: waitFor(floor, planned),
  }
}

/** The terms on which technicians are sent: those named in the wish, and those from the rotation. */
function kinds({ staff }: Floor, wish: Wish, { item, group, clockType }: Plan) {
  const common = { item, group, saleId: staff.id }
  const helps = clockType === outside
  return {
    asked: {
      ...common,
      clockType,
      clockType1: helps ? wholeOf(wish.clockType1) || rotation : undefined,
      overtime: helps && isOn(wish.isOvertime),
    },
    turn: { ...common, clockType: rotation, overtime: false },
  }
}

/**
 * Sends technicians to a room, and opens it if it was free. For those who can't come now, guests are put on the waiting
 * list.
 */
export function dispatch(floor: Floor, wish: Wish) {
  const { world, store, time, staff, changed } = floor
  const room = roomIn(floor, wish.roomId)
  const opens = room.status === roomStates.free || room.status === roomStates.reserved
  // Another person may have opened or emptied the room since this one looked at it.
  if (opens && same(wish.type, dispatchTypes.send)) refuse(`房间${room.code}没有客人`)
  if (!opens && same(wish.type, dispatchTypes.openAndSend)) refuse(`房间${room.code}不是空闲房`)
  if (!opens) needGuests(floor, room)
  const planned = plan(floor, wish)
  const { item, extended, coming, busy, turns, missing } = planned
  const waits = [
    ...busy.map((one) => ({ staffId: one.id, clockType: planned.clockType })),
    ...Array.from({ length: missing.women }, () => ({ sex: sexes.female, clockType: rotation })),
    ...Array.from({ length: missing.men }, () => ({ sex: sexes.male, clockType: rotation })),
    ...Array.from({ length: missing.others }, () => ({ clockType: rotation })),
  ]
  const sent = extended.length + coming.length + turns.length
  if (!sent && !waits.length) refuse('请选择调派至少一位技师')

  for (const running of extended) addClocks(floor, running, item, 1)
  if (opens) openRoom(floor, room)
  const { asked, turn } = kinds(floor, wish, planned)
  for (const one of coming) honourBooking(floor, one, planned.clockType)
  for (const one of coming) assign(floor, { ...asked, staff: one, room })
  for (const one of turns) assign(floor, { ...turn, staff: one, room })
  for (const wait of waits)
    world.waiting.push({
      id: world.newId(),
      storeId: store.id,
      roomId: room.id,
      itemId: item.id,
      saleId: staff.id,
      createdAt: time.now(),
      ...wait,
    })
  room.guests = Math.max(room.guests, coming.length + turns.length + waits.length)
  changed.rooms.add(room)
  const waiting = waits.length ? `${waits.length}位客人加入等待` : ''
  return { msg: [sent ? '调派成功' : '', waiting].filter(Boolean).join('，') }
}

/** Gives a clock to another technician: the named one, else the next in the queue. */
export function replaceTechnician(floor: Floor, running: ServiceClock, wish: Wish) {
  const { world, time } = floor
  checkReplaceable(floor, running)
  const planned = plan(floor, {
    ...wish,
    itemId: wish.itemId || running.itemId,
    groupId: wish.groupId || running.groupId,
  })
  const { coming, turns, busy } = planned
  if (busy[0]) refuse(`技师${busy[0].cardNo}正在上钟`)
  const [next, ...more] = [...coming, ...turns]
  if (!next)
    return refuse(freeSeats(world, planned.group, time.now()).length ? '请选择一位技师' : '没有空闲技师')
  if (more.length) refuse('只能更换为一位技师')
  const { asked, turn } = kinds(floor, wish, planned)
  const room = find(world.rooms, running.roomId, '房间')
  if (coming.length) honourBooking(floor, next, planned.clockType)
  replace(floor, running, { ...(coming.length ? asked : turn), staff: next, room })
}

/** The technicians of a queue group who could be sent for an item now. */
export function dispatchable(floor: Here, groupId: unknown, itemId: unknown) {
  const { world, store, time } = floor
  const group: QueueGroup | undefined = ofStore(world.queueGroups, store).find(({ id }) => same(id, groupId))
  if (!group?.itemIds.some((id) => same(id, itemId))) return []
  return freeSeats(world, group, time.now())
    .map((id) => find(world.staff, id, '技师'))
    .map((staff) => ({
      staffId: staff.id,
      cardNo: staff.cardNo,
      name: staff.name,
      sex: String(staff.sex),
    }))
}
