import type { HandTag } from '@contract'
import { dataOf, sendGet } from '@/common/request'
import { ifPermitted, see, seeAll, type Seen } from '@/common/seen'
import { isDue } from '@/features/bills/lines'
import { readLines } from '@/features/bills/readLines'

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
  return { storeTime, hasOpenLines: detailList.some(isDue) }
}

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
export const seeTag = (tag: HandTag & { storeTime?: string | null }): Seen<'tags'> =>
  see('tags', {
    name: `手牌${tag.handCode}`,
    shown: tag.storeTime === undefined ? undefined : { storeTime: tag.storeTime },
    read: () => readGuest(tag),
    change: (before: Pick<Stay, 'storeTime'>, now) =>
      now.storeTime !== before.storeTime && `手牌${tag.handCode}的客人已变化，请重新操作`,
  })
export const seeTags = (tags: Parameters<typeof seeTag>[0][]) => seeAll('tags', tags.map(seeTag))
