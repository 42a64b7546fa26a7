import type { RoomTile, RoomWorkItem } from '@contract'
import { expect, it } from 'vitest'
import { roomRecord, roomSettings, tileView, type BoardRoom } from './tile'

const NOW = new Date('2026-03-05T14:30:00').getTime()
const clock = (cardNo: string, serviceStatus: number | string) => ({ cardNo, serviceStatus }) as RoomWorkItem
const busy = [clock('08', '1')]
const over = { status: '6', paidMoney: 50 }
const settings = roomSettings({
  isCallShow: 1,
  isCallTwinkle: 1,
  clockSetting: { isShowMoney: '1', isShowPeopleNum: '1' } as never,
})

const room = (tile: Partial<Record<keyof RoomTile, unknown>>): BoardRoom => ({
  tile: roomRecord({
    code: '801',
    name: '听雨',
    isOpen: '0',
    isPre: '0',
    guestRest: 0,
    roomNumber: 2,
    bedNumber: 3,
    staffList: [],
    ...tile,
  } as RoomTile),
  at: NOW,
  now: NOW,
  typeName: '三人间',
})

/** Writes a tile as one text: its colours, its corner, and each line with its font. */
function drawn(tile: Parameters<typeof room>[0], also: Partial<typeof settings> = {}) {
  const view = tileView(room(tile), { ...settings, ...also })
  if (!view) return 'nothing'
  const lines = view.lines.map(
    ({ font, parts }) => `${font}:${parts.map(({ icon = '', text }) => icon + text).join('')}`,
  )
  return [view.kind + (view.blinks ? '~' : ''), view.corner ?? '-', ...lines].join(' | ')
}

it.each<[string, Parameters<typeof drawn>[0], string, Parameters<typeof drawn>[1]?]>([
  ['free', { status: 0 }, 'free | - | free:空闲'],
  ['to clean', { status: '2' }, 'dirty | - | dirty:待打扫'],
  ['cleaning', { status: '3' }, 'dirty | - | dirty:打扫中'],
  ['under repair', { status: '4', remark: '漏水' }, 'repair | - | repair:漏水 | repair:待维修'],
  ['reserved without a record', { status: '5' }, 'booked | -'],
  [
    'reserved for today',
    { status: '5', reservationRoomPO: { endTime: '2026-03-05 20:30', saleCode: '06' } },
    'booked | - | booked:预约至20:30 | booked:接待：06',
  ],
  [
    'reserved for tomorrow',
    { status: '5', reservationRoomPO: { endTime: '2026-03-06 10:00', saleCode: '' } },
    'booked | - | booked:预约至03-06 10:00',
  ],
  ['no known kind', { status: '1', isOpen: undefined }, 'nothing'],

  ['opened', { status: '1', waitArrangeTime: 5 }, 'occupied | 待安排 | occupied:已开房5分钟'],
  [
    'opened, its empty list left out',
    { status: '1', staffList: undefined },
    'occupied | 待安排 | occupied:已开房',
  ],
  [
    'technicians by their report, finished ones left out',
    {
      status: '1',
      leaveTime: 18,
      staffList: [clock('03', 0), clock('21', '0'), ...busy, clock('11', '2')],
      handList: [{ handCode: 'A12' }, { handCode: 'A13' }],
    },
    'occupied | - | occupied:服务剩18分钟 | occupied:未03,21,技08, | occupied:牌A12,A13',
  ],
  [
    'over time',
    { status: '1', leaveTime: -7, staffList: busy },
    'occupied | - | occupied:服务超时7分钟 | occupied:技08,',
  ],
  [
    'a call before everything else',
    { status: '1', callNum: 1, isCallWaiter: 1, callTime: 2, guestRest: 1, staffList: busy },
    'call~ | - | call:呼服务员2分钟 | rest:技08,',
  ],
  [
    'a call for tea where only waiter calls blink',
    { status: '1', callNum: 1, staffList: busy },
    'call | - | call:呼茶水 | occupied:技08,',
    { callTwinkleSelect: 1 },
  ],
  ['resting', { status: '1', guestRest: 1, date: 12 }, 'rest | - | rest:休息中12分钟'],
  [
    'waiting hides the service time',
    { status: '1', waitInfo: '08', leaveTime: 5, staffList: busy },
    'occupied | - | occupied:wait等 08 | occupied:技08,',
  ],
  [
    'billed by time',
    { status: '1', isCost: true, costTime: 9, remark: '靠窗', roomCardNumber: ['K1', 'K2'], staffList: busy },
    'occupied | - | occupied:计费中9分钟 | occupied:备注:靠窗 | occupied:卡K1,K2 | occupied:技08,',
  ],

  ['payment due', over, 'unpaid | 待付款 | unpaid:已下钟'],
  ['paid in advance', { ...over, isPre: 1, date: 6 }, 'toVacate | 待退房 | toVacate:已下钟6分钟'],
  ['nothing to pay', { ...over, paidMoney: 0 }, 'toVacate | 待退房 | toVacate:已下钟'],
  [
    'a call that isn’t shown still colours it',
    { ...over, callNum: 2 },
    'occupied~ | -',
    { isCallShow: false },
  ],
  ['over and billed by time', { ...over, isCost: 1 }, 'occupied | - | occupied:计费中'],
  [
    'checking out, whatever else',
    { status: '1', isOpen: 1, date: 3, guestRest: 1, handList: [{ handCode: 'A1' }] },
    'checkout | 结账中 | checkout:结账中3分钟 | rest:牌A1',
  ],
])('draws a room: %s', (_, tile, expected, also) => {
  expect(drawn(tile, also)).toBe(expected)
})

it('heads a tile with its name, amount, guests and joined rooms', () => {
  const joined = { roomCode: '802', roomName: '望月', linkRoomIndex: 1 }
  const guests = room({ ...over, isPre: '1', guestRoomVO: joined })
  expect(tileView(guests, settings)).toMatchObject({
    name: '801',
    money: '￥50',
    settled: true,
    type: '三人间',
    people: '(2/3位)',
    joined: '联1',
  })
  const plain = tileView(guests, roomSettings({ showRoomType: '1,2' }))
  expect(plain).toMatchObject({ name: '听雨', money: undefined, joined: undefined })
  expect(plain).not.toHaveProperty('people')
})

it('shows owners plainer tiles', () => {
  const people = (status: string) => tileView(room({ status }), settings, true)!.people
  expect([people('1'), people('5'), people('0')]).toEqual(['2/3位', '2/3位', undefined])
  expect(tileView(room({ status: '2' }), settings)!.ready).toBe('已洁')
  expect(tileView(room({ status: '2' }), settings, true)!.ready).toBeUndefined()
})

it('counts the minutes on while no newer record comes', () => {
  const served = room({ status: '1', leaveTime: 2, staffList: busy })
  served.wait = { waitTimeNum: 5, estimateTimeNum: 1 }
  const at = (minutes: number) => {
    const { waiting, lines } = tileView({ ...served, now: NOW + minutes * 60_000 }, settings)!
    return [waiting, lines[0]!.parts[0]!.text]
  }
  expect(at(0)).toEqual(["已等5',还要等1'", '服务剩2分钟'])
  expect(at(3)).toEqual(["已等8',还要等0'", '服务超时1分钟'])
  // The board's timer has begun to run before the record came.
  expect(at(2.99)).toEqual(at(3))
  served.tile.staffList = [clock('08', '0')]
  expect(at(3)[1]).toBe('服务剩2分钟')
  served.wait.estimateTimeNum = -4
  expect(at(3)[0]).toBe("已等8',还要等-4'")
})
