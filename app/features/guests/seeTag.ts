import { lineTypes, same, serviceStates, type HandTag, type Id, type RoomInfo } from '@contract'
import { askHere } from '@/common/askHere'
import { soon } from '@/common/looks'
import { dataOf, NotSent, sendGet } from '@/common/request'
import { ifPermitted, see, seeAll, type Question, type Seen } from '@/common/seen'
import { isDue } from '@/features/bills/lines'
import { readLines } from '@/features/bills/readLines'
import { roomIfRead } from './seeRoom'

export const codesOf = (tags: Pick<HandTag, 'handCode'>[]) => tags.map(({ handCode }) => handCode)

/** A guest's lines, and when the guest came. */
export async function getHandBillDetail(handCode: string) {
  const { data, ...reply } = await sendGet('/api/staffApplet/hand/getHandBillDetail', { handCode })
  return {
    ...reply,
    data: data && { detailList: readLines(data.detailList), storeTime: data.storeTime ?? null },
  }
}

async function readGuest({ handCode }: HandTag) {
  const { storeTime, detailList } = await dataOf(getHandBillDetail(handCode))
  const services = detailList.filter(({ itemType }) => same(itemType, lineTypes.service)).length
  return { storeTime, hasOpenLines: detailList.some(isDue), services }
}
type Guest = Awaited<ReturnType<typeof readGuest>>

/**
 * A tag with the guest who has it now. The time of arrival tells them from the tag's next guest; it is undefined for users
 * who may settle and return tags, but not read their bills.
 */
export interface Stay extends HandTag {
  storeTime: string | null | undefined
}

/** `hasOpenLines` is undefined if the user may not read the tag's bill. */
export async function readStay(tag: HandTag) {
  const guest = await ifPermitted(readGuest(tag))
  const { id, handCode } = tag
  return { id, handCode, storeTime: guest?.storeTime, hasOpenLines: guest?.hasOpenLines }
}

/**
 * Remembers which guest has a tag now, for a request that is meant for them: while a page or a dialog lies open, they may
 * leave and the next one get the tag. Where the screen knows already when the guest came, `storeTime` says so.
 */
export const seeTag = (tag: HandTag & { storeTime?: string | null }): Seen<'tags', Guest, Partial<Guest>> =>
  see('tags', {
    name: `手牌${tag.handCode}`,
    shown: tag.storeTime === undefined ? undefined : { storeTime: tag.storeTime },
    read: () => readGuest(tag),
    change: (before: Partial<Guest>, now) =>
      now.storeTime !== before.storeTime && `手牌${tag.handCode}的客人已变化，请重新操作`,
  })
export const seeTags = (tags: Parameters<typeof seeTag>[0][]) => seeAll('tags', tags.map(seeTag))

/** How many technicians serve the guest with this tag. */
const countFor = ({ handCode }: HandTag, { staffListPOList }: RoomInfo) =>
  staffListPOList.filter(
    (clock) => clock.handCode === handCode && !same(clock.serviceStatus, serviceStates.finished),
  ).length

/**
 * For a technician's report. Those who begin together have the same tag chosen: once one has reported for it, the next is
 * asked. If all guests of the room are served, this one simply has several technicians. `offered` is the room as it was
 * when the page asked for its tags: on a slow line, somebody may report before they arrive.
 */
export function seeTagToServe(
  tag: HandTag,
  roomId: Id,
  offered: ReturnType<typeof roomIfRead>,
): Seen<'tags', Question | undefined> {
  const guest = seeTag(tag)
  return {
    ground: 'tags',
    first: Promise.resolve(undefined),
    async check() {
      const ask = askHere()
      const look = roomIfRead(roomId)
      const { services } = await guest.check()
      const [room, before, first] = await Promise.all([soon(look), soon(offered), guest.first])
      // Where the room can't be read, the guest's bill tells of another service.
      const isJoining =
        room && before
          ? countFor(tag, room) > countFor(tag, before)
          : services > (first?.services ?? services)
      // Only then is the room worth waiting for: on a slow line it may come later than the bill.
      const present = isJoining && (await soon(look, 2000))
      if (!isJoining || (present && present.handList.every((one) => countFor(one, present)))) return undefined
      return {
        ask,
        content: `刚刚，已有其他技师为手牌【${tag.handCode}】报钟。\n是否仍要报钟？`,
        nevertheless: '仍要报钟',
        otherwise: new NotSent('未报钟'),
      }
    },
    question: (open) => open,
  }
}
