import type { Api, CompaneRoom, GroupItem, Id, UpClock } from '@contract'
import { dataOf, sendGet, sendPost } from '@/common/request'

/*
 * What can be done with a technician's clock and with their place in the queue. Pages ask first, and have texts of their
 * own for every outcome.
 */

type ParamsOf<Path extends string> = Api[`POST /api/staffApplet/room/${Path}` & keyof Api]['params']

/** Who asks for a change: the front desk, or the technician whose clock it is. */
export const senders = { frontDesk: 0, ownClock: 1 } as const

/** The service begins. */
export const upClock = (report: UpClock) => sendPost('/api/staffApplet/room/upClock', report, 'JSON')

/** The report of a clock; in hand-tag stores the guest's tag is added. */
export const reportOf = (clock: CompaneRoom, name: string): UpClock => ({
  staffId: clock.staffId,
  name,
  cardNo: clock.cardNo,
  companeRoomId: clock.id,
  itemId: clock.itemId,
  itemCode: clock.itemCode,
  itemName: clock.itemName,
  itemType: clock.itemType,
  roomId: clock.roomId,
  roomCode: clock.roomCode,
  clockType: clock.clockType,
  clockType1: clock.clockType1,
  saleId: clock.saleId,
  saleCardNo: clock.saleCardNo,
  handId: null,
  handCode: null,
})

export const addClock = (clocks: ParamsOf<'addClock'>) => sendPost('/api/staffApplet/room/addClock', clocks)
export const downClock = (companeId: Id, appletType: number = senders.frontDesk) =>
  sendPost('/api/staffApplet/room/downClock', { companeId, appletType })
export const downClockSuspension = (companeId: Id, staffId: Id, appletType: number = senders.frontDesk) =>
  sendPost('/api/staffApplet/room/downClockSuspension', { companeId, staffId, appletType })
export const guestBackClock = (staffId: Id) =>
  sendPost('/api/staffApplet/room/guestBackClock', { staffId, rollType: 0 })

/** Moves the technician with their clock. */
export const staffChangeRoom = (oldRoomCode: string, changeRoomCode: string, staffId: Id) =>
  sendPost('/api/staffApplet/room/staffChangeRoom', { oldRoomCode, changeRoomCode, staffId }, 'JSON')
/** Moves a hand tag with its clock. */
export const handChangeRoom = (handCode: string, changeRoomCode: string) =>
  sendGet('/api/staffApplet/room/handChangeRoom', { handCode, changeRoomCode })
export const staffChangeItem = (change: ParamsOf<'staffChangeItem'>) =>
  sendPost('/api/staffApplet/room/staffChangeItem', change, 'JSON')

export const circleCard = (staffId: Id) => sendGet('/api/staffApplet/room/circleCard', { staffId })
export const cancelCircleCard = (end: ParamsOf<'cancelCircleCard'>) =>
  sendPost('/api/staffApplet/room/cancelCircleCard', end, 'JSON')
export const staffCancelReservation = (staffId: Id) =>
  sendPost('/api/staffApplet/room/staffCancelReservation', { staffId })

export const queueSetting = () => dataOf(sendPost('/api/staffApplet/room/getCompaneConfigInfo'))
export const suspensionOf = (staffId: Id) =>
  dataOf(sendGet('/api/staffApplet/room/getCreateInfo', { staffId }))
/** The hand tags that a clock in this room can be reported for. */
export const tagsForRoom = (roomId: Id) =>
  dataOf(sendPost('/api/staffApplet/room/getCurrentAndFreeHand', { roomId }))
/** What a technician can do on a clock of this kind. */
export const itemsOf = async (staffId: Id, clockType: Id) =>
  (await dataOf(
    sendPost(
      '/api/staffAppletCommon/getItemListByConfig',
      { staffIdList: [staffId], isOpen: true, clockType, model: 1 },
      'JSON',
    ),
  )) as GroupItem[]
