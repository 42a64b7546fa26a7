import type { HandTag } from '@contract'
import { sendOnce } from '@/common/sendOnce'
import { dataOf, sendPost } from '@/common/request'
import { see, sendSeen, type Seen } from '@/common/seen'
import type { SeenRoom } from '@/features/guests/seeRoom'
import { codesOf } from '@/features/guests/seeTag'

/*
 * Moves hand tags into and out of rooms. Sent with `sendOnce`: if the first request arrived without a reply, a second
 * one would be refused, and the user would think that it failed.
 */

export const freeTags = () => sendPost('/api/staffApplet/room/getFreeHand')
export const tagsOfRooms = (roomCodes: string[]) =>
  sendPost('/api/staffApplet/room/getRoomOrHand', { roomCodes })
const tagCodesIn = async ({ code }: Pick<SeenRoom, 'code'>) => codesOf(await dataOf(tagsOfRooms([code])))

export const tagsIntoRoom = (tags: HandTag[], room: SeenRoom, seenTags: Seen<'tags'>) =>
  sendOnce({
    key: `tags into ${room.id}`,
    order: codesOf(tags),
    send: () =>
      sendSeen(
        'GET /api/staffApplet/room/handInRoom',
        { handCodeString: codesOf(tags).join(','), roomId: room.id },
        seenTags,
        room.seen,
      ),
    async trace({ order }) {
      const there = await tagCodesIn(room)
      return order.every((code) => there.includes(code)) && `手牌【${order}】已进入房间【${room.code}】`
    },
    certain: true,
  })

/** The request names no room, and another phone may have moved a tag to the next one meanwhile. */
export function tagsOutOfRoom(tags: HandTag[], room: SeenRoom) {
  const codes = codesOf(tags)
  const goneFrom = (there: string[]) => codes.filter((code) => !there.includes(code))
  const seen = see('tags', {
    name: `手牌【${codes}】`,
    shown: codes,
    read: () => tagCodesIn(room),
    change(_, there) {
      const gone = goneFrom(there)
      return gone.length > 0 && `手牌【${gone}】已不在房间【${room.code}】，请重新操作`
    },
  })
  return sendOnce({
    key: `tags out of ${room.id}`,
    order: codes,
    send: () => sendSeen('GET /api/staffApplet/room/handOutRoom', { handCodeString: codes.join(',') }, seen),
    async trace({ order }) {
      const there = await tagCodesIn(room)
      return !order.some((code) => there.includes(code)) && `手牌【${order}】已离开房间【${room.code}】`
    },
    certain: true,
  })
}
