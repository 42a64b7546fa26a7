import { clockOpNames, type LineUp, type MenuNode } from '@contract'
import { expect, it } from 'vitest'
import type { MenuOperation } from '@/features/boardParts/operations'
import { cardOffer, operationsFor, panelOffer, placeOnCard } from './operations'
import { timeText } from './texts'

const rightsTo = (...sorts: unknown[]) =>
  sorts.map((sort) => ({ nameCn: '', sort, children: [] }) as MenuNode)
const all = rightsTo(...Object.keys(clockOpNames).map(Number))
const lineUp = (state: Partial<LineUp>): LineUp => ({
  status: 0,
  workStatus: 1,
  isCompane: 1,
  time: null,
  ...state,
})
const names = (operations: (MenuOperation | undefined)[]) => operations.map((one) => one?.name).join(' ')

it.each([
  ['free', 0, false, ['', '安排报钟 停牌', '', '']],
  [
    'serving in a room store',
    1,
    false,
    ['下钟', '加钟 换项目', '消费 呼叫 退钟', '换技师 技师换房 下钟停牌'],
  ],
  ['booked', 2, false, ['取消预约', '', '', '']],
  ['dispatched: all seven fit', 4, true, ['报钟', '消费 呼叫', '退钟 换技师 换房 换项目', '']],
  ['in a state that the app doesn’t know', 9, true, ['', '', '', '']],
])('the card of a technician who is %s', (_, status, handTags, expected) => {
  const { action, buttons, tiles, more } = placeOnCard(
    operationsFor(cardOffer, lineUp({ status }), handTags, all),
    status === 0,
  )
  expect([[action], buttons, tiles, more].map(names)).toEqual(expected)
})

it.each<[Partial<LineUp>, string]>([
  [{ workStatus: 2 }, '预约登记 技师停牌 安排报钟'],
  [{ isCompane: 0, workStatus: 5 }, '预约登记 安排报钟 技师停牌'],
  [{ isCompane: 0, workStatus: 4 }, '预约登记 安排报钟'],
  [{ status: 4 }, '技师报钟 更换技师 客人退钟 预约登记 新增呼叫'],
])('the clock page of a hand-tag store offers for %o: %s', (state, offered) =>
  expect(names(operationsFor(panelOffer, lineUp(state), true, all))).toBe(offered),
)

it('offers an operation once for every right with exactly its number', () =>
  expect(names(operationsFor(cardOffer, lineUp({ status: 1 }), true, rightsTo(2, '3', 11, 2)))).toBe(
    '加钟 退钟 退钟',
  ))

it.each([
  [3723, '01:02:03'],
  [-301, '00:05:01'],
  [-(120 * 3600 + 61), '99:01:01'],
])('%i seconds read %s', (seconds, text) => expect(timeText(seconds)).toBe(text))
