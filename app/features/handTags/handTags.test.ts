import { handOperations, handOps, type MenuNode } from '@contract'
import { expect, it } from 'vitest'
import { tagMenu } from './menu'
import { plainRemark } from './remark'

const rights: MenuNode[] = Object.entries(handOperations).map(([sort, nameCn]) => ({
  nameCn,
  sort: Number(sort),
  children: [],
}))
const names = (...args: Parameters<typeof tagMenu>) => tagMenu(...args).map(({ name }) => name)

it.each([
  [0, null, false, '发牌'],
  [1, null, false, '手牌进房 新增消费 结账 退牌'],
  [1, 7, true, '手牌出房 新增消费 单手牌结账 手牌组结账 退牌'],
  [3, 7, true, '解锁'],
  [2, null, false, ''],
])('a tag of state %i, in room %s, joined: %s, offers "%s"', (handStatus, roomId, isJoined, offered) => {
  expect(names({ handStatus, roomId }, rights, isJoined).join(' ')).toBe(offered)
})

it('offers by the number of a right, not by its name', () => {
  const granted = [{ nameCn: '结账', sort: handOps.consume, children: [] }]
  expect(names({ handStatus: 1, roomId: null }, granted)).toEqual(['新增消费'])
})

it.each([
  ['a😀b、', 'ab'],
  ['【左脚】旧伤。', '左脚旧伤'],
  ['1\u20e3号 ¥5，& 50% #1', '号 5，& 50% #1'],
])('keeps of the remark %s only %s', (typed, kept) => {
  expect(plainRemark(typed)).toBe(kept)
})
