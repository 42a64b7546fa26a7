import type { HandTag, Id, RoomTile } from '@contract'
import { sendOnce } from '@/common/answers'
import { dataOf, sendGet, sendPost } from '@/common/request'
import { codesOf, GuestChanged, needSameGuest, readStay, type Stay } from '@/features/handTags/requests'

/*
 * Hand tags that enter and leave rooms. A second try would be refused as if the first had failed, so a move whose reply
 * got lost is looked for.
 */

type Room = Pick<RoomTile, 'id' | 'code'>

export const freeTags = () => sendPost('/api/staffApplet/room/getFreeHand')
export const tagsOfRooms = (roomCodes: string[]) =>
  sendPost('/api/staffApplet/room/getRoomOrHand', { roomCodes }, 'JSON')
const tagCodesIn = async ({ code }: Pick<Room, 'code'>) => codesOf(await dataOf(tagsOfRooms([code])))

/**
 * Remembers whose tags are being chosen, from the tap on: a dialog may lie open while a guest leaves and the next one
 * gets their tag. A guest who can't be read decides nothing.
 */
export function chosenGuests() {
  const stays = new Map<Id, Promise<Stay | void>>()
  return {
    choose: (tag: HandTag) =>
      void stays.set(
        tag.id,
        readStay(tag).catch(() => {}),
      ),
    async check(tags: HandTag[]) {
      const seen = await Promise.all(tags.map(({ id }) => stays.get(id)))
      await Promise.all(seen.map((stay) => stay && needSameGuest(stay)))
    },
  }
}

/** `check` rejects when a tag has another guest by now. */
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

/** Only out of this room: another phone may have moved a tag into the next one. */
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
