import { boardOps, clockOps, isOn, same, type Reservation } from '@contract'
import { matchesSearch, listOf } from '../../core/params'
import { endpoints, type StaffContext } from '../../endpoints'
import { change, operate } from '../changes'
import { bookTechnicians, callOff, hasPartIn, openBooking, receive, setKeepTime } from '../../rules/bookings'
import { may, ownClockRight } from '../../rules/rights'
import { find, ofStore, type Reservation as Booking, type Right } from '../../world'
import { bookingsOf, bookingState, clockOf, roomState } from '../../world/derive'
import { tiles } from '../../world/workbench'

/** The rights that lead to the front desk's booking form. */
const desk: Right[] = [boardOps.bookTechnician, tiles.预约登记, { menu: '预约登记' }]

function reservation({ world, time }: StaffContext, booking: Booking): Reservation {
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

/**
 * The bookings in a state, the next one first. Only people who manage bookings see all, because they contain guests'
 * names and phone numbers; others see those that they sold, took or serve.
 */
function visibleBookings(context: StaffContext, status: unknown) {
  const { world, store, time, staff } = context
  const seesAll = may(context, ...desk, tiles.预约信息)
  return ofStore(world.reservations, store)
    .filter((one) => same(bookingState(one, time.now()), status) && (seesAll || hasPartIn(one, staff)))
    .sort((a, b) => a.comingAt - b.comingAt)
}

const isServedBy = ({ staffIds }: Booking, staffId: unknown) => staffIds.some((id) => same(id, staffId))

export const bookingEndpoints = endpoints('staff', {
  'POST /api/staffApplet/reservation/page'({ pageSelf, nameOrPhone, status, staffId }, context) {
    const list = visibleBookings(context, status).filter(
      (one) =>
        (!isOn(pageSelf) || [one.saleId, one.receptionId].includes(context.staff.id)) &&
        (!staffId || isServedBy(one, staffId)) &&
        matchesSearch(nameOrPhone, one.guest, one.phone),
    )
    return { list: list.map((one) => reservation(context, one)) }
  },
  'POST /api/staffApplet/reservation/getReservationByStaffId'({ staffId }, context) {
    const next = visibleBookings(context, 0).find((one) => isServedBy(one, staffId))
    return next ? reservation(context, next) : null
  },
  'GET /api/staffApplet/reservation/getStaffReservationCount': (_, { world, staff, time }) =>
    bookingsOf(world, staff.id, time.now()).length,
  'POST /api/staffApplet/room/getReservationConfig': (_, { store }) => ({
    defaultReservationBeforeTime: store.booking.beforeMinutes,
    defaultReservationKeepTime: store.booking.keepMinutes,
  }),
  'POST /api/staffAppletCommon/getRoomList'({ roomStatusArray }, { world, store, time, staff }) {
    const states = listOf(roomStatusArray)
    // When technicians change rooms, the phone selects the first one. Put their present room there, so that a
    // hasty tap doesn't move the guest.
    const own = states.length ? undefined : clockOf(world, staff.id)?.roomId
    return ofStore(world.rooms, store)
      .filter((room) => !states.length || states.some((state) => same(state, roomState(room, time.now()))))
      .sort((a, b) => Number(b.id === own) - Number(a.id === own))
      .map(({ id, code, name, beds }) => ({ id, roomCode: code, roomName: name, bedNumber: beds }))
  },

  'POST /api/staffApplet/reservation/create': (form, context) =>
    operate([...desk, ownClockRight(clockOps.book)], context, (floor) => bookTechnicians(floor, form)),
  // These need no right, only a part in the booking: technicians don't have the rights of the boards.
  'POST /api/staffApplet/reservation/update': ({ id, keepTime }, context) =>
    change(context, (floor) => setKeepTime(floor, openBooking(floor, id), keepTime)),
  'POST /api/staffApplet/reservation/cancelReservation': ({ id }, context) =>
    change(context, (floor) => callOff(floor, openBooking(floor, id))),
  'POST /api/staffApplet/reservation/customerIn': (form, context) =>
    change(context, (floor) => receive(floor, openBooking(floor, form.id), form)),
})
