import type { HandTag, RoomTile } from '@contract'
import { sendOnce } from '@/common/sendOnce'
import { dataOf, sendGet, sendPost } from '@/common/request'
import { GuestChanged } from '@/common/seenGuests'
import { codesOf } from '@/features/handTags/requests'

/*
 * Moves hand tags into and out of rooms. Sent with `sendOnce`: if the first request arrived without a reply, a second
 * one would be refused, and the user would think that it failed.
 */

type Room = Pick<RoomTile, 'id' | 'code'>

export const freeTags = () => sendPost('/api/staffApplet/room/getFreeHand')
export const tagsOfRooms = (roomCodes: string[]) =>
  sendPost('/api/staffApplet/room/getRoomOrHand', { roomCodes }, 'JSON')
const tagCodesIn = async ({ code }: Pick<Room, 'code'>) => codesOf(await dataOf(tagsOfRooms([code])))

/** `check` rejects if one of the tags has another guest by now. */
export const tagsIntoRoom = (tags: HandTag[], room: Room, check: () => Promise<void>) =>
  sendOnce({
    key: `tags into ${room.id}`,
    order: codesOf(tags),
    before: check,
    send: () =>
      sendGet(
        '/api/staffApplet/room/handInRoom',
        { handCodeString: codesOf(tags).join(','), roomId: room.id },
        'JSON',
      ),
    async trace({ order }) {
      const there = await tagCodesIn(room)
      return order.every((code) => there.includes(code)) && `手牌【${order}】已进入房间【${room.code}】`
    },
    certain: true,
  })

/** Names the room, because another phone may have moved a tag to the next one meanwhile. */
export const tagsOutOfRoom = (tags: HandTag[], room: Room) =>
  sendOnce({
    key: `tags out of ${room.id}`,
    order: codesOf(tags),
    async before() {
      const there = await tagCodesIn(room)
      const gone = codesOf(tags).filter((code) => !there.includes(code))
      if (gone.length) throw new GuestChanged(`手牌【${gone}】已不在房间【${room.code}】，请重新操作`)
    },
    send: () =>
      sendGet('/api/staffApplet/room/handOutRoom', { handCodeString: codesOf(tags).join(',') }, 'JSON'),
    async trace({ order }) {
      const there = await tagCodesIn(room)
      return !order.some((code) => there.includes(code)) && `手牌【${order}】已离开房间【${room.code}】`
    },
    certain: true,
  })
