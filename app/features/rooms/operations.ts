import {
  errCodes,
  roomStates,
  same,
  serviceStates,
  storeModels,
  type Api,
  type BoundMember,
  type HandTag,
  type Id,
  type RoomInfo,
  type RoomRemark,
  type RoomTile,
} from '@contract'
import { sendOnce } from '@/common/sendOnce'
import { dataOf, sendGet, sendPost } from '@/common/request'
import { changedGuest, seenGuests } from '@/common/seenGuests'
import { loadBoundMembers } from '@/features/members/bindings'
import { useSession } from '@/store/session'

/*
 * The requests that change a room. They return the outcome and show no toast, because each page has its own texts.
 * Live frames then update the room's tile on every phone.
 *
 * Some are sent with `sendOnce`: calls, which would ring twice, and requests whose repetition would be refused, so
 * that the user would think that the first one failed. The others can simply be repeated.
 */

type Room = Pick<RoomTile, 'id' | 'code'>

/**
 * A room with the time at which it was opened, which tells its guests from the next ones. Tiles and lists lack that
 * time; they then stand for whoever is in the room.
 */
export type SeenRoom = Room & Partial<Pick<RoomInfo, 'openTime'>>

/** What the operations need to know of a room. A tile of the board has all of it. */
export type KnownRoom = SeenRoom &
  Pick<RoomTile, 'name' | 'status' | 'isOpen' | 'guestRest' | 'isCost' | 'remark' | 'handList'>

/** Makes the same from a room's detail and the name on its tile. */
export const knownRoom = (info: RoomInfo, name: string): KnownRoom => ({
  id: info.roomId,
  code: info.roomCode,
  name,
  status: String(info.status),
  isOpen: String(info.isOpen),
  guestRest: Number(info.guestRest),
  isCost: !!info.roomCostRecordPO,
  remark: info.remark ?? '',
  handList: info.handList,
  openTime: info.openTime,
})

/**
 * Called after each attempt with its success, even if the user has left the form meanwhile. Returns what it was
 * given.
 */
export type Tried = (done: boolean) => boolean

const hasGuests = ({ status }: { status: Id }) =>
  same(status, roomStates.occupied) || same(status, roomStates.serviceOver)

/** Throws if the room has other guests now: while a page or a dialog lies open, some may leave and others come. */
function needSameGuests({ code, openTime }: SeenRoom, now: RoomInfo) {
  if (openTime !== undefined && (openTime ?? '') !== (now.openTime ?? ''))
    throw changedGuest(`房间【${code}】`)
}

/** Remembers and checks which guests are in these rooms. */
export const roomGuests = () =>
  seenGuests<Room>(
    async ({ id }) => (await dataOf(roomInfo(id))).openTime,
    ({ code }) => `房间【${code}】`,
  )

/**
 * Rejects if the room has other guests by now. If that can't be checked it passes, and the operation itself reports
 * the failure.
 */
export async function checkGuests(room: SeenRoom) {
  const now = room.openTime !== undefined && (await dataOf(roomInfo(room.id)).catch(() => undefined))
  if (now) needSameGuests(room, now)
}

/** Loads the store's rooms. Returns a function that finds one by its code. */
export async function readRooms() {
  const any = { id: '', staffId: '', roomTypeId: '', roomFloorName: '', roomAreaId: '', bedNumber: '' }
  const tiles = await dataOf(sendPost('/api/staffApplet/room/getHomeInfo', any, 'JSON'))
  return (code: string) => tiles.find((tile) => same(tile.code, code))
}

export const openRoom = (guests: Api['POST /api/staffApplet/room/openRoom']['params']) =>
  sendOnce({
    key: `openRoom ${guests.roomId}`,
    order: guests,
    send: () => sendPost('/api/staffApplet/room/openRoom', guests, 'JSON'),
    async trace() {
      const room = await dataOf(roomInfo(guests.roomId))
      // If somebody else has opened it, our request hasn't arrived.
      const byMe = same(room.openStaffNo, useSession().userInfo.staffPO?.cardNo)
      return hasGuests(room) && byMe && `房间【${room.roomCode}】已开房`
    },
    certain: true,
  })

