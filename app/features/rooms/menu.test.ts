import type { MenuNode, RoomTile } from '@contract'
import { expect, it } from 'vitest'
import { sections } from '@/features/boardParts/operations'
import { roomMenu, type Way } from './menu'

const all = Array.from({ length: 50 }, (_, sort): MenuNode => ({ nameCn: '', sort, children: [] }))
const free = { status: '0' }
const guests = { status: '1', isOpen: '0', guestRest: 0 }

it.each<[string, Partial<RoomTile>, number, Way, string]>([
  ['free', free, 1, 'tap', '常用 1 2 11 44 操作 3332 3334'],
  ['free in a hand-tag store', free, 0, 'tap', '常用 1 2 44 操作 3332 3334'],
  ['free in a hand-tag store', free, 0, 'press', '常用 1 2 11 44 操作 3332 3334'],
  ['cleaning', { status: '3' }, 1, 'tap', '操作 3330 3334'],
  ['under repair', { status: '4' }, 1, 'press', '操作 3330 3332'],
  ['reserved', { status: '5' }, 1, 'tap', '常用 1 2 45 46'],
  ['reserved', { status: '5' }, 1, 'press', '常用 1 2 46 45'],
  ['occupied', guests, 1, 'press', '常用 2 11 16 17 13 6 7 操作 18 8 9'],
  [
    'resting in a hand-tag store',
    { ...guests, guestRest: 1 },
    0,
    'press',
    '常用 2 11 16 17 13 6 7 操作 18 8 10 4 5 15',
  ],
  ['perhaps resting', { ...guests, guestRest: undefined }, 1, 'press', '常用 2 11 16 17 13 6 7 操作 18 8 10'],
  ['free in a hand-tag store', free, 0, 'page', '常用 1 2 44 操作 3332 3334'],
  ['reserved', { status: '5' }, 1, 'page', '常用 1 2 46 45'],
  ['occupied in a room-card store', guests, 2, 'page', '常用 2 11 16 17 13 6 7 48 操作 18 8 9 14'],
  [
    'served in a room-card store',
    { ...guests, status: '6' },
    2,
    'page',
    '常用 2 11 16 17 13 6 7 操作 18 8 9 14',
  ],
  ['checking out', { ...guests, isOpen: '1' }, 2, 'page', '操作 12'],
  ['checking out', { ...guests, isOpen: '1' }, 2, 'press', '操作 12'],
  ['checking out in a hand-tag store', { status: '6', isOpen: '1' }, 0, 'press', '操作 12 15'],
])('offers for a room that is %s', (_, room, storeModel, way, expected) => {
  const offered = sections(roomMenu(room as RoomTile, storeModel, [...all, ...all], way))
  expect(
    offered.flatMap(({ title, operations }) => [title, ...operations.map(({ id }) => id)]).join(' '),
  ).toBe(expected)
})

it('offers only what is permitted', () => {
  expect(roomMenu(free as RoomTile, 1, [], 'tap')).toEqual([])
  expect(roomMenu(free as RoomTile, 1, [all[2]!], 'tap')).toEqual([{ id: 2, name: '调派技师' }])
})
