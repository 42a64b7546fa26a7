import {
  hasGuests,
  roomStates,
  same,
  type Id,
  type ListedRoom,
  type RoomInfo,
  type RoomTile,
} from '@contract'
import { dataOf, NotSent, sendPost } from '@/common/request'
import { askHere } from '@/common/askHere'
import { reading, see, type Seen } from '@/common/seen'

export const roomInfo = (roomId: Id) => sendPost('/api/staffApplet/room/getRoomInfo', { roomId })

/**
 * What a screen may tell of a room. Only its detail has the time at which it was opened. It is plain data, so one page can
 * hand it to the next.
 */
export type ShownRoom = Pick<RoomTile, 'id' | 'code'> &
  Partial<Pick<FirstLook, 'status'>> &
  Partial<Pick<RoomInfo, 'openTime' | 'reservationRoomPO' | 'staffListPOList'>>

/** Who has a room and who serves there, when the user saw it. */
export type FirstLook = Pick<RoomInfo, 'openTime' | 'reservationRoomPO' | 'staffListPOList'> & { status: Id }

/** A room as the user saw it. */
export interface SeenRoom {
  id: Id
  code: string
  /** Its guests, those for whom it is held, or nobody. */
  seen: Seen<'room', RoomInfo, FirstLook>
}

/** Who has a room. The time of arrival tells its guests from the next ones. */
function holderOf({ status, openTime, reservationRoomPO: hold }: FirstLook) {
  if (hasGuests({ status })) return `guests since ${openTime ?? ''}`
  // What somebody has found broken must not be lost because a colleague makes the room ready.
  if (same(status, roomStates.repair)) return 'repair'
  if (!same(status, roomStates.reserved)) return ''
  return hold ? `held by ${hold.saleId} until ${hold.endTime.slice(0, 16)}` : 'held'
}

/** What the screen shows already; `undefined` where it leaves open who has the room. */
function shownOf({
  status,
  openTime,
  reservationRoomPO,
  staffListPOList = [],
}: ShownRoom): FirstLook | undefined {
  if (status === undefined) return undefined
  const isKnown = hasGuests({ status })
    ? openTime !== undefined
    : !same(status, roomStates.reserved) || reservationRoomPO
  return isKnown ? { status, openTime: openTime ?? null, reservationRoomPO, staffListPOList } : undefined
}

/** Remembers who has a room now, for a request that is meant for them. */
export function seeRoom(room: ShownRoom): SeenRoom {
  const { id, code, status } = room
  const name = `房间【${code}】`
  const seen = see('room', {
    name,
    shown: shownOf(room),
    read: () => dataOf(roomInfo(id)),
    change(before: FirstLook, now: RoomInfo) {
      const holders = [holderOf(before), holderOf(now)]
      // A board may lag behind the look that was taken when the user tapped a room on it.
      const isAsShown = status === undefined || hasGuests({ status }) === hasGuests(before)
      if (isAsShown && holders[0] === holders[1]) return
      const looks = [before, now]
      const isHeld = looks.some(({ status }) => same(status, roomStates.reserved))
      return `${name}的${looks.some(hasGuests) ? '客人' : isHeld ? '预定' : '房态'}已变化，请重新操作`
    },
  })
  return { id, code, seen }
}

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

/** For longer than this nobody waits for the first look: the page that opens then takes one of its own. */
const PATIENCE = 500

/** The room as the user saw it, for the page that is about to open for it. */
export async function shownRoom({ id, code, status, seen }: SeenRoom & { status: Id }): Promise<ShownRoom> {
  const soon = new Promise<undefined>((resolve) => setTimeout(resolve, PATIENCE))
  return { id, code, status, ...(await Promise.race([seen.first, soon])) }
}

/**
 * For guests or a technician who change from one room into another: if others have it, or if it is held for them, the
 * user has to agree. It is looked for among the free rooms, because a technician can't read every room.
 */
export function newRoom(code: string, from: string): Seen<'room'> {
  const ask = askHere()
  return {
    ground: 'room',
    first: Promise.resolve(undefined),
    async check() {
      // Without a room the backend says what is missing.
      if (!code || same(code, from)) return
      const isFree = (await reading(dataOf(roomsIn(roomStates.free)))).some(({ roomCode }) =>
        same(roomCode, code),
      )
      if (!isFree && !(await ask(`房间【${code}】不是空闲房，可能已有客人或已被预定。是否仍要换入？`)))
        throw new NotSent('未换房')
    },
  }
}
