import {
  clockTypes,
  errCodes,
  hasGuests,
  isOn,
  lineTypes,
  overtimeChoices,
  roomStates,
  same,
  serviceStates,
  workStates,
  type CalledService,
  type ConsumptionLine,
} from '@contract'
import { textOf, wholeOf, type Received } from '../core/params'
import { refuse } from '../core/refusal'
import { findIn, type HandTag, type Item, type Order, type Room, type Staff } from '../world'
import { clockOf, clocksOn, hasTags } from '../world/derive'
import { honourBooking } from './bookings'
import { addClocks, assign, checkAddable, technician, termsOf } from './clocks'
import { canCome } from './dispatch'
import type { Floor } from './floor'
import { groupsWith } from './queues'
import { needGuests, openRoom, roomIn } from './rooms'

export type Wanted = Received<ConsumptionLine>

/** The tag or the room on whose bill a line goes, and the room where the guests are. */
interface Guests {
  room?: Room
  tag?: HandTag
}

/** Books a line that has passed its checks. */
type Booking = () => void

const { requested, added, booked, rotation } = clockTypes
const MOST = 999

export const isArranged = ({ itemType, isDispatch }: Wanted) =>
  same(itemType, lineTypes.service) && isOn(isDispatch)

const isVacant = ({ status }: Room) => status === roomStates.free || status === roomStates.reserved

function countOf(value: unknown) {
  const count = wholeOf(value)
  return count >= 1 && count <= MOST ? count : refuse('数量有误')
}

function tagOf(floor: Floor, { roomId, handId }: Wanted): Guests {
  const { world, store } = floor
  const tag = findIn(world.handTags, store, handId || refuse('请先选择一个手牌'), '手牌')
  const room = world.rooms.find(({ id }) => id === tag.roomId)
  if (!tag.status) refuse(`手牌${tag.code}未发牌`)
  if (tag.lock ?? room?.lock) refuse(`手牌${tag.code}正在结账`)
  // The phone's page may be old: a tag that has left the room may be another guest's by now.
  const named = roomId ? roomIn(floor, roomId) : room
  const isServedThere = clocksOn(world, tag).some(
    (clock) => clock.roomId === named?.id && clock.serviceStatus !== serviceStates.finished,
  )
  if (named && named !== room && !isServedThere) refuse(`手牌${tag.code}已不在房间${named.code}`)
  return { room, tag }
}

function guestsOf(floor: Floor, line: Wanted): Guests {
  if (hasTags(floor.store)) return tagOf(floor, line)
  const room = roomIn(floor, line.roomId)
  // A free room is allowed here, because sending the technician opens it.
  if (!(isArranged(line) && isVacant(room))) needGuests(floor, room)
  return { room }
}

const sellerOf = ({ world, store, staff }: Floor, { saleId }: Wanted) =>
  saleId ? findIn(world.staff, store, saleId, '员工').id : staff.id

/** Plans a line of the bill without a clock. */
function charge(floor: Floor, line: Wanted, what: Pick<Order, 'price'> & Partial<Order>): Booking {
  const { world, store, time, staff, changed } = floor
  const { room, tag } = guestsOf(floor, line)
  const order = { ...what, number: countOf(line.number), saleId: sellerOf(floor, line) }
  return () => {
    world.orders.push({
      ...order,
      id: world.newId(),
      storeId: store.id,
      createdAt: time.now(),
      roomId: room?.id,
      handId: tag?.id,
      receptionId: tag?.receptionId ?? room?.openStaffId,
      enteredBy: staff.id,
    })
    if (room) changed.rooms.add(room)
    if (order.staffId) changed.technicians.add(order.staffId)
  }
}

const dayPriceOf = ({ price }: Wanted) =>
  /^\d{1,6}(\.\d{1,2})?$/.test(textOf(price)) ? Number(price) : refuse('商品时价有误')

function planGoods(floor: Floor, line: Wanted) {
  const goods = findIn(floor.world.goods, floor.store, line.itemId, '商品')
  if (goods.offSale) refuse(`${goods.name}已下架`)
  return charge(floor, line, { goodsId: goods.id, price: goods.dayPrice ? dayPriceOf(line) : goods.price })
}

