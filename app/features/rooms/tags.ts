import { storeModels, type ApiReply, type HandTag } from '@contract'
import { failedBy, longToast, prefixed, replyOrLongToast, toastOutcome } from '@/common/feedback'
import type { FailureTexts } from '@/common/feedback'
import { Outdated, seeAll, type Seen } from '@/common/seen'
import { hasSameGuests, type SeenRoom } from '@/features/guests/seeRoom'
import { seeTag } from '@/features/guests/seeTag'
import { ifStillHere, openLayer, openPage, showModal } from '@/frame'
import ChooseTags from './ChooseTags.vue'
import type { Tried } from './operations'
import { freeTags, tagsIntoRoom, tagsOfRooms, tagsOutOfRoom } from './tagMoves'

/**
 * Lets the user choose one or more tags, moves them and shows the outcome. The dialog also closes if a tag turns out
 * to have another guest, because its list is then out of date.
 */
function moveTags(
  title: string,
  tags: HandTag[],
  move: (chosen: HandTag[]) => Promise<ApiReply>,
  texts: { done: string; failed: string },
  tried: Tried,
  choose?: (tag: HandTag) => void,
) {
  async function submit(chosen: HandTag[]) {
    if (!chosen.length) return longToast('手牌号不能为空！')
    const call = move(chosen)
    const done = tried(await toastOutcome(call, texts.done, prefixed(texts.failed)))
    return done || failedBy(call, Outdated)
  }
  return openLayer(ChooseTags, { title, tags, several: true, submit, choose })
}

/** Lets the user move free hand tags into a room. */
export async function tagsIn(room: SeenRoom, tried: Tried) {
  const free = await ifStillHere(replyOrLongToast(freeTags(), prefixed('获取空闲手牌失败！')))
  if (free?.data.length === 0) await showModal({ title: '手牌进房提示', content: '暂无可用手牌！' })
  if (!free?.data.length) return
  // A tag's guest counts from the moment the user taps it: the tag is then in that guest's hand.
  const seen = new Map<HandTag, Seen<'tags'>>()
  const move = (tags: HandTag[]) =>
    tagsIntoRoom(
      tags,
      room,
      seeAll(
        'tags',
        tags.map((tag) => seen.get(tag)!),
      ),
    )
  const texts = { done: '手牌进房成功！', failed: '手牌进房失败！' }
  await moveTags('选择进房手牌', free.data, move, texts, tried, (tag) => seen.set(tag, seeTag(tag)))
}

export const NO_TAGS_READ = '获取指定房间手牌失败！'

/** Loads the tags of a room; tells the user if there are none. */
async function heldTags({ code }: Pick<SeenRoom, 'code'>, title: string, failure: FailureTexts) {
  const held = await ifStillHere(replyOrLongToast(tagsOfRooms([code]), failure))
  if (held?.data.length === 0) await showModal({ title, content: `【${code}】号房间暂无手牌！` })
  return held?.data ?? []
}

/** Lets the user take hand tags out of a room. `unread` is the toast if they can't be loaded. */
export async function tagsOut(room: SeenRoom, tried: Tried, unread = '手牌出房失败！') {
  const held = await heldTags(room, '手牌出房提示', prefixed(unread))
  const texts = { done: '手牌出房成功！', failed: '手牌出房失败！' }
  if (held.length) await moveTags('选择出房手牌', held, (tags) => tagsOutOfRoom(tags, room), texts, tried)
}

export const NO_TAG_CHOSEN = '请先选择一个手牌！'

/** Lets the user choose one of these tags. */
export async function oneOf(tags: HandTag[], missing = NO_TAG_CHOSEN): Promise<HandTag | undefined> {
  let tag: HandTag | undefined
  const submit = async (chosen: HandTag[]) => {
    tag = chosen[0]
    if (!tag) longToast(missing)
    return !!tag
  }
  return (await openLayer(ChooseTags, { title: '选择手牌', tags, submit })) ? tag : undefined
}

/** Lets the user choose one of a room's tags, to book something on it. */
export async function chooseTag(
  room: Pick<SeenRoom, 'code'>,
  unread = prefixed(NO_TAGS_READ),
  missing?: string,
) {
  const tags = await heldTags(room, '提示', unread)
  return tags.length ? oneOf(tags, missing) : undefined
}

/**
 * Opens the page that books goods and services on a room. In a hand-tag store they are booked on the tag that
 * `choose` returns.
 */
export async function newConsumption(
  room: SeenRoom,
  storeModel: number,
  choose: () => Promise<HandTag | void>,
) {
  if (!(await hasSameGuests(room))) return
  const { id, code } = room
  const target = { roomId: id, roomCode: code, storeModel }
  if (storeModel !== storeModels.handTags) return openPage('pages/newConsumer/index', target)
  const tag = await choose()
  if (tag) await openPage('pages/newConsumer/index', { ...target, handId: tag.id, handCode: tag.handCode })
}
