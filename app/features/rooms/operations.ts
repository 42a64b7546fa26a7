import {
  errCodes,
  hasGuests,
  isOn,
  same,
  serviceStates,
  storeModels,
  type Api,
  type HandTag,
  type Id,
  type RoomInfo,
  type RoomRemark,
  type RoomTile,
} from '@contract'
import { allLooks, amend, ifPermitted, justSeen, sendSeen } from '@/common/seen'
import { shownOnBoards } from '@/common/ownChange'
import { sendOnce } from '@/common/sendOnce'
import { dataOf, sendGet, sendPost } from '@/common/request'
import { checkHandLock } from '@/features/bills/checkoutLock'
import { tagLists, type Bill } from '@/features/bills/settling'
import { newRoom, roomInfo, seeRoom, type SeenRoom } from '@/features/guests/seeRoom'
import { loadBoundMembers } from '@/features/members/bindings'
import { useSession } from '@/store/session'

/*
 * The requests that change a room. They return the outcome and show no toast, because each page has its own texts.
 * Live frames then update the room's tile on every phone.
 *
 * Some are sent with `sendOnce`: calls, which would ring twice, and requests whose repetition would be refused, so
 * that the user would think that the first one failed. The others can simply be repeated.
 */

/** What the operations need to know of a room. A tile of the board has all of it but the look. */
export type KnownRoom = SeenRoom &
  Pick<RoomTile, 'name' | 'status' | 'isOpen' | 'guestRest' | 'isCost' | 'remark' | 'handList'>

/** Makes the same from a room's detail and the name on its tile. */
export const knownRoom = (info: RoomInfo, name: string): KnownRoom => ({
  ...seeRoom({ ...info, id: info.roomId, code: info.roomCode, status: String(info.status) }),
  name,
  status: String(info.status),
  isOpen: String(info.isOpen),
  guestRest: info.guestRest,
  isCost: !!info.roomCostRecordPO,
  remark: info.remark ?? '',
  handList: info.handList,
})

/**
 * Called after each attempt with its success, even if the user has left the form meanwhile. Returns what it was
 * given.
 */
export type Tried = (done: boolean) => boolean

/**
 * Loads the store's rooms. Returns a function that finds one by its code. They come type by type, as for the board: no
 * backend promises all of them at once.
 */
export async function readRooms() {
  const any = { id: '', staffId: '', roomFloorName: '', roomAreaId: '', bedNumber: '' }
  const lists = await dataOf(sendGet('/api/staffApplet/room/getHomeInfoCondition', { storeId: '' }))
  const types = lists.roomType.filter(({ id }) => id)
  const rooms = await Promise.all(
    types.map(({ id }) => dataOf(sendPost('/api/staffApplet/room/getHomeInfo', { ...any, roomTypeId: id }))),
  )
  return (code: string) => rooms.flat().find((tile) => same(tile.code, code))
}

type Guests = Omit<Api['POST /api/staffApplet/room/openRoom']['params'], 'roomId' | 'roomCode'>
/** Guests take a room that is free, or held for them. */
export const openRoom = ({ id: roomId, code: roomCode, seen }: SeenRoom, guests: Guests = {}) =>
  sendOnce({
    key: `openRoom ${roomId}`,
    order: guests,
    send: () => sendSeen('POST /api/staffApplet/room/openRoom', { ...guests, roomId, roomCode }, seen),
    async trace() {
      const room = await dataOf(roomInfo(roomId))
      // If somebody else has opened it, our request hasn't arrived.
      const byMe = same(room.openStaffNo, useSession().userInfo.staffPO?.cardNo)
      return hasGuests(room) && byMe && `房间【${room.roomCode}】已开房`
    },
    certain: true,
  })

/*
 * The opposite of what somebody has just done is no second try of it: each state has a key of its own. Otherwise, after a
 * lost reply, the app would first ask what became of the former change.
 */

/** `remark` says what needs repair. */
export const setRoomState = ({ id, code, seen }: SeenRoom, status: number, remark = '') =>
  sendOnce({
    key: `state ${status} of ${id}`,
    send: () =>
      sendSeen(
        'POST /api/staffApplet/room/updateRoomStatus',
        { id, status, maintenanceRemark: remark },
        seen,
      ),
    trace: async () => same((await dataOf(roomInfo(id))).status, status) && `房间【${code}】的房态已修改`,
    certain: true,
  })

