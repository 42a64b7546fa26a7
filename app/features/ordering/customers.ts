import { roomStates, type HandTag, type OrderPlace, type PickerRoom } from '@contract'
import type { askHere } from '@/common/askHere'
import { dataOf, NotSent, sendPost } from '@/common/request'
import { ifPermitted, type Outdated } from '@/common/seen'
import { roomInfo, seeRoom, type FirstLook, type ShownRoom } from '@/features/guests/seeRoom'
import { seeTag } from '@/features/guests/seeTag'
import { placeIn, type Guests } from '@/features/guests/whereabouts'
import { readTag } from '@/features/handTags/requests'

type Ask = ReturnType<typeof askHere>

/** The guests for whom an order is. */
export interface Customers extends Guests<'guests' | 'room' | 'tags'> {
  /**
   * For when others have taken their place: asks the user for whom the order is now. Without this, all that was chosen
   * would have to be entered again. Throws if it is for nobody.
   */
  reconsider?: (ask: Ask, changed: Outdated) => Promise<void>
}

/** "手牌【A01】", or "房间【804】" */
export const nameOf = ({ handCode, roomCode }: OrderPlace) =>
  handCode ? `手牌【${handCode}】` : `房间【${roomCode}】`

async function askForOthers(place: OrderPlace, ask: Ask, changed: Outdated) {
  if (!(await ask(`${nameOf(place)}的客人已变化。是否仍要下单？`, '仍要下单'))) throw changed
}

/** Finds the room into which guests have moved. They bring along their time of arrival and their technicians. */
async function newRoomOf({ openTime, staffListPOList }: FirstLook) {
  if (!openTime) return undefined
  const statusArray = [roomStates.occupied, roomStates.serviceOver]
  const query = { roomCode: '', showReceptionRoom: 0, statusArray }
  const groups = await ifPermitted(dataOf(sendPost('/api/staffApplet/room/getListByArray', query)))
  const technicians = staffListPOList.map(({ cardNo }) => cardNo)
  const hasTheirs = ({ staffList }: PickerRoom) =>
    !technicians.length || staffList?.some(({ cardNo }) => technicians.includes(cardNo))
  const rooms = groups?.flatMap(({ children }) => children).filter(hasTheirs) ?? []
  const infos = await Promise.all(rooms.map(({ id }) => dataOf(roomInfo(id)).catch(() => undefined)))
  const [found, ...others] = infos.filter((info) => info?.openTime === openTime)
  // Guests who came at the same moment can't be told apart.
  return others.length ? undefined : found
}

/** The guests of a room. If they move into another one, the order can follow them. */
export function guestsIn(room: Pick<ShownRoom, 'id' | 'code'>): Customers {
  let seen = seeRoom(room).guests
  /** For whom the order was begun. After a refusal, `seen` holds who has come since. */
  let before = seen.first
  const customers: Customers = {
    ground: 'guests',
    place: placeIn(room),
    async find() {
      await ifPermitted(seen.check())
      return customers.place
    },
    async reconsider(ask, changed) {
      const guests = await before
      const found = guests && (await newRoomOf(guests))
      if (!found) {
        before = seen.first
        return askForOthers(customers.place, ask, changed)
      }
      const { roomId: id, roomCode: code } = found
      const isMeant = await ask(`客人已换到【${code}】，是否为其下单？`)
      if (isMeant) customers.place = placeIn({ id, code })
      // Still these guests. If the answer was no, the next try asks again.
      const { roomId, roomCode } = customers.place
      seen = seeRoom({ ...guests, id: roomId, code: roomCode }).guests
      if (!isMeant) throw new NotSent('未下单')
    },
  }
  return customers
}

/** The guest with a hand tag, and the room where the tag was seen. The order follows them into another one by itself. */
export function guestWith(tag: HandTag, room: Pick<ShownRoom, 'id' | 'code'>): Customers {
  const seen = seeTag(tag)
  const placeWith = (where: OrderPlace) => ({ ...where, handId: tag.id, handCode: tag.handCode })
  const customers: Customers = {
    ground: 'tags',
    place: placeWith(placeIn(room)),
    async find() {
      const [, now] = await Promise.all([ifPermitted(seen.check()), ifPermitted(readTag(tag))])
      return now ? placeWith({ roomId: now.roomId ?? '', roomCode: now.roomCode ?? '' }) : customers.place
    },
    reconsider: (ask, changed) => askForOthers(customers.place, ask, changed),
  }
  return customers
}
