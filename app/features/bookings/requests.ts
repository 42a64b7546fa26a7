import {
  bookingStates,
  clockTypes,
  same,
  type Api,
  type CustomerIn,
  type Id,
  type OrderRoom,
  type RegisterForm,
  type Reservation,
} from '@contract'
import { inBackground, soon } from '@/common/looks'
import { shownOnBoards } from '@/common/ownChange'
import { seenBefore, sendOnce } from '@/common/sendOnce'
import { dataOf, sendPost } from '@/common/request'
import { amend, sendSeen } from '@/common/seen'
import { roomInfo, type SeenRoom } from '@/features/guests/seeRoom'
import { clocksInRoom, itemsOf, itemTreeOf } from '@/features/technicians/requests'

/** What a technician can be booked for, by category. */
export const getItemTree = (staffId: Id) => itemTreeOf(staffId, clockTypes.booked)
/** What all of these technicians can be booked for. */
export const getItemList = (staffIds: Id[]) => itemsOf(staffIds, clockTypes.booked)

type Question = Omit<Api['POST /api/staffApplet/reservation/page']['params'], 'status'>
/** The bookings whose guests are still expected. */
export const getReservations = (question: Question) =>
  sendPost('/api/staffApplet/reservation/page', { ...question, status: bookingStates.expected })

/**
 * Reads a booking anew, if it is still expected. The list of all has pages, so this asks for its guest and technician.
 */
async function readExpected({ id, people, phone, staffs }: Reservation) {
  const question = {
    pageSelf: 0,
    nameOrPhone: people || String(phone ?? '') || null,
    staffId: staffs[0]?.staffId,
  }
  return (await dataOf(getReservations(question))).list.find((one) => same(one.id, id))
}
const isExpected = async (booking: Reservation) => !!(await readExpected(booking))

/** After a refusal: returns true if the booking has gone, so that a dialog over it can close. */
export const hasGone = (booking: Reservation) =>
  isExpected(booking).then(
    (expected) => !expected,
    () => false,
  )

/**
 * Returns a function that cancels a booking. Call this when the user is asked: that a booking can't be found afterwards
 * proves something only if it could be found before, and this looks for it while the user reads the question.
 */
export function cancellation(booking: Reservation) {
  const known = inBackground(() => isExpected(booking))
  return () =>
    sendOnce({
      key: `cancel booking ${booking.id}`,
      before: () => soon(known),
      send: () =>
        shownOnBoards(sendPost('/api/staffApplet/reservation/cancelReservation', { id: booking.id })),
      trace: async ({ seen: wasExpected }) =>
        seenBefore(wasExpected ?? (await known)) && !(await isExpected(booking)) && '预约已取消',
      certain: true,
    })
}

/** The guests who wait for a technician: in all rooms, or in one. */
export const getWaits = (roomCode: string | null) =>
  sendPost('/api/staffApplet/customerWait/pageWait', { roomCode, pageSelf: '0' })

export const cancelWait = (id: Id) =>
  sendOnce({
    key: `cancel wait ${id}`,
    send: () => shownOnBoards(sendPost('/api/staffApplet/customerWait/cancel', { id })),
    trace: async () => !(await dataOf(getWaits(''))).some((one) => same(one.id, id)) && '等待已取消',
    certain: true,
  })

/** Changes for how long a booking is kept. */
export function delayReservation(booking: Reservation, keepTime: number) {
  return amend({
    shown: booking,
    change: { keepTime },
    async read() {
      // One that isn't expected any more is refused by the backend, which says why.
      const now = (await readExpected(booking)) ?? booking
      return { keepTime: Number(now.keepTime) }
    },
    rival: (now) => `保留时间已被改为${now.keepTime}分钟。`,
    save: (record, seen) =>
      sendSeen('POST /api/staffApplet/reservation/update', { id: booking.id, ...record }, seen),
  })
}

/** Books a technician. Nobody can be booked twice for the same time: if the user has such a booking, it is this one. */
export function createReservation(form: RegisterForm) {
  const staffId = form.staffs[0]?.staffId
  return sendOnce({
    key: `book ${staffId}`,
    order: form,
    send: () => shownOnBoards(sendPost('/api/staffApplet/reservation/create', form)),
    async trace({ order }) {
      if (!staffId) return false
      const { list } = await dataOf(getReservations({ pageSelf: 1, nameOrPhone: null, staffId }))
      const guest = order.people?.trim() ?? ''
      const made = list.find((one) => one.comingTime === order.comingTime && (one.people ?? '') === guest)
      return made && `已预约技师【${made.staffs[0]?.staffCode}】，${made.comingTime.slice(5, 16)}抵达`
    },
    certain: true,
  })
}

async function traceHold({ order }: { order: OrderRoom }) {
  const { roomCode, reservationRoomPO: hold } = await dataOf(roomInfo(order.roomId))
  const isOrdered =
    same(hold?.saleId, order.saleId) && hold?.endTime.slice(0, 16) === order.endTime.slice(0, 16)
  return isOrdered && `房间【${roomCode}】已预定到${hold.endTime}`
}

export const holdRoom = (order: OrderRoom, { seen }: SeenRoom) =>
  sendOnce({
    key: `hold ${order.roomId}`,
    order,
    send: () => sendSeen('POST /api/staffApplet/reservationRoom/create', order, seen),
    trace: traceHold,
    certain: true,
  })

/** Changes a room's hold, but only the one that the user has seen: the colleague who is named in it earns by it. */
export const changeRoomHold = (order: OrderRoom, { seen }: SeenRoom) =>
  sendOnce({
    key: `change hold ${order.roomId}`,
    order,
    send: () => sendSeen('POST /api/staffApplet/reservationRoom/updateReservationRoom', order, seen),
    trace: traceHold,
    certain: true,
  })

/** Receives the guests of a booking. It has worked if their technicians are in the room, each on a booked clock. */
export const customerIn = (form: CustomerIn, { seen }: SeenRoom) =>
  sendOnce({
    key: `receive ${form.id}`,
    order: {
      roomId: form.roomId,
      roomCode: form.roomCode,
      itemId: form.itemId,
      staffIds: form.staffs.map(({ staffId }) => staffId),
    },
    send: () => sendSeen('POST /api/staffApplet/reservation/customerIn', form, seen),
    async trace({ order: { roomId, roomCode, staffIds } }) {
      const booked = (await clocksInRoom(roomId)).filter((one) => same(one.clockType, clockTypes.booked))
      const allThere = staffIds.every((id) => booked.some((one) => same(one.staffId, id)))
      return allThere && `客人已入房间【${roomCode}】`
    },
    certain: true,
  })