/** `remark` says what needs repair. */
export const setRoomState = (id: Id, status: number, remark = '') =>
  sendPost('/api/staffApplet/room/updateRoomStatus', { id, status, maintenanceRemark: remark })

export const setGuestRest = (roomId: Id, resting: boolean) =>
  sendPost('/api/staffApplet/room/updateGuestRest', { roomId, state: resting ? 1 : 0 })

/** Moves the guests of a room into another one, with everything that is booked on it. */
export const changeRoom = (from: SeenRoom & Pick<RoomTile, 'isCost'>, newRoomCode: string) =>
  sendOnce({
    key: `changeRoom ${from.id}`,
    order: newRoomCode,
    before: () => checkGuests(from),
    send: () =>
      sendPost(
        '/api/staffApplet/room/changeRoom',
        {
          isPre: false,
          oldRoomId: from.id,
          oldRoomCode: from.code,
          oldRoomIsCost: from.isCost,
          newRoomCode: newRoomCode || null,
        },
        'JSON',
      ),
    async trace({ order }) {
      const [left, entered] = [from.code, order].map(await readRooms())
      const moved = left && entered && !hasGuests(left) && hasGuests(entered)
      return moved && `房间【${from.code}】的客人已换到【${order}】`
    },
    certain: true,
  })

export const getRoomRemark = (roomCodes: string[]) =>
  sendPost('/api/staffApplet/room/getRoomRemark', { roomCodes: roomCodes.join(',') })
export const updateRemark = (record: RoomRemark) =>
  sendPost('/api/staffApplet/room/updateRemark', record, 'JSON')

export const callWaiter = (roomCode: string) =>
  sendOnce({
    key: `callWaiter ${roomCode}`,
    send: () => sendPost('/api/staffApplet/call/callAttendant', { roomCode }),
    async trace() {
      const room = (await readRooms())(roomCode)
      if (!room?.callNum) return false
      if (same(room.isCallWaiter, 1)) return `房间【${roomCode}】已在呼叫服务员`
      // The tile shows only one of the room's calls, which may hide ours.
      return room.callNum > 1 && `房间【${roomCode}】有${room.callNum}个呼叫未处理`
    },
  })
export const handleCalls = (roomId: Id) => sendPost('/api/staffApplet/call/handleByRoom', { roomId })
export const cancelBooking = (roomId: Id) =>
  sendOnce({
    key: `cancel hold ${roomId}`,
    send: () => sendPost('/api/staffApplet/reservationRoom/cancelReservationRoom', { roomId }),
    async trace() {
      const { roomCode, reservationRoomPO } = await dataOf(roomInfo(roomId))
      return !reservationRoomPO && `房间【${roomCode}】的预定已取消`
    },
    certain: true,
  })

export const roomInfo = (roomId: Id) => sendPost('/api/staffApplet/room/getRoomInfo', { roomId })
/** The rooms that share a bill with this one, including itself. */
const roomsOfCard = (roomCode: string) =>
  sendGet('/api/staffApplet/room/getRoomInfoByRoomCard', { roomCardCode: roomCode }, 'JSON')

type Occupied = Pick<RoomTile, 'code' | 'handList'>

/** The members bound to a room's hand tags, or to the rooms that share its bill. */
export const membersOf = async ({ code, handList }: Occupied, storeModel: number) =>
  loadBoundMembers(
    storeModel === storeModels.handTags
      ? { handCodeList: tagLists(handList ?? []).handCodes }
      : { roomIdList: (await dataOf(roomsOfCard(code))).map(({ id }) => id) },
  )

/** For the checkout page, which also works without members: returns an empty list on a failure. */
export const boundMembers = (room: Occupied, storeModel: number) =>
  membersOf(room, storeModel).catch((): BoundMember[] => [])