export function setGuestRest({ id: roomId, code, guests }: SeenRoom, resting: boolean) {
  const state = resting ? 1 : 0
  return sendOnce({
    key: `rest ${state} in ${roomId}`,
    send: () => sendSeen('POST /api/staffApplet/room/updateGuestRest', { roomId, state }, guests),
    trace: async () =>
      same((await dataOf(roomInfo(roomId))).guestRest, state) &&
      `房间【${code}】的客人${resting ? '正在休息' : '已结束休息'}`,
    certain: true,
  })
}

/** Moves the guests of a room into another one, with everything that is booked on it. */
export function changeRoom(from: SeenRoom & Pick<RoomTile, 'isCost'>, newRoomCode: string) {
  const target = newRoom(newRoomCode, from.code)
  return sendOnce({
    key: `changeRoom ${from.id}`,
    order: newRoomCode,
    send: () =>
      sendSeen(
        'POST /api/staffApplet/room/changeRoom',
        {
          isPre: false,
          oldRoomId: from.id,
          oldRoomCode: from.code,
          oldRoomIsCost: from.isCost,
          newRoomCode: newRoomCode || null,
        },
        target,
        from.guests,
      ),
    async trace({ order }) {
      const [left, entered] = [from.code, order].map(await readRooms())
      const moved = left && entered && !hasGuests(left) && hasGuests(entered)
      return moved && `房间【${from.code}】的客人已换到【${order}】`
    },
    certain: true,
  })
}

export const getRoomRemark = (roomCodes: string[]) =>
  sendPost('/api/staffApplet/room/getRoomRemark', { roomCodes: roomCodes.join(',') })
export const updateRemark = ({ code, guests }: SeenRoom, shown: RoomRemark, remark: string) =>
  amend({
    shown,
    change: { remark },
    async read() {
      // If the room has other guests by now, their remark mustn't be taken for a colleague's change.
      const [[now]] = await allLooks([dataOf(getRoomRemark([code])), ifPermitted(guests.check())])
      return now ?? shown
    },
    rival: (now) => `房间【${code}】的备注已被改为“${now.remark ?? ''}”。`,
    save: (record, looked) =>
      sendSeen('POST /api/staffApplet/room/updateRemark', record, justSeen('guests', record), looked),
  })

export const callWaiter = (roomCode: string) =>
  sendOnce({
    key: `callWaiter ${roomCode}`,
    send: () => shownOnBoards(sendPost('/api/staffApplet/call/callAttendant', { roomCode })),
    async trace() {
      const room = (await readRooms())(roomCode)
      if (!room?.callNum) return false
      if (isOn(room.isCallWaiter)) return `房间【${roomCode}】已在呼叫服务员`
      // The tile shows only one of the room's calls, which may hide ours.
      return room.callNum > 1 && `房间【${roomCode}】有${room.callNum}个呼叫未处理`
    },
  })
export const cancelHold = ({ id: roomId, code, seen }: SeenRoom) =>
  sendOnce({
    key: `cancel hold ${roomId}`,
    send: () => sendSeen('POST /api/staffApplet/reservationRoom/cancelReservationRoom', { roomId }, seen),
    trace: async () => !(await dataOf(roomInfo(roomId))).reservationRoomPO && `房间【${code}】的预定已取消`,
    certain: true,
  })

/** The rooms that share a bill with this one, including itself. */
const roomsOfCard = (roomCode: string) =>
  sendGet('/api/staffApplet/room/getRoomInfoByRoomCard', { roomCardCode: roomCode })

/** The members bound to the rooms that share a bill; in hand-tag stores, to the tags in the room or to it alone. */
export async function membersOf(
  { id, code, handList }: Pick<RoomTile, 'id' | 'code' | 'handList'>,
  storeModel: number,
) {
  if (storeModel !== storeModels.handTags)
    return loadBoundMembers({ roomIdList: (await dataOf(roomsOfCard(code))).map((room) => room.id) })
  return loadBoundMembers(
    handList?.length ? { handCodeList: tagLists(handList).handCodes } : { roomIdList: [id] },
  )
}

/** Releases a checkout's lock on a room, whoever holds it. */
export const unlockRoom = (roomId: Id) =>
  shownOnBoards(sendPost('/api/staffApplet/room/updateBatchStatusManMade', { ids: [roomId], isOpen: false }))
