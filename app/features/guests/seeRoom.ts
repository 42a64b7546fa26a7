import {
  hasGuests,
  roomStates,
  same,
  type HandTag,
  type Id,
  type ListedRoom,
  type RoomInfo,
  type RoomTile,
} from '@contract'
import { dataOf, NotSent, sendPost } from '@/common/request'
import { askHere } from '@/common/askHere'
import { soon } from '@/common/looks'
import { groundIn, ifPermitted, reading, remember, type Question, type Seen } from '@/common/seen'
import { ifStillHere } from '@/frame'
import { useSession } from '@/store/session'

export const roomInfo = (roomId: Id) => sendPost('/api/staffApplet/room/getRoomInfo', { roomId })
/** Resolves with nothing if the room can't be read, or the user may not read it. */
export const roomIfRead = (roomId: Id) => dataOf(roomInfo(roomId)).catch(() => undefined)

/**
 * What a screen shows of a room. Only the page of a single room knows its `openTime`. It is plain data, so one page can
 * hand it to the next.
 */
export type ShownRoom = Pick<RoomTile, 'id' | 'code'> &
  Partial<Pick<FirstLook, 'status'>> &
  Partial<Pick<RoomInfo, 'openTime' | 'reservationRoomPO' | 'staffListPOList' | 'handList'>>

/** Who has a room and who serves there, when the user saw it. */
export type FirstLook = Pick<RoomInfo, 'openTime' | 'reservationRoomPO' | 'staffListPOList'> &
  Partial<Pick<RoomInfo, 'handList'>> & { status: Id }

/** A room as the user saw it. */
export interface SeenRoom {
  id: Id
  code: string
  /** Its guests, those for whom it is held, or nobody. */
  seen: Seen<'room', RoomInfo, FirstLook>
  /** Only its guests: if nobody was there, there is nobody to be taken for somebody else. */
  guests: Seen<'guests', RoomInfo, FirstLook>
  /** Like `seen`, but guests whom the user has received are no change: the board may not know them yet. */
  orReceived: Seen<'room', RoomInfo, FirstLook>
}

/** Who has a room. The time of arrival tells its guests from the next ones. */
function holderOf({ status, openTime, reservationRoomPO: hold }: FirstLook) {
  if (hasGuests({ status })) return `guests since ${openTime ?? ''}`
  // What somebody has found broken must not be lost because a colleague makes the room ready.
  if (same(status, roomStates.repair)) return 'repair'
  if (!same(status, roomStates.reserved)) return ''
  return hold ? `held by ${hold.saleId} until ${hold.endTime.slice(0, 16)}` : 'held'
}

/**
 * With hand tags, guests can join others in a room. It stays open when those leave: then only the tags tell that it has
 * other guests.
 */
function haveOthersStayed({ handList: before = [] }: FirstLook, { handList: now }: RoomInfo) {
  const isThere = (tag: HandTag) => now.some(({ id }) => same(id, tag.id))
  return before.length > 0 && now.length > 0 && !before.some(isThere)
}

/** The first look, taken from what the screen shows. `undefined` if that doesn't say who has the room. */
function shownOf({
  status,
  openTime,
  reservationRoomPO,
  staffListPOList = [],
  handList,
}: ShownRoom): FirstLook | undefined {
  if (status === undefined) return undefined
  if (hasGuests({ status }) && openTime === undefined) return undefined
  if (same(status, roomStates.reserved) && !reservationRoomPO) return undefined
  return { status, openTime: openTime ?? null, reservationRoomPO, staffListPOList, handList }
}

/** Whether the user has received these guests. */
const isOwn = ({ openStaffNo }: RoomInfo) => same(openStaffNo, useSession().userInfo.staffPO?.cardNo)

/** What to say that has changed between these two looks. */
function changedPart(looks: Pick<FirstLook, 'status'>[]) {
  if (looks.some(hasGuests)) return '客人'
  return looks.some(({ status }) => same(status, roomStates.reserved)) ? '预定' : '房态'
}

