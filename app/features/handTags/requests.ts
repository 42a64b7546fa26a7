import { handStates, same, type FullHandTag, type HandQuery, type HandTag, type Id } from '@contract'
import { sendOnce } from '@/common/sendOnce'
import { dataOf, sendGet, sendPost, sendPostQuery } from '@/common/request'
import { changedGuest, seenGuests } from '@/common/seenGuests'
import { isDue } from '@/features/bills/lines'
import { readLines } from '@/features/bills/readLines'

/* What is asked about tags in more than one place. Nothing here speaks to the user, except `sendOnce`. */

export const codesOf = (tags: Pick<HandTag, 'handCode'>[]) => tags.map(({ handCode }) => handCode)
export const isFree = ({ handStatus }: FullHandTag) => same(handStatus, handStates.free)

/** The rows that have tags. A search looks at every state. */
export async function loadRows({ handStatus, handCode, storeId }: HandQuery, asOwner = false) {
  const query = { handStatus: handCode ? [] : handStatus, handCode, storeId }
  const rows = await dataOf(
    sendPost(`/api/${asOwner ? 'homeApplet' : 'staffApplet'}/hand/pageByGroup`, query, 'JSON'),
  )
  return rows.filter(({ handList }) => handList?.length)
}

/** A tag as it is now, in whatever row and state. */
export async function readTag({ id, handCode }: HandTag): Promise<FullHandTag> {
  const rows = await loadRows({ handStatus: [], handCode })
  const tag = rows.flatMap(({ handList }) => handList).find((one) => same(one.id, id))
  if (!tag) throw new Error(`手牌${handCode}不存在`)
  return tag
}

/** The tags of a group; none without one. */
export async function tagsOfGroup(handGroupId: Id | null): Promise<HandTag[]> {
  if (!handGroupId) return []
  const group = await dataOf(sendPost('/api/staffApplet/hand/getBillInfoListByGroupId', { handGroupId }))
  return group.filter(({ handCode }) => handCode)
}

/** The tags that are joined with this one now, itself included. It may have come into another group since it was read. */
export async function readGroup(tag: HandTag): Promise<HandTag[]> {
  const group = await tagsOfGroup((await readTag(tag)).handGroupId)
  return group.some(({ id }) => same(id, tag.id)) ? group : [tag]
}

/** A guest's lines, and when they came. */
export async function getHandBillDetail(handCode: string) {
  const reply = await sendGet('/api/staffApplet/hand/getHandBillDetail', { handCode })
  return { ...reply, data: reply.data && { ...reply.data, detailList: readLines(reply.data.detailList) } }
}

/** A tag with its present guest: the time of their arrival tells them from the tag's next one. */
export interface Stay extends HandTag {
  storeTime: string | null
}

export async function readStay({ id, handCode }: HandTag) {
  const { storeTime, detailList } = await dataOf(getHandBillDetail(handCode))
  return { id, handCode, storeTime, hasOpenLines: detailList.some(isDue) }
}

/** The guests who have these tags. */
export const tagGuests = () =>
  seenGuests<HandTag>(
    async (tag) => (await readStay(tag)).storeTime,
    ({ handCode }) => `手牌${handCode}`,
  )

/** A page or a question may have lain open while a guest left and the next one got their tag. */
export async function needSameGuest(seen: Stay) {
  if ((await readStay(seen)).storeTime !== seen.storeTime) throw changedGuest(`手牌${seen.handCode}`)
}

/** Whether a tag could be returned now. */
export const checkHand = (handCodeString: string) =>
  dataOf(sendPostQuery('/api/staffApplet/room/checkHand', { handCodeString }))

export interface TagReturn {
  /** The tag that it was started from. */
  handCode: string
  tags: Stay[]
  returnReason: string
}

/**
 * Sends nothing when a tag has another guest by now. A second try would be refused as if the first had failed, so a
 * return whose reply got lost is looked for.
 */
export function sendReturn({ handCode, tags, returnReason }: TagReturn, endingClocks = false) {
  const body = { returnReason, handCodeList: codesOf(tags) }
  return sendOnce({
    key: `returnHands ${body.handCodeList}`,
    before: () => Promise.all(tags.map(needSameGuest)),
    send: () =>
      endingClocks
        ? sendPost('/api/merchant/sicHand/returnHandsAndDownClock', body, 'JSON')
        : sendPost('/api/staffApplet/hand/returnHands', { handCode, ...body }, 'JSON'),
    trace: async () =>
      (await Promise.all(tags.map(readTag))).every(isFree) && `手牌【${body.handCodeList}】已退牌`,
    certain: true,
  })
}
