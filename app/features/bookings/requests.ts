import {
  clockTypes,
  roomStates,
  same,
  type Api,
  type ApiReply,
  type CustomerIn,
  type GroupItem,
  type Id,
  type ItemCategory,
  type OrderRoom,
  type RegisterForm,
  type RoomBooking,
} from '@contract'
import { sendOnce } from '@/common/sendOnce'
import { dataOf, NotSent, sendPost } from '@/common/request'
import { clocksInRoom } from '@/features/technicians/requests'

const itemsByConfig = (staffIdList: Id[], model?: number) =>
  sendPost(
    '/api/staffAppletCommon/getItemListByConfig',
    { staffIdList, isOpen: true, clockType: clockTypes.booked, model },
    'JSON',
  )
/** What a technician can be booked for, by category. */
export const getItemTree = (staffId: Id) =>
  itemsByConfig([staffId]) as Promise<ApiReply<{ itemTreeByType: ItemCategory[] }>>
/** What all of these technicians can be booked for. */
export const getItemList = (staffIds: Id[]) => itemsByConfig(staffIds, 1) as Promise<ApiReply<GroupItem[]>>

/** The rooms that can take guests. */
export const getRoomList = () =>
  sendPost(
    '/api/staffAppletCommon/getRoomList',
    { roomStatusArray: [roomStates.free, roomStates.reserved] },
    'JSON',
  )

type Question = Omit<Api['POST /api/staffApplet/reservation/page']['params'], 'status'>
/** The bookings whose guests are still expected. */
export const getReservations = (question: Question) =>
  sendPost('/api/staffApplet/reservation/page', { ...question, status: 0 }, 'JSON')

/** All that are expected, whoever has sold them. */
const allReservations = async () => (await dataOf(getReservations({ pageSelf: 0, nameOrPhone: null }))).list

export const cancelReservation = (id: Id) =>
  sendOnce({
    key: `cancel booking ${id}`,
    send: () => sendPost('/api/staffApplet/reservation/cancelReservation', { id }),
    trace: async () => !(await allReservations()).some((one) => same(one.id, id)) && '预约已取消',
    certain: true,
  })

/** The guests who wait for a technician: in all rooms, or in one. */
export const getWaits = (roomCode: string | null) =>
  sendPost('/api/staffApplet/customerWait/pageWait', { roomCode, pageSelf: '0' }, 'JSON')

export const cancelWait = (id: Id) =>
  sendOnce({
    key: `cancel wait ${id}`,
    send: () => sendPost('/api/staffApplet/customerWait/cancel', { id }),
    trace: async () => !(await dataOf(getWaits(''))).some((one) => same(one.id, id)) && '等待已取消',
    certain: true,
  })
export const delayReservation = (id: Id, keepTime: number) =>
  sendPost('/api/staffApplet/reservation/update', { id, keepTime }, 'JSON')

/** Books a technician, who can't be booked twice for one time: such a booking of the user's own can only be this one. */
export function createReservation(form: RegisterForm) {
  const staffId = form.staffs[0]?.staffId
  return sendOnce({
    key: `book ${staffId}`,
    order: form,
    send: () => sendPost('/api/staffApplet/reservation/create', form, 'JSON'),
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

export const getRoomInfo = (roomId: Id) => sendPost('/api/staffApplet/room/getRoomInfo', { roomId })

/** Somebody else has cancelled or replaced a hold since the user saw it. */
export class HoldChanged extends NotSent {}

const isSameHold = (one: Omit<RoomBooking, 'saleCode'> | null, other: typeof one) =>
  one && other
    ? same(one.saleId, other.saleId) && one.endTime.slice(0, 16) === other.endTime.slice(0, 16)
    : one === other

async function traceOfHold({ order }: { order: OrderRoom }) {
  const { roomCode, reservationRoomPO: hold } = await dataOf(getRoomInfo(order.roomId))
  return !!hold && isSameHold(hold, order) && `房间【${roomCode}】已预定到${hold.endTime}`
}

export const holdRoom = (order: OrderRoom) =>
  sendOnce({
    key: `hold ${order.roomId}`,
    order,
    send: () => sendPost('/api/staffApplet/reservationRoom/create', order, 'JSON'),
    trace: traceOfHold,
    certain: true,
  })

/** Changes a room's hold, as long as it is the one that the user has seen: the receiver earns by it. */
export const changeRoomHold = (order: OrderRoom, seen: RoomBooking | null) =>
  sendOnce({
    key: `change hold ${order.roomId}`,
    order,
    async before() {
      const { roomCode, reservationRoomPO: now } = await dataOf(getRoomInfo(order.roomId))
      if (!isSameHold(now ?? null, seen)) throw new HoldChanged(`房间【${roomCode}】的预定已变化，请重新操作`)
    },
    send: () => sendPost('/api/staffApplet/reservationRoom/updateReservationRoom', order, 'JSON'),
    trace: traceOfHold,
    certain: true,
  })

/** Receives the guests of a booking: it has worked when their technicians stand in the room on booked clocks. */
export const customerIn = (form: CustomerIn) =>
  sendOnce({
    key: `receive ${form.id}`,
    order: {
      roomId: form.roomId,
      roomCode: form.roomCode,
      itemId: form.itemId,
      staffIds: form.staffs.map(({ staffId }) => staffId),
    },
    send: () => sendPost('/api/staffApplet/reservation/customerIn', form, 'JSON'),
    async trace({ order: { roomId, roomCode, staffIds } }) {
      const booked = (await clocksInRoom(roomId)).filter((one) => same(one.clockType, clockTypes.booked))
      const allThere = staffIds.every((id) => booked.some((one) => same(one.staffId, id)))
      return allThere && `客人已入房间【${roomCode}】`
    },
    certain: true,
  })
