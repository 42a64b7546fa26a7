import { handStates, same, type FullHandTag, type HandQuery, type HandTag, type Id } from '@contract'
import { sendOnce } from '@/common/sendOnce'
import { dataOf, sendGet, sendPost } from '@/common/request'
import { sendSeen, type Seen } from '@/common/seen'
import { codesOf } from '@/features/guests/seeTag'

/*
 * The requests about tags that several pages need. None of them shows anything to the user, except through
 * `sendOnce`.
 */

export const isFree = ({ handStatus }: FullHandTag) => same(handStatus, handStates.free)

/** Loads the rows of the board that have tags. A search by number covers all states. */
export async function loadRows({ handStatus, handCode, storeId }: HandQuery, asOwner = false) {
  const query = { handStatus: handCode ? [] : handStatus, handCode, storeId }
  const rows = await dataOf(
    sendPost(`/api/${asOwner ? 'homeApplet' : 'staffApplet'}/hand/pageByGroup`, query),
  )
  return rows.filter(({ handList }) => handList?.length)
}

/** Loads a tag's present record, whatever its row and state. */
export async function readTag({ id, handCode }: HandTag): Promise<FullHandTag> {
  const rows = await loadRows({ handStatus: [], handCode })
  const tag = rows.flatMap(({ handList }) => handList).find((one) => same(one.id, id))
  if (!tag) throw new Error(`手牌${handCode}不存在`)
  return tag
}

/** The tags of a group; an empty list if there is no group. */
export async function tagsOfGroup(handGroupId: Id | null): Promise<HandTag[]> {
  if (!handGroupId) return []
  const group = await dataOf(sendPost('/api/staffApplet/hand/getBillInfoListByGroupId', { handGroupId }))
  return group.filter(({ handCode }) => handCode)
}

/**
 * All tags that are joined with this one now, including itself. Its group may have changed since the tag was loaded, but
 * as a rule it hasn't: so the known group is read at once, and counts if the tag can't be read again.
 */
export async function readGroup(tag: FullHandTag): Promise<HandTag[]> {
  const idOf = ({ handGroupId }: FullHandTag) => handGroupId ?? null
  const known = tagsOfGroup(idOf(tag))
  known.catch(() => {})
  const now = idOf(await readTag(tag).catch(() => tag))
  const group = await (String(now) === String(idOf(tag)) ? known : tagsOfGroup(now))
  return group.some(({ id }) => same(id, tag.id)) ? group : [tag]
}

/** Who has received the guest of a tag. */
export async function receptionOf(handCode: string) {
  const reply = await sendGet('/api/staffApplet/hand/getBillInfoByHand', { handCode })
  return { ...reply, data: reply.data?.findLast((one) => one.handCode === handCode) }
}

/** Asks the backend whether these tags could be returned now. */
export const checkHand = (handCodeString: string) =>
  dataOf(sendPost('/api/staffApplet/room/checkHand', { handCodeString }))

export interface TagReturn {
  /** The tag on which the user tapped "退牌". */
  handCode: string
  tags: HandTag[]
  /** Who had these tags when the user saw them. */
  guests: Seen<'tags'>
  returnReason: string
}

/**
 * Returns tags, unless one of them has another guest by now. Sent with `sendOnce`: if the first request arrived
 * without a reply, a second one would be refused, and the user would think that it failed.
 */
export function sendReturn({ handCode, tags, guests, returnReason }: TagReturn, endingClocks = false) {
  const body = { returnReason, handCodeList: codesOf(tags) }
  return sendOnce({
    key: `returnHands ${body.handCodeList}`,
    send: () =>
      endingClocks
        ? sendSeen('POST /api/merchant/sicHand/returnHandsAndDownClock', body, guests)
        : sendSeen('POST /api/staffApplet/hand/returnHands', { handCode, ...body }, guests),
    trace: async () =>
      (await Promise.all(tags.map(readTag))).every(isFree) && `手牌【${body.handCodeList}】已退牌`,
    certain: true,
  })
}