/** Releases a checkout's lock on a room, whoever holds it. */
export const unlockRoom = (roomId: Id) =>
  sendPost('/api/staffApplet/room/updateBatchStatusManMade', { ids: [roomId], isOpen: false }, 'JSON')
export const lockedTags = (tags: HandTag[]) =>
  sendPost('/api/staffApplet/room/getLockedHandCode', { handCodeList: tags.map((tag) => tag.handCode) })
export const unlockTags = (handCodes: string[]) =>
  sendGet('/api/staffApplet/room/unlockHandsManMade', { handCodeList: handCodes.join(',') })

/** Hand tags in the form that the pages take. */
export const tagLists = (tags: HandTag[]) => ({
  handCodes: tags.map((tag) => tag.handCode),
  handIds: tags.map((tag) => tag.id),
})

/** What the checkout page is to settle: rooms and, in hand-tag stores, their tags. */
export type Bill = {
  roomIds: Id[]
  roomCodes: string[]
  roomNames: string[]
  handCodes?: string[]
  handIds?: Id[]
}

/** A room that can be settled, with its present guests. */
export interface Due extends Pick<RoomInfo, 'handList' | 'openTime'> {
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

/**
 * Checks whether a room can be settled now; if not, says why. With `alone`, rooms that share its card or party are
 * left out.
 */
export async function checkoutOf(
  room: SeenRoom & Pick<RoomTile, 'name'>,
  storeModel: number,
  alone = false,
): Promise<CheckoutAnswer> {
  const info = await dataOf(roomInfo(room.id))
  needSameGuests(room, info)
  const { handList, openTime } = info
  const unreported = techniciansWho(info, serviceStates.notReported)
  if (unreported.length) return { unreported }
  if (info.roomCostRecordPO) return { billing: true }

  const own = { roomIds: [room.id], roomCodes: [room.code], roomNames: [room.name] }
  if (storeModel === storeModels.handTags) {
    const tags = tagLists(handList)
    const locks = sendGet('/api/staffApplet/room/checkHandLock', { handCodeString: tags.handCodes.join(',') })
    if ((await locks).errCode === errCodes.noHandTags) return { noTags: true }
    const locked = await dataOf(locks)
    return locked.length ? { locked } : { bill: { ...own, ...tags }, handList, openTime }
  }
  if (alone) return { bill: own, handList, openTime }
  const { errCode, errMsg, data: rooms } = await roomsOfCard(room.code)
  if (errCode !== errCodes.success) return { refused: errMsg }
  const bill = {
    roomIds: rooms.map(({ id }) => id),
    roomCodes: rooms.map(({ roomCode }) => roomCode),
    roomNames: rooms.map(({ roomName }) => roomName),
  }
  return { bill, handList, openTime }
}

type LeavingAnswer =
  | { serving: boolean; openTime: RoomInfo['openTime'] }
  | { unreported: string[] }
  | { billing: true }
  | { unknown: string }

/** Checks whether a room's guests may leave now. `serving` is true if a technician is still working. */
export async function leavingOf(room: SeenRoom): Promise<LeavingAnswer> {
  const { errCode, errMsg, data } = await roomInfo(room.id)
  if (errCode !== errCodes.success || !data) return { unknown: errMsg }
  needSameGuests(room, data)
  if (data.roomCostRecordPO) return { billing: true }
  const unreported = techniciansWho(data, serviceStates.notReported)
  if (unreported.length) return { unreported }
  return { serving: techniciansWho(data, serviceStates.inService).length > 0, openTime: data.openTime }
}

/** Ends the stay of these guests. Refused with `errCodes.unpaidBill` as long as something is unpaid. */
export function vacate(room: Required<SeenRoom>) {
  const read = () => dataOf(roomInfo(room.id))
  return sendOnce({
    key: `vacate ${room.id}`,
    before: async () => needSameGuests(room, await read()),
    send: () => sendPost('/api/staffApplet/room/checkOutBatchRoom', { ids: room.id }),
    trace: async () => !hasGuests(await read()) && `房间【${room.code}】已退房`,
    certain: true,
  })
}
