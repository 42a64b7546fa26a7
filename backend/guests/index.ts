import { boardOps, same, type Reservation, type WaitEntry } from '@contract'
import { holds } from '../core/params'
import type { Time } from '../core/time'
import { endpoints, type EitherContext, type StaffContext } from '../endpoints'
import { may } from '../rules/rights'
import { find, ofStore, type Reservation as Booking, type Staff, type Waiting, type World } from '../world'
import { bookingState, clockOf, freeSeats, groupOf, minutesLeft, nextFree, waitingIn } from '../world/derive'

const minutesText = (minutes: number) =>
  minutes < 60 ? `${minutes}分钟` : `${Math.floor(minutes / 60)}小时${minutes % 60}分钟`

const staffOf = (world: World, id: number | undefined) => world.staff.find((one) => one.id === id)

/** What the wait depends on: 1 one technician's clock, 2 the rotation, 3 the rotation, for more than an hour. */
function estimateOf(world: World, wait: Waiting, now: number) {
  const technician = wait.staffId ?? wait.preStaffId
  if (technician) {
    const clock = clockOf(world, technician)
    return { type: 1, minutes: clock ? minutesLeft(clock, now) : 0 }
  }
  const group = groupOf(world, wait.itemId)
  const minutes = !group || freeSeats(world, group, now).length ? 0 : (nextFree(world, group, now) ?? 0)
  return { type: minutes > 60 ? 3 : 2, minutes }
}

export function waitEntry(world: World, time: Time, wait: Waiting): WaitEntry {
  const room = find(world.rooms, wait.roomId, '房间')
  const item = find(world.items, wait.itemId, '项目')
  const waited = time.minutesSince(wait.createdAt)
  const { type, minutes } = estimateOf(world, wait, time.now())
  return {
    id: wait.id,
    roomId: room.id,
    roomCode: room.code,
    roomName: room.name,
    clockType: wait.clockType,
    sex: wait.sex ?? 2,
    staffCode: staffOf(world, wait.staffId)?.cardNo ?? '',
    preStaffCode: staffOf(world, wait.preStaffId)?.cardNo ?? '',
    itemName: item.name,
    price: item.price,
    round: item.minutes,
    transferTime: time.text(wait.createdAt),
    waitTime: minutesText(waited),
    waitTimeNum: waited,
    saleCode: staffOf(world, wait.saleId)?.cardNo ?? '',
    estimateType: type,
    estimateTime: minutesText(Math.max(minutes, 0)),
    estimateTimeNum: minutes,
  }
}

function reservation(world: World, time: Time, booking: Booking): Reservation {
  const item = world.items.find((one) => one.id === booking.itemId)
  const sale = find(world.staff, booking.saleId, '员工')
  const reception = find(world.staff, booking.receptionId, '员工')
  return {
    id: booking.id,
    comingTime: time.text(booking.comingAt),
    beforeTime: booking.beforeMinutes,
    keepTime: booking.keepMinutes,
    people: booking.guest,
    phone: booking.phone,
    peopleNum: booking.people,
    itemId: item?.id ?? null,
    itemName: item?.name ?? '',
    price: item?.price ?? 0,
    round: item?.minutes ?? 0,
    staffs: booking.staffIds
      .map((id) => find(world.staff, id, '员工'))
      .map(({ id, cardNo, name, storeId }) => ({ staffId: id, staffCode: cardNo, staffName: name, storeId })),
    saleId: sale.id,
    saleCode: sale.cardNo,
    saleName: sale.name,
    receptionId: reception.id,
    receptionCode: reception.cardNo,
    receptionName: reception.name,
    createTime: time.text(booking.createdAt),
  }
}

/** With `pageSelf` the guests whom the asking person has brought, else all. */
const brought = (pageSelf: unknown, staff?: Staff) => (wait: Waiting) =>
  !same(pageSelf, 1) || wait.saleId === staff?.id
const waitsFor = (staff: Staff) => (wait: Waiting) => [wait.staffId, wait.preStaffId].includes(staff.id)

const waits = ({ world, time, store }: EitherContext, wanted: (wait: Waiting) => boolean, room?: unknown) =>
  waitingIn(world, store.id)
    .filter(wanted)
    .map((wait) => waitEntry(world, time, wait))
    .filter(({ roomCode, roomName }) => holds(room, roomCode, roomName))

/** Guests' names and phones are for those who keep the bookings; others see what they sold, took or serve. */
function visibleBookings(context: StaffContext) {
  const { world, store, staff } = context
  const seesAll = may(context, boardOps.bookTechnician, { tile: 20 }, { tile: 21 })
  return ofStore(world.reservations, store).filter(
    ({ saleId, receptionId, staffIds }) => seesAll || [saleId, receptionId, ...staffIds].includes(staff.id),
  )
}

export const guestEndpoints = [
  ...endpoints('either', {
    'POST /api/staffApplet/customerWait/pageWait': ({ roomCode, pageSelf }, context) =>
      waits(context, brought(pageSelf, context.staff), roomCode),
  }),

  ...endpoints('staff', {
    'POST /api/staffApplet/customerWait/pageWaitCount': ({ roomCode, pageSelf }, context) =>
      waits(context, brought(pageSelf, context.staff), roomCode).length,
    'POST /api/staffApplet/customerWait/getStaffWait': ({ type, pageSelf, roomCode }, context) =>
      waits(context, same(type, 1) ? brought(pageSelf, context.staff) : waitsFor(context.staff), roomCode),
    'POST /api/staffApplet/customerWait/getStaffWaitGroup': (_, context) => ({
      staffNum: waits(context, brought(1, context.staff)).length,
      allNum: waits(context, brought(0)).length,
    }),
    'POST /api/staffApplet/reservation/page'({ pageSelf, nameOrPhone, status, staffId }, context) {
      const { world, time, staff } = context
      const list = visibleBookings(context)
        .filter(
          (one) =>
            same(bookingState(one, time.now()), status) &&
            (!same(pageSelf, 1) || one.saleId === staff.id) &&
            (!staffId || one.staffIds.some((id) => same(id, staffId))) &&
            holds(nameOrPhone, one.guest, one.phone),
        )
        .sort((a, b) => a.comingAt - b.comingAt)
      return { list: list.map((one) => reservation(world, time, one)) }
    },
  }),
]
