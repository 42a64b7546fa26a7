import { storeModels, type ApiReply, type HandTag } from '@contract'
import { failedBy, longToast, prefixed, replyOrLongToast, toastOutcome } from '@/common/feedback'
import type { FailureTexts } from '@/common/feedback'
import { allLooks, ifPermitted, Outdated, seeAll, type Seen } from '@/common/seen'
import { hasSameGuests, type SeenRoom } from '@/features/guests/seeRoom'
import { seeTag } from '@/features/guests/seeTag'
import { nameOf, placeIn } from '@/features/guests/whereabouts'
import { ifStillHere, openLayer, openPage, showModal } from '@/frame'
import ChooseTags from './ChooseTags.vue'
import type { Tried } from './operations'
import { freeTags, tagsIntoRoom, tagsOfRooms, tagsOutOfRoom } from './tagMoves'

interface TagMove {
  title: string
  /** The room that they enter or leave. */
  room: SeenRoom
  tags: HandTag[]
  move: (chosen: HandTag[]) => Promise<ApiReply>
  done: string
  failed: string
  tried: Tried
  /** Called when the user marks a tag. */
  choose?: (tag: HandTag) => void
}

/**
 * Lets the user choose one or more tags, moves them and shows the outcome. The dialog also closes if a tag turns out
 * to have another guest, because its list is then out of date.
 */
function moveTags({ title, room, tags, move, done, failed, tried, choose }: TagMove) {
  async function submit(chosen: HandTag[]) {
    if (!chosen.length) return longToast('手牌号不能为空！')
    const call = move(chosen)
    return tried(await toastOutcome(call, done, prefixed(failed))) || failedBy(call, Outdated)
  }
  const about = nameOf(placeIn(room))
  return openLayer(ChooseTags, { title, about, tags, several: true, submit, choose })
}

/** Lets the user move free hand tags into a room. */
export async function tagsIn(room: SeenRoom, tried: Tried) {
  const free = await ifStillHere(replyOrLongToast(freeTags(), prefixed('获取空闲手牌失败！')))
  if (free?.data.length === 0) await showModal({ title: '手牌进房提示', content: '暂无可用手牌！' })
  if (!free?.data.length) return
  // A tag's guest counts from the moment the user taps it: the tag is then in that guest's hand.
  const seen = new Map<HandTag, Seen<'tags'>>()
  const guestsOf = (tags: HandTag[]) =>
    seeAll(
      'tags',
      tags.map((tag) => seen.get(tag)!),
    )
  await moveTags({
    title: '选择进房手牌',
    room,
    tags: free.data,
    choose: (tag) => seen.set(tag, seeTag(tag)),
    move: (tags) => tagsIntoRoom(tags, room, guestsOf(tags)),
    done: '手牌进房成功！',
    failed: '手牌进房失败！',
    tried,
  })
}

export const NO_TAGS_READ = '获取指定房间手牌失败！'

/** The room whose tags are asked for. With `guests`, they are only read if these guests are still there. */
type TagPlace = Pick<SeenRoom, 'code'> & Partial<Pick<SeenRoom, 'guests'>>

/** Loads the tags of a room; tells the user if there are none. */
async function heldTags({ code, guests }: TagPlace, title: string, failure: FailureTexts) {
  // Both go out at once: on a slow line, every reply that the next request has to wait for takes seconds.
  const looks = allLooks([tagsOfRooms([code]), guests && ifPermitted(guests.check())])
  const held = await ifStillHere(
    replyOrLongToast(
      looks.then(([reply]) => reply),
      failure,
    ),
  )
  if (held?.data.length === 0) await showModal({ title, content: `【${code}】号房间暂无手牌！` })
  return held?.data ?? []
}

/** Lets the user take hand tags out of a room. `unread` is the toast if they can't be loaded. */
export async function tagsOut(room: SeenRoom, tried: Tried, unread = '手牌出房失败！') {
  const tags = await heldTags({ code: room.code }, '手牌出房提示', prefixed(unread))
  if (!tags.length) return
  await moveTags({
    title: '选择出房手牌',
    room,
    tags,
    move: (chosen) => tagsOutOfRoom(chosen, room),
    done: '手牌出房成功！',
    failed: '手牌出房失败！',
    tried,
  })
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
export async function chooseTag(room: TagPlace, unread = prefixed(NO_TAGS_READ), missing?: string) {
  const tags = await heldTags(room, '提示', unread)
  return tags.length ? oneOf(tags, missing) : undefined
}

/**
 * Opens the page that books goods and services on a room, unless it has other guests by now. In a hand-tag store they are
 * booked on the tag that `choose` returns; that also has to check the guests.
 */
export async function newConsumption(
  room: SeenRoom,
  storeModel: number,
  choose: () => Promise<HandTag | void>,
) {
  const target = { roomId: room.id, roomCode: room.code, storeModel }
  if (storeModel !== storeModels.handTags)
    return (await hasSameGuests(room)) && openPage('pages/newConsumer/index', target)
  const tag = await choose()
  return tag && openPage('pages/newConsumer/index', { ...target, handId: tag.id, handCode: tag.handCode })
}
