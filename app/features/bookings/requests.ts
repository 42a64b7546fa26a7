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
} from '@contract'
import { sendOnce } from '@/common/answers'
import { dataOf, sendPost } from '@/common/request'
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

export const cancelReservation = (id: Id) =>
  sendPost('/api/staffApplet/reservation/cancelReservation', { id })
export const delayReservation = (id: Id, keepTime: number) =>
  sendPost('/api/staffApplet/reservation/update', { id, keepTime }, 'JSON')

/** Books a technician, who can't be booked twice for one time: such a booking of the user's own can only be this one. */
export function createReservation(form: RegisterForm) {
  const staffId = form.staffs[0]?.staffId
  return sendOnce({
    key: `book ${staffId}`,
    send: () => sendPost('/api/staffApplet/reservation/create', form, 'JSON'),
    async trace() {
      if (!staffId) return false
      const { list } = await dataOf(getReservations({ pageSelf: 1, nameOrPhone: null, staffId }))
      const guest = form.people?.trim() ?? ''
      const made = list.find((one) => one.comingTime === form.comingTime && (one.people ?? '') === guest)
      return made && `已预约技师【${made.staffs[0]?.staffCode}】，${made.comingTime.slice(5, 16)}抵达`
    },
    certain: true,
  })
}

export const getRoomInfo = (roomId: Id) => sendPost('/api/staffApplet/room/getRoomInfo', { roomId })

export const holdRoom = (order: OrderRoom) =>
  sendOnce({
    key: `hold ${order.roomId}`,
    send: () => sendPost('/api/staffApplet/reservationRoom/create', order, 'JSON'),
    async trace() {
      const { roomCode, reservationRoomPO: hold } = await dataOf(getRoomInfo(order.roomId))
      const isThis = hold && same(hold.saleId, order.saleId) && order.endTime.startsWith(hold.endTime)
      return !!isThis && `房间【${roomCode}】已预定到${hold.endTime}`
    },
    certain: true,
  })

export const changeRoomHold = (order: OrderRoom) =>
  sendPost('/api/staffApplet/reservationRoom/updateReservationRoom', order, 'JSON')

/** Receives the guests of a booking: it has worked when their technicians stand in the room on booked clocks. */
export const customerIn = (form: CustomerIn) =>
  sendOnce({
    key: `receive ${form.id}`,
    send: () => sendPost('/api/staffApplet/reservation/customerIn', form, 'JSON'),
    async trace() {
      const booked = (await clocksInRoom(form.roomId)).filter((one) => same(one.clockType, clockTypes.booked))
      const allThere = form.staffs.every(({ staffId }) => booked.some((one) => same(one.staffId, staffId)))
      return allThere && `客人已入房间【${form.roomCode}】`
    },
    certain: true,
  })
