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
import { allLooks, ifPermitted, type Outdated } from '@/common/seen'
import { roomInfo, seeRoom, type FirstLook, type ShownRoom } from '@/features/guests/seeRoom'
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
  const look = ({ id }: PickerRoom) => dataOf(roomInfo(id)).catch(() => undefined)
  const infos = await Promise.all(rooms.filter(mayBeTheirs).map(look))
  const [found, ...others] = infos.filter((info) => info?.openTime === openTime)
  // Guests who came at the same moment can't be told apart.
  return others.length ? undefined : found
}

/** Asks whether the order is for whoever has taken the guests' place. */
async function askForOthers(
  place: OrderPlace,
  ask: ReturnType<typeof askHere>,
  changed: Outdated,
  deed: Deed,
) {
  if (!(await ask(`${nameOf(place)}的客人已变化。\n是否仍要${deed}？`, `仍要${deed}`))) throw changed
}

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
    async reconsider(ask, changed, deed) {
      const [before, now] = await Promise.all([begunFor, seen.first])
      const moved = before && (await newRoomOf(before, guests.place.roomId))
      if (!moved && now && hasGuests(now)) return askForOthers(guests.place, ask, changed, deed)
      const isMeant = moved && (await ask(movedText(moved.roomCode, deed)))
      if (isMeant) guests.place = { roomId: moved.roomId, roomCode: moved.roomCode }
      // The order is still for the same guests: if it isn't sent, the next try asks again, whoever has come by then.
      const { place } = guests
      seen = seeRoom({ ...before, id: place.roomId, code: place.roomCode }).guests
      if (!isMeant) throw new NotSent(moved ? `未${deed}` : `${nameOf(place)}没有客人`)
    },
  }
  return guests
}

/** The guest with a hand tag, last seen in this room. The order follows them into another one by itself. */
export function guestWith(tag: HandTag, room: Pick<ShownRoom, 'id' | 'code'>): Guests<'tags'> {
  const seen = seeTag(tag)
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
      const [, now] = await allLooks([ifPermitted(seen.check()), ifPermitted(readTag(tag))])
      return now ? placeAt(now.roomId ?? '', now.roomCode ?? '') : guest.place
    },
    reconsider: (ask, changed, deed) => askForOthers(guest.place, ask, changed, deed),
  }
  return guest
}
