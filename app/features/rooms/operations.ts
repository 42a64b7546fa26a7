import {
  errCodes,
  same,
  storeModels,
  type Api,
  type BoundMember,
  type HandTag,
  type Id,
  type RoomTile,
} from '@contract'
import { dataOf, sendGet, sendPost } from '@/common/request'

/*
 * What can be done with a room. Each answers with its outcome and says nothing to the user: the pages that offer it
 * have texts of their own. The room's tile changes on every phone by itself, through its live frame.
 */

export const openRoom = (guests: Api['POST /api/staffApplet/room/openRoom']['params']) =>
  sendPost('/api/staffApplet/room/openRoom', guests, 'JSON')

/** `remark` says what is broken. */
export const setRoomState = (id: Id, status: number, remark = '') =>
  sendPost('/api/staffApplet/room/updateRoomStatus', { id, status, maintenanceRemark: remark })

export const setGuestRest = (roomId: Id, resting: boolean) =>
  sendPost('/api/staffApplet/room/updateGuestRest', { roomId, state: resting ? 1 : 0 })

/** Moves all that a room holds into another one. */
export const changeRoom = (from: RoomTile, newRoomCode: string) =>
  sendPost(
    '/api/staffApplet/room/changeRoom',
    {
      isPre: false,
      oldRoomId: from.id,
      oldRoomCode: from.code,
      oldRoomIsCost: from.isCost,
      newRoomCode,
    },
    'JSON',
  )

export const freeTags = () => sendPost('/api/staffApplet/room/getFreeHand')
export const tagsOfRooms = (roomCodes: string[]) =>
  sendPost('/api/staffApplet/room/getRoomOrHand', { roomCodes }, 'JSON')
export const tagsIntoRoom = (handCodes: string[], roomId: Id) =>
  sendGet('/api/staffApplet/room/handInRoom', { handCodeString: handCodes.join(','), roomId }, 'JSON')
export const tagsOutOfRoom = (handCodes: string[]) =>
  sendGet('/api/staffApplet/room/handOutRoom', { handCodeString: handCodes.join(',') }, 'JSON')

export const callWaiter = (roomCode: string) => sendPost('/api/staffApplet/call/callAttendant', { roomCode })
export const handleCalls = (roomId: Id) => sendPost('/api/staffApplet/call/handleByRoom', { roomId })
export const cancelBooking = (roomId: Id) =>
  sendPost('/api/staffApplet/reservationRoom/cancelReservationRoom', { roomId })

export const roomInfo = (roomId: Id) => sendPost('/api/staffApplet/room/getRoomInfo', { roomId })
/** The rooms that are settled together with this one. */
export const roomsOfCard = (roomCode: string) =>
  sendGet('/api/staffApplet/room/getRoomInfoByRoomCard', { roomCardCode: roomCode }, 'JSON')

/** The members bound to a room or its hand tags; none when they can't be had. */
export async function boundMembers(room: RoomTile, storeModel: number): Promise<BoundMember[]> {
  try {
    const bound =
      storeModel === storeModels.handTags
        ? { handCodeList: room.handList.map((tag) => tag.handCode) }
        : { roomIdList: (await dataOf(roomsOfCard(room.code))).map(({ id }) => id) }
    return await dataOf(sendPost('/api/staffApplet/member/getBindMemberList', bound, 'JSON'))
  } catch {
    return []
  }
}

/** Ends the checkout lock of a room, whoever holds it. */
export const unlockRoom = (roomId: Id) =>
  sendPost('/api/staffApplet/room/updateBatchStatusManMade', { ids: [roomId], isOpen: false }, 'JSON')
export const lockedTags = (tags: HandTag[]) =>
  sendPost('/api/staffApplet/room/getLockedHandCode', { handCodeList: tags.map((tag) => tag.handCode) })
export const unlockTags = (handCodes: string[]) =>
  sendGet('/api/staffApplet/room/unlockHandsManMade', { handCodeList: handCodes.join(',') })

/** Hand tags as pages take them. */
export const tagLists = (tags: HandTag[]) => ({
  handCodes: tags.map((tag) => tag.handCode),
  handIds: tags.map((tag) => tag.id),
})

/** What the checkout page settles: rooms, and in hand-tag stores their tags. */
export type Bill = {
  roomIds: Id[]
  roomCodes: string[]
  roomNames: string[]
  handCodes?: string[]
  handIds?: Id[]
}

type CheckoutAnswer =
  | { bill: Bill }
  | { unreported: string }
  | { billing: true }
  | { locked: string[] }
  | { noTags: true }
  | { refused: string }

/** Whether a room can be settled now: its bill, or what stands in the way. */
export async function checkoutOf(room: RoomTile, storeModel: number): Promise<CheckoutAnswer> {
  const { staffListPOList, handList } = await dataOf(roomInfo(room.id))
  const unreported = staffListPOList.find((clock) => same(clock.serviceStatus, 0))
  if (unreported) return { unreported: unreported.cardNo }
  if (room.isCost) return { billing: true }

  if (storeModel !== storeModels.handTags) {
    const { errCode, errMsg, data: rooms } = await roomsOfCard(room.code)
    if (errCode !== errCodes.success) return { refused: errMsg }
    return {
      bill: {
        roomIds: rooms.map(({ id }) => id),
        roomCodes: rooms.map(({ roomCode }) => roomCode),
        roomNames: rooms.map(({ roomName }) => roomName),
      },
    }
  }
  const tags = tagLists(handList)
  const locks = sendGet('/api/staffApplet/room/checkHandLock', { handCodeString: tags.handCodes.join(',') })
  if ((await locks).errCode === errCodes.noHandTags) return { noTags: true }
  const locked = await dataOf(locks)
  if (locked.length) return { locked }
  return {
    bill: { roomIds: [room.id], roomCodes: [room.code], roomNames: [room.name], ...tags },
  }
}

type LeavingAnswer = { serving: boolean } | { unreported: string[] } | { billing: true } | { unknown: true }

/** Whether the guests of a room may leave it now; `serving`: a technician is still at work. */
export async function leavingOf(
  room: Pick<RoomTile, 'id' | 'roomCostRecordPO' | 'staffList'>,
): Promise<LeavingAnswer> {
  if (room.roomCostRecordPO) return { billing: true }
  const unreported = (room.staffList ?? []).filter((clock) => same(clock.serviceStatus, 0))
  if (unreported.length) return { unreported: unreported.map((clock) => clock.cardNo) }
  const { errCode, data } = await roomInfo(room.id)
  if (errCode !== errCodes.success || !data) return { unknown: true }
  return { serving: data.staffListPOList.some((clock) => same(clock.serviceStatus, 1)) }
}

/** The guests leave; refused with `errCodes.unpaidBill` while something is to be paid. */
export const vacate = (roomId: Id) => sendPost('/api/staffApplet/room/checkOutBatchRoom', { ids: roomId })
