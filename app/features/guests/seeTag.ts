import type { HandTag } from '@contract'
import { dataOf, sendGet } from '@/common/request'
import { see, seeAll, type Seen } from '@/common/seen'
import { isDue } from '@/features/bills/lines'
import { readLines } from '@/features/bills/readLines'

export const codesOf = (tags: Pick<HandTag, 'handCode'>[]) => tags.map(({ handCode }) => handCode)

/** A guest's lines, and when the guest came. */
export async function getHandBillDetail(handCode: string) {
  const reply = await sendGet('/api/staffApplet/hand/getHandBillDetail', { handCode })
  return { ...reply, data: reply.data && { ...reply.data, detailList: readLines(reply.data.detailList) } }
}

/** A tag with the guest who has it now. The time of arrival tells them from the tag's next guest. */
export interface Stay extends HandTag {
  storeTime: string | null
}

export async function readStay({ id, handCode }: HandTag) {
  const { storeTime, detailList } = await dataOf(getHandBillDetail(handCode))
  return { id, handCode, storeTime, hasOpenLines: detailList.some(isDue) }
}

/**
 * Remembers which guest has a tag now, for a request that is meant for them: while a page or a dialog lies open, they may
 * leave and the next one get the tag. Where the screen knows already when the guest came, `storeTime` says so.
 */
export const seeTag = (tag: HandTag & { storeTime?: string | null }): Seen<'tags'> =>
  see('tags', {
    name: `手牌${tag.handCode}`,
    shown: tag.storeTime === undefined ? undefined : { storeTime: tag.storeTime },
    read: () => readStay(tag),
    change: (before: Pick<Stay, 'storeTime'>, now: Stay) =>
      now.storeTime !== before.storeTime && `手牌${tag.handCode}的客人已变化，请重新操作`,
  })
export const seeTags = (tags: Parameters<typeof seeTag>[0][]) => seeAll('tags', tags.map(seeTag))
