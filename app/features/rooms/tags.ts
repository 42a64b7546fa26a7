import type { HandTag, RoomTile } from '@contract'
import { always, ask, perform, say } from '@/common/answers'
import { here, openLayer, showModal } from '@/frame'
import ChooseTags from './ChooseTags.vue'
import * as rooms from './operations'

/** Lets hand tags be chosen for an action that needs at least one. */
const moveTags = (title: string, tags: HandTag[], move: (handCodes: string[]) => Promise<boolean>) =>
  openLayer(ChooseTags, {
    title,
    tags,
    several: true,
    submit: async (chosen: HandTag[]) => {
      if (chosen.length) return move(chosen.map((tag) => tag.handCode))
      say('手牌号不能为空！')
    },
  })

/** Brings free hand tags into a room. */
export async function tagsIn({ id }: RoomTile) {
  const free = await here(ask(rooms.freeTags(), always('获取空闲手牌失败！')))
  if (free?.data.length === 0) await showModal({ title: '手牌进房提示', content: '暂无可用手牌！' })
  else if (free)
    await moveTags('选择进房手牌', free.data, (handCodes) =>
      perform(rooms.tagsIntoRoom(handCodes, id), '手牌进房成功！', { refused: '手牌进房失败！' }),
    )
}

/** The tags of a room; says so when there are none. */
async function heldTags({ code }: RoomTile, title: string, failure: string) {
  const held = await here(ask(rooms.tagsOfRooms([code]), always(failure)))
  if (held?.data.length === 0) await showModal({ title, content: `【${code}】号房间暂无手牌！` })
  return held?.data ?? []
}

/** Takes hand tags out of a room. */
export async function tagsOut(room: RoomTile) {
  const held = await heldTags(room, '手牌出房提示', '手牌出房失败！')
  if (held.length)
    await moveTags('选择出房手牌', held, (handCodes) =>
      perform(rooms.tagsOutOfRoom(handCodes), '手牌出房成功！', { refused: '手牌出房失败！' }),
    )
}

/** One of a room's tags, to book something on it. */
export async function chooseTag(room: RoomTile): Promise<HandTag | undefined> {
  const tags = await heldTags(room, '提示', '获取指定房间手牌失败！')
  if (!tags.length) return undefined
  let tag: HandTag | undefined
  const submit = async (chosen: HandTag[]) => {
    tag = chosen[0]
    if (!tag) say('请先选择一个手牌！')
    return !!tag
  }
  return (await openLayer(ChooseTags, { title: '选择手牌', tags, submit })) ? tag : undefined
}