/** Remembers who has a room now, for a request that is meant for them. */
export function seeRoom(room: ShownRoom): SeenRoom {
  const { id, code, status } = room
  const name = `房间【${code}】`
  const memory = remember({
    name,
    shown: shownOf(room),
    read: () => dataOf(roomInfo(id)),
    // This look is taken when the user taps the room on a board, and what they see there may be older.
    asSeen: (first: FirstLook): FirstLook =>
      status === undefined || hasGuests({ status }) === hasGuests(first)
        ? first
        : { status, openTime: null, staffListPOList: [] },
  })
  function change(before: FirstLook, now: RoomInfo) {
    // Whoever takes a room needs it free, and may find it free.
    const isFree = !holderOf(now) && !hasGuests(before)
    if (isFree || (holderOf(before) === holderOf(now) && !haveOthersStayed(before, now))) return
    return `${name}的${changedPart([before, now])}已变化，请重新操作`
  }
  const ifThere = (before: FirstLook, now: RoomInfo) => hasGuests(before) && change(before, now)
  const unlessReceived = (before: FirstLook, now: RoomInfo) =>
    !(!hasGuests(before) && isOwn(now)) && change(before, now)
  return {
    id,
    code,
    seen: groundIn('room', memory, change),
    guests: groundIn('guests', memory, ifThere),
    orReceived: groundIn('room', memory, unlessReceived),
  }
}

/**
 * For a page that looks at a room's guests only when it opens: rejects if they aren't those whom the user saw. Resolves
 * with nothing if the user has gone elsewhere meanwhile.
 */
export const hasSameGuests = ({ guests }: Pick<SeenRoom, 'guests'>) =>
  ifStillHere(ifPermitted(guests.check()).then(() => true))

const roomsIn = (...roomStatusArray: number[]) =>
  sendPost('/api/staffAppletCommon/getRoomList', { roomStatusArray })

/** The rooms that are free or held for guests, each with its state, which their list leaves out. */
export async function roomsToTake() {
  const { free, reserved } = roomStates
  const [reply, held] = await Promise.all([roomsIn(free, reserved), dataOf(roomsIn(reserved))])
  const isHeld = (room: ListedRoom) => held.some(({ id }) => same(id, room.id))
  const withState = (room: ListedRoom) => ({ ...room, status: isHeld(room) ? reserved : free })
  return { ...reply, data: reply.data?.map(withState) ?? [] }
}

/** Marks a room of `roomsToTake` that is held for others. */
export const heldMark = ({ status }: { status?: number }) =>
  status === roomStates.reserved ? '（已预定）' : undefined

/** The room as the user saw it, for the page that is about to open for it. If that isn't known yet, the page looks itself. */
export async function shownRoom({ id, code, status, seen }: SeenRoom & { status: Id }): Promise<ShownRoom> {
  return { id, code, status, ...(await soon(seen.first)) }
}

const notFree = Object.values(roomStates).filter((state) => state !== roomStates.free)

/**
 * For guests or a technician who change from one room into another: if others have it, or if it is held for them, the
 * user has to agree. It is looked for in the list of rooms, because a technician can't read every room. A number that no
 * room has is left to the backend, which says so.
 */
export function newRoom(code: string, from: string): Seen<'room', boolean> {
  const ask = askHere()
  const question: Question = {
    ask,
    content: `房间【${code}】不是空闲房，可能已有客人或已被预定。\n是否仍要换入？`,
    nevertheless: '确定',
    otherwise: new NotSent('未换房'),
  }
  return {
    ground: 'room',
    first: Promise.resolve(undefined),
    async check() {
      // Without a room the backend refuses, and says what is missing.
      if (!code || same(code, from)) return true
      const taken = await reading(dataOf(roomsIn(...notFree)))
      return !taken.some(({ roomCode }) => same(roomCode, code))
    },
    question: (isFree) => (isFree ? undefined : question),
  }
}
