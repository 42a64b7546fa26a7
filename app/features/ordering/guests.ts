import {
  hasGuests,
  roomStates,
  same,
  type HandTag,
  type Id,
  type OrderPlace,
  type PickerRoom,
} from '@contract'
import type { askHere } from '@/common/askHere'
import { dataOf, NotSent, sendPost } from '@/common/request'
import { allLooks, ifPermitted } from '@/common/seen'
import { roomIfRead, seeRoom, type FirstLook, type ShownRoom } from '@/features/guests/seeRoom'
import { seeTag } from '@/features/guests/seeTag'
import { movedText, nameOf, placeIn, type Deed, type Guests } from '@/features/guests/whereabouts'
import { readTag } from '@/features/handTags/requests'

/**
 * Finds the room into which guests have moved from another one: they bring along their time of arrival. Resolves with
 * nothing if they have left, or can't be found.
 */
export async function newRoomOf({ openTime, staffListPOList }: FirstLook, from: Id) {
  if (!openTime) return undefined
  const statusArray = [roomStates.occupied, roomStates.serviceOver]
  const query = { roomCode: '', showReceptionRoom: 0, statusArray }
  const groups = await dataOf(sendPost('/api/staffApplet/room/getListByArray', query)).catch(() => [])
  const rooms = groups.flatMap(({ children }) => children)
  const technicians = staffListPOList.map(({ cardNo }) => cardNo)
  // In a full store, looking into every room takes long. Theirs has one of their technicians, or none who still serves.
  const mayBeTheirs = ({ id, staffList }: PickerRoom) =>
    !same(id, from) &&
    (!technicians.length ||
      !staffList?.length ||
      staffList.some(({ cardNo }) => technicians.includes(cardNo)))
  const infos = await Promise.all(rooms.filter(mayBeTheirs).map(({ id }) => roomIfRead(id)))
  const [found, ...others] = infos.filter((info) => info?.openTime === openTime)
  // Guests who came at the same moment can't be told apart.
  return others.length ? undefined : found
}

/** Asks whether the order is for whoever has taken the guests' place. */
const askForOthers = (place: OrderPlace, ask: ReturnType<typeof askHere>, deed: Deed) =>
  ask(`${nameOf(place)}的客人已变化。\n是否仍要${deed}？`, `仍要${deed}`)

/** The guests of a room. If they have moved into another one, the user is asked whether the order follows them. */
export function guestsIn(room: Pick<ShownRoom, 'id' | 'code'>): Guests<'guests'> {
  let seen = seeRoom(room).guests
  /** For whom the order was begun. After a refusal, `seen` holds who has come since. */
  let begunFor = seen.first
  const guests: Guests<'guests'> = {
    ground: 'guests',
    place: placeIn(room),
    async find() {
      begunFor = seen.first
      await ifPermitted(seen.check())
      return guests.place
    },
    async reconsider(ask, deed) {
      const { place } = guests
      const [before, now] = await Promise.all([begunFor, seen.first])
      const moved = before && (await newRoomOf(before, place.roomId))
      const areOthers = !moved && !!now && hasGuests(now)
      if (areOthers && (await askForOthers(place, ask, deed))) return
      const followsThem = moved && (await ask(movedText(moved.roomCode, deed)))
      if (followsThem) guests.place = { roomId: moved.roomId, roomCode: moved.roomCode }
      // The order is still for the same guests: if it isn't sent, the next try asks again, whoever has come by then.
      const { roomId, roomCode } = guests.place
      seen = seeRoom({ ...before, id: roomId, code: roomCode }).guests
      if (!followsThem) throw new NotSent(moved || areOthers ? `未${deed}` : `${nameOf(place)}没有客人`)
    },
  }
  return guests
}

/** The guest with a hand tag, last seen in this room. The order follows them into another one by itself. */
export function guestWith(tag: HandTag, room: Pick<ShownRoom, 'id' | 'code'>): Guests<'tags'> {
  let seen = seeTag(tag)
  let begunFor = seen.first
  const placeAt = (roomId: Id, roomCode: string) => ({
    roomId,
    roomCode,
    handId: tag.id,
    handCode: tag.handCode,
  })
  const guest: Guests<'tags'> = {
    ground: 'tags',
    place: placeAt(room.id, room.code),
    async find() {
      begunFor = seen.first
      const [, now] = await allLooks([ifPermitted(seen.check()), ifPermitted(readTag(tag))])
      return now ? placeAt(now.roomId ?? '', now.roomCode ?? '') : guest.place
    },
    async reconsider(ask, deed) {
      const [before, now] = await Promise.all([begunFor, seen.first])
      // A tag that was returned has no time of arrival until its next guest comes.
      const isTaken = !!now?.storeTime
      if (isTaken && (await askForOthers(guest.place, ask, deed))) return
      seen = seeTag({ ...tag, storeTime: before?.storeTime })
      throw new NotSent(isTaken ? `未${deed}` : `${nameOf(guest.place)}没有客人`)
    },
  }
  return guest
}