export const lockedTags = (tags: HandTag[]) =>
  sendPost('/api/staffApplet/room/getLockedHandCode', { handCodeList: tags.map((tag) => tag.handCode) })
export const unlockTags = (handCodes: string[]) =>
  shownOnBoards(sendGet('/api/staffApplet/room/unlockHandsManMade', { handCodeList: handCodes.join(',') }))

/** A room that can be settled. */
export interface Due {
  bill: Bill
}

/** The job numbers of the technicians whose service is in this state. */
const techniciansWho = ({ staffListPOList }: RoomInfo, state: number) =>
  staffListPOList.filter((clock) => same(clock.serviceStatus, state)).map((clock) => clock.cardNo)

type CheckoutAnswer =
  | Due
  | { unreported: string[] }
  | { billing: true }
  | { locked: string[] }
  | { noTags: true }
  | { refused: string }

/** A room whose bill is to be settled. If the screen shows its tags already, that saves a wait. */
export type RoomToSettle = SeenRoom & Pick<RoomTile, 'name'> & Partial<Pick<RoomTile, 'handList'>>

/**
 * Checks whether a room can be settled now; if not, says why. With `alone`, rooms that share its card or party are
 * left out.
 */
export async function checkoutOf(
  room: RoomToSettle,
  storeModel: number,
  alone = false,
): Promise<CheckoutAnswer> {
  const byTags = storeModel === storeModels.handTags
  const shown = byTags && room.handList?.map((tag) => tag.handCode)
  const shownLocks = shown && checkHandLock(shown)
  const party = byTags || alone ? undefined : roomsOfCard(room.code)
  // Nobody waits for these if the room itself can't be settled.
  void Promise.allSettled([shownLocks, party])

  const info = await room.guests.check(dataOf(roomInfo(room.id)))
  const unreported = techniciansWho(info, serviceStates.notReported)
  if (unreported.length) return { unreported }
  if (info.roomCostRecordPO) return { billing: true }

  const own = { roomIds: [room.id], roomCodes: [room.code], roomNames: [room.name] }
  if (byTags) {
    const tags = tagLists(info.handList)
    const isAsShown = String(tags.handCodes) === String(shown)
    const locks = isAsShown && shownLocks ? shownLocks : checkHandLock(tags.handCodes)
    if ((await locks).errCode === errCodes.noHandTags) return { noTags: true }
    const locked = await dataOf(locks)
    return locked.length ? { locked } : { bill: { ...own, ...tags } }
  }
  if (!party) return { bill: own }
  const { errCode, errMsg, data: rooms } = await party
  if (errCode !== errCodes.success) return { refused: errMsg }
  const bill = {
    roomIds: rooms.map(({ id }) => id),
    roomCodes: rooms.map(({ roomCode }) => roomCode),
    roomNames: rooms.map(({ roomName }) => roomName),
  }
  return { bill }
}

type LeavingAnswer = { serving: boolean } | { unreported: string[] } | { billing: true } | { unknown: string }

/** Checks whether a room's guests may leave now. `serving` is true if a technician is still working. */
export async function leavingOf(room: SeenRoom): Promise<LeavingAnswer> {
  const reply = roomInfo(room.id)
  const look = room.guests.check(dataOf(reply))
  // Nobody waits for this if the reply holds no room.
  void Promise.allSettled([look])
  const { errCode, errMsg, data } = await reply
  if (errCode !== errCodes.success || !data) return { unknown: errMsg }
  await look
  if (data.roomCostRecordPO) return { billing: true }
  const unreported = techniciansWho(data, serviceStates.notReported)
  if (unreported.length) return { unreported }
  return { serving: techniciansWho(data, serviceStates.inService).length > 0 }
}

/** Ends the stay of these guests. Refused with `errCodes.unpaidBill` as long as something is unpaid. */
export const vacate = ({ id, code, guests }: SeenRoom) =>
  sendOnce({
    key: `vacate ${id}`,
    send: () => sendSeen('POST /api/staffApplet/room/checkOutBatchRoom', { ids: id }, guests),
    trace: async () => !hasGuests(await dataOf(roomInfo(id))) && `房间【${code}】已退房`,
    certain: true,
  })
