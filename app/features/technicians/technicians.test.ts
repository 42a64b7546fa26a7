import type { CompaneRoom, CompaneStaff, MenuNode, RoomWorkItem, TechQueueEntry } from '@contract'
import { expect, it } from 'vitest'
import { clockOf, isUnchanged } from './clock'
import { techMenu } from './menu'
import { aged, found, moved, tileId, type BoardGroup } from './queue'
import { countsOf, queueCount, techTile } from './tile'

const clock = {
  roomCode: '801',
  roomName: '听雨801',
  itemName: '经典足疗',
  clockType: '6',
  distanceMin: 7,
} as CompaneRoom
const tech = (entry: object) =>
  ({ id: 1, code: '01', staffName: '许娜', time: null, ...entry }) as TechQueueEntry

it.each<[string, object, string]>([
  ['free in the rotation', { status: '0', isCompane: '1', workStatus: '2' }, 'free/free 空闲'],
  ['on duty outside of it', { status: '0', isCompane: '0', workStatus: '1' }, 'restLeave/free 上班'],
  ['off duty', { status: 0, workStatus: 2, workStatusType: 3 }, 'offDuty/offDuty 下班'],
  ['on a break', { status: '0', isCompane: '', workStatus: '5' }, 'restLeave/free 中休'],
  ['overtime outside of the rotation', { status: '0', workStatus: '3' }, 'restLeave/free'],
  [
    'on personal leave',
    { status: '0', workStatus: 4, workStatusType: 2 },
    'personalLeave/personalLeave 事假',
  ],
  [
    'on some leave',
    { status: '0', workStatus: '4', staffLeaveTime: '至 9日' },
    'restLeave/offDuty 请假 至 9日',
  ],
  ['serving', { status: '1', time: 5, companeRoom: clock }, 'serving/serving 剩5′ 房：801 轮：经典足疗'],
  ['over time', { status: '1', time: -3, isStopCard: 1 }, 'serving/serving 停 超时3′ 房：'],
  ['at the very end', { status: '1', time: 0 }, 'serving/serving 房：'],
  ['booked', { status: '2', isPreReservation: '1' }, 'booked/booked 约 被预约'],
  ['suspended', { status: '3', isStopCard: 1 }, 'suspended/suspended 停牌'],
  ['dispatched', { status: '4', companeRoom: clock }, 'dispatched/dispatched 未报7′ 房：801 轮：经典足疗'],
  [
    'just dispatched',
    { status: '4', companeRoom: { ...clock, distanceMin: 0, clockType: '9' } },
    'dispatched/dispatched 未报1′ 房：801 经典足疗',
  ],
  ['in no known state', { status: '7' }, ''],
])('shows a technician who is %s', (_, entry, expected) => {
  const tile = techTile(tech(entry))
  const words = tile && [
    `${tile.back}/${tile.font}`,
    ...(tile.marks ?? []),
    tile.minutes,
    ...tile.lines,
    tile.note,
  ]
  expect((words ?? []).filter((word) => word).join(' ')).toBe(expected)
})

it('counts clocks', () => {
  expect(countsOf(tech({ lun: 3, dian: null, yue: 1 }))).toBe('轮3点0加0约1')
  expect(['6', 1, '2', ''].map((clockType) => queueCount(tech({ clockType, sumClock: 4 })))).toEqual([
    '轮4',
    '点4',
    '--',
    '--',
  ])
})

const board = (): BoardGroup[] => [
  {
    groupId: 9,
    name: '足疗组',
    seats: ['12', '15', '18', '21'].map((code, at) => ({
      id: tileId(9, at),
      tech: tech({ id: at, code, staffName: `技${code}` }),
      since: 0,
    })),
  },
  { groupId: 10, name: 'SPA组', seats: [{ id: tileId(10, 0), tech: tech({ id: 0, code: '12' }), since: 0 }] },
]
const queue = ([group]: BoardGroup[]) => group!.seats.map((seat) => seat.tech.code).join(' ')
const person = (staffId: number, cardNo: string) =>
  ({ staffId, cardNo, name: '新名', shifts: '晚班', companeRoom: { remainingTime: 60 } }) as CompaneStaff