interface Service {
  staff: Staff
  item: Item
  clockType: number
  overtime: boolean
}

function serviceOf(floor: Floor, line: Wanted): Service {
  const item = findIn(floor.world.items, floor.store, line.itemId, '项目')
  const staff = technician(floor, line.technicianId)
  const clockType =
    [rotation, requested, added, booked].find((kind) => same(kind, line.clockType)) ?? refuse('请选择钟类型')
  const overtime = same(line.isWork ?? overtimeChoices.asItFalls, overtimeChoices.asItFalls)
    ? staff.workStatus === workStates.overtime
    : same(line.isWork, overtimeChoices.yes)
  return { staff, item, clockType, overtime }
}

function planService(floor: Floor, line: Wanted) {
  const { staff, item, clockType, overtime } = serviceOf(floor, line)
  const { price } = termsOf(item, clockType)
  return charge(floor, line, { itemId: item.id, price, staffId: staff.id, clockType, overtime })
}

/**
 * Plans a clock: the technician is sent, or serves these guests longer. Then the service is charged like any other
 * clock.
 */
function planClock(floor: Floor, line: Wanted): Booking {
  const refused = (message: string) => refuse(message, errCodes.operationRefused)
  const { room, tag } = guestsOf(floor, line)
  if (!room) return refused(`手牌${tag?.code}不在房间里`)
  if (!isVacant(room)) needGuests(floor, room)
  const service = serviceOf(floor, line)
  const { staff, item, clockType } = service
  const count = countOf(line.number)

  if (clockType === added) {
    const running = clockOf(floor.world, staff.id)
    if (running?.roomId !== room.id || running.handId !== tag?.id)
      return refused(`技师${staff.cardNo}没有在为该客人上钟，不能加钟`)
    checkAddable(floor, running, item, count)
    return () => addClocks(floor, running, item, count)
  }

  if (count > 1) refused('一次只能安排一个钟，报钟后可以加钟')
  const group =
    groupsWith(floor, staff.id).find(({ itemIds }) => itemIds.includes(item.id)) ??
    refused(`技师${staff.cardNo}不能做${item.name}`)
  if (!canCome(floor, staff, clockType)) refused(`技师${staff.cardNo}正在上钟或已被预约`)
  const saleId = sellerOf(floor, line)
  return () => {
    if (isVacant(room)) openRoom(floor, room)
    honourBooking(floor, staff, clockType)
    assign(floor, { ...service, room, group, saleId }).handId = tag?.id
  }
}

function plan(floor: Floor, line: Wanted) {
  if (same(line.itemType, lineTypes.goods)) return planGoods(floor, line)
  if (!same(line.itemType, lineTypes.service)) refuse('消费类型有误')
  return isArranged(line) ? planClock(floor, line) : planService(floor, line)
}

/** Books all these lines, or none of them. */
export function placeOrder(floor: Floor, lines: Wanted[]) {
  if (!lines.length) refuse('请选择商品或项目')
  const bookings = lines.map((line) => plan(floor, line))
  const sent = lines.filter(isArranged).map(({ technicianId }) => technician(floor, technicianId))
  const twice = sent.find((staff, at) => sent.indexOf(staff) !== at)
  if (twice) refuse(`技师${twice.cardNo}不能同时安排两个钟`, errCodes.operationRefused)
  for (const book of bookings) book()
}

/** Files one call for each service, because they are brought and ticked off one by one. */
export function callFor(floor: Floor, room: Room, services: Received<CalledService>[]) {
  const { world, store, time, staff, changed } = floor
  if (!services.length) refuse('请选择呼叫服务')
  if (!hasGuests(room)) refuse(`房间${room.code}没有客人`)
  const wanted = services.map(({ serviceId, count }) => ({
    text: findIn(world.callServices, store, serviceId, '呼叫服务').name,
    count: countOf(count),
  }))
  const common = { storeId: store.id, roomId: room.id, waiter: false, callerId: staff.id }
  for (const call of wanted)
    world.calls.push({ id: world.newId(), createdAt: time.now(), ...common, ...call })
  changed.rooms.add(room)
}