it.each([
  ['backwards', 0, 2, '15 18 x 21'],
  ['to the head', 3, 0, 'x 12 15 18'],
  ['past the end', 1, 99, '12 18 21 x'],
  ['of somebody else', 7, 0, '12 15 18 21'],
])('moves a technician %s', (_, staffId, seatIndex, expected) => {
  const before = board()
  const after = moved(before, { groupId: '9', seatIndex, companeStaff: person(staffId, 'x') }, 1000)
  expect(queue(after)).toBe(expected)
  expect(after[1]).toBe(before[1])
})

it('ages each record from its own arrival on', () => {
  const minute = 60_000
  const groups = moved(board(), { groupId: 9, seatIndex: 0, companeStaff: person(0, '12') }, 30 * minute)
  const seat = groups[0]!.seats[0]!
  expect(seat.tech).toMatchObject({ id: 0, staffName: '新名', name: '晚班', time: 60 })
  expect([29, 30, 31, 95].map((now) => aged(seat, now * minute).time)).toEqual([60, 60, 59, -5])
  const older = { id: '', tech: tech({ companeRoom: clock }), since: 0 }
  expect(aged(older, 2 * minute)).toMatchObject({ time: null, companeRoom: { distanceMin: 9 } })
})

it('finds technicians by a part of their number or name', () => {
  expect(queue(found(board(), '2'))).toBe('12 21')
  expect(found(board(), '技1').map((group) => group.name)).toEqual(['足疗组'])
  expect(found(board(), 'x')).toEqual([])
})

it.each<[string, object, boolean]>([
  ['is as it was', {}, true],
  ['has left the room', { id: 6 }, false],
  ['has another technician', { staffId: 2 }, false],
  ['has another item', { itemId: 4 }, false],
  ['is on another tag', { handCode: 'A02' }, false],
  ['has ended', { serviceStatus: '2' }, false],
  ['has an added clock on top', { addClockList: [{}] }, false],
])('knows a clock that %s', (_, change, unchanged) => {
  const ids = { id: 5, staffId: 1, itemId: 3, handCode: 'A01' }
  const seen = clockOf(tech({ status: '1', companeRoom: { ...clock, ...ids } }))!
  const now = { ...ids, serviceStatus: '1', addClockList: [], ...change } as unknown as RoomWorkItem
  expect(isUnchanged(seen, [now])).toBe(unchanged)
})

const rights = Array.from({ length: 14 }, (_, i): MenuNode => ({ nameCn: '', sort: 30 + i, children: [] }))

it.each<[string, object, boolean, number[]]>([
  ['free', { status: '0', isCompane: '1', workStatus: '4' }, true, [30, 36]],
  ['off duty', { status: '0', isCompane: '0', workStatus: '2' }, true, [30]],
  ['on a break', { status: '0', isCompane: '0', workStatus: '5' }, true, [30, 36]],
  ['serving', { status: '1', companeRoom: clock }, true, [33, 34, 32, 30, 39, 40, 41, 42]],
  ['serving in a room store', { status: 1, companeRoom: clock }, false, [33, 34, 32, 30, 39, 43, 41, 42]],
  ['booked', { status: '2' }, true, [37, 30]],
  ['suspended', { status: '3' }, true, [35]],
  ['dispatched', { status: '4', companeRoom: clock }, false, [30, 32, 38, 39, 42, 43]],
  ['in no known state', { status: '' }, true, []],
])('offers for a technician who is %s', (_, entry, handTags, ids) => {
  const offered = techMenu(tech(entry), handTags, rights)
  expect(offered.map(({ id }) => id)).toEqual(ids)
  expect(techMenu(tech(entry), handTags, rights.slice(0, 1)).length).toBe(ids.includes(30) ? 1 : 0)
})
