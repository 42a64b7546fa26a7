import { errCodes, frameCodes } from '@contract'
import { expect, it, test } from 'vitest'
import { MINUTE } from '../../core/time'
import { tellWhatTimeChanged } from '../changes'
import { floorOf } from '../../testing/floor'
import { people } from '../../seed/people'

const everything = { id: '', staffId: '', roomTypeId: '', roomFloorName: '', roomAreaId: '', bedNumber: '' }

it('shows one room alike on its tile, in its detail and on the technicians’ board', async () => {
  for (const storeId of [11, 12, 13]) {
    const { does, queue } = floorOf(storeId)
    const tiles = await does('POST /api/staffApplet/room/getHomeInfo', everything)
    const serving = new Map<string, string>()
    for (const tile of tiles) {
      const info = await does('POST /api/staffApplet/room/getRoomInfo', { roomId: tile.id })
      expect([info.roomCode, `${info.status}`, `${info.isOpen}`, info.guestRest, info.billMoney]).toEqual([
        tile.code,
        tile.status,
        tile.isOpen,
        tile.guestRest,
        tile.paidMoney,
      ])
      expect(tile.isPre === '1').toBe(info.billMoney > 0 && info.unsettledMoney === 0)
      const all = info.staffListPOList.map((clock) => clock.id)
      for (const clock of tile.staffList!) {
        expect(all).toContain(clock.id)
        serving.set(clock.cardNo, `${tile.code} ${clock.serviceStatus}`)
      }
    }
    const board = (await queue()).filter(({ status }) => status === '1' || status === '4')
    expect(
      new Map(board.map((one) => [one.code, `${one.companeRoom!.roomCode} ${one.status === '1' ? 1 : 0}`])),
    ).toEqual(serving)
    expect(new Set(tiles.map(({ status }) => status))).toEqual(new Set(['0', '1', '2', '3', '4', '5', '6']))
  }
})

it('opens a free or a reserved room, with the guests’ tags, on every phone', async () => {
  const { does, room, frames, world } = floorOf()
  const open = (code: string, handCode = '') =>
    does('POST /api/staffApplet/room/openRoom', { roomId: room(code).id, handCode, remark: '靠窗' })

  await open('805', 'B01/B02')
  expect(frames.at(-1)).toMatchObject({
    code: frameCodes.roomChanged,
    data: { code: '805', status: '1', roomNumber: 2, remark: '靠窗', waitArrangeTime: 0, staffList: [] },
  })
  expect(frames.at(-1)!.data.handList!.map((tag) => tag.handCode)).toEqual(['B01', 'B02'])
  await open('808')
  expect(frames.at(-1)!.data).toMatchObject({ code: '808', status: '1', reservationRoomPO: null })

  const before = JSON.stringify([world.rooms, world.handTags])
  await expect(open('805')).rejects.toThrow('房间805不是空闲房')
  await expect(open('802', 'B03/B01')).rejects.toThrow('手牌B01已在房间805')
  await expect(open('802', 'Z99')).rejects.toThrow('手牌Z99不存在')
  expect(JSON.stringify([world.rooms, world.handTags])).toBe(before)
})

test.each([
  ['802', 2, true],
  ['802', 4, true],
  ['806', 0, true],
  ['807', 0, true],
  ['802', 1, false],
  ['801', 0, false],
  ['808', 2, false],
  ['905', 0, false],
])('room %s is set to %i: %s', async (code, status, allowed) => {
  const { does, room } = floorOf()
  const { status: former } = room(code)
  const set = does('POST /api/staffApplet/room/updateRoomStatus', {
    id: room(code).id,
    status,
    maintenanceRemark: '灯坏了',
  })
  if (allowed) await set
  else await expect(set).rejects.toThrow()
  expect(room(code).status).toBe(allowed ? status : former)
})

it('lets tags in and out, and moves guests with all that is theirs', async () => {
  const { does, room, info, frames } = floorOf()
  const free = await does('POST /api/staffApplet/room/getFreeHand')
  const handCode = free[0]!.handCode
  await does('GET /api/staffApplet/room/handInRoom', { handCodeString: handCode, roomId: room('803').id })
  const former = await info('803')
  expect(former.handList).toHaveLength(3)

  const move = (newRoomCode: string) =>
    does('POST /api/staffApplet/room/changeRoom', { oldRoomId: room('803').id, newRoomCode })
  await expect(move('')).rejects.toThrow('房间不存在')
  await expect(move('804')).rejects.toThrow('房间804不是空闲房')
  frames.length = 0
  await move('805')
  const { roomId } = await info('805')
  expect(await info('805')).toEqual({ ...former, roomId, roomCode: '805' })
  expect(room('803')).toMatchObject({ status: 2, guests: 0, openStaffId: undefined })
  const told = frames.find(({ code }) => code === frameCodes.techniciansChanged)!.data.groupList
  expect(new Set(told.map(({ companeStaff }) => companeStaff.companeRoom!.roomCode))).toEqual(
    new Set(['805']),
  )
  expect(frames.filter(({ code }) => code === frameCodes.roomChanged).map(({ data }) => data.code)).toEqual([
    '803',
    '805',
  ])

  await does('GET /api/staffApplet/room/handOutRoom', { handCodeString: handCode })
  expect((await info('805')).handList).toHaveLength(2)
  await expect(
    does('POST /api/staffApplet/room/changeRoom', { oldRoomId: room('911').id, newRoomCode: '802' }),
  ).rejects.toThrow('计费中')
})

it('lets nobody leave before they have paid', async () => {
  const { does, room, info, pay, frames } = floorOf()
  const leave = (code: string) => does('POST /api/staffApplet/room/checkOutBatchRoom', { ids: room(code).id })
  const before = await info('905')
  await expect(leave('905')).rejects.toMatchObject({ errCode: errCodes.unpaidBill })
  expect(await info('905')).toEqual(before)
  await expect(leave('801')).rejects.toThrow('未报钟')

  pay('905')
  await leave('905')
  expect(frames.at(-1)!.data).toMatchObject({
    code: '905',
    status: '2',
    handList: [],
    staffList: [],
    paidMoney: 0,
    roomNumber: 0,
  })
  await expect(leave('905')).rejects.toThrow('没有客人')
})

it('ends what still runs for guests who leave', async () => {
  const { does, room, world, pay, queue } = floorOf()
  const running = world.clocks.filter((one) => one.roomId === room('803').id)
  pay('803')
  const served = running.map(({ staffId }) => staffId)
  await does('POST /api/staffApplet/room/checkOutBatchRoom', { ids: room('803').id })
  expect((await queue()).slice(-2).map(({ id, status }) => [served.includes(Number(id)), status])).toEqual([
    [true, '0'],
    [true, '0'],
  ])
})

type Does = ReturnType<typeof floorOf>['does']
const ids = [11016]
const handCodeList = 'A01'

test.each([
  [
    'rooms',
    (does: Does) => does('POST /api/staffApplet/room/updateBatchStatus', { ids, isOpen: true }),
    (does: Does) => does('POST /api/staffApplet/room/updateBatchStatus', { ids, isOpen: false }),
    (does: Does) => does('POST /api/staffApplet/room/updateBatchStatusManMade', { ids }),
  ],
  [
    'tags',
    (does: Does) => does('GET /api/staffApplet/room/lockHands', { handCodeList }),
    (does: Does) => does('GET /api/staffApplet/room/unlockHands', { handCodeList }),
    (does: Does) => does('GET /api/staffApplet/room/unlockHandsManMade', { handCodeList }),
  ],
])(
  'a checkout holds its %s until it lets go, or somebody frees them by hand',
  async (_, lock, free, freeByHand) => {
    const { as, room, info } = floorOf()
    const [first, other] = [as(people.all.phone), as(people.both.phone)]
    const isOpen = async () => (await info('904')).isOpen
    expect(room('904').id).toBe(ids[0])
    await freeByHand(first)
    await first('GET /api/staffApplet/room/unlockHandsManMade', { handCodeList })
    expect(await isOpen()).toBe(0)

    await lock(first)
    await lock(first)
    await expect(lock(other)).rejects.toThrow('正在由他人结账')
    await expect(other('GET /api/staffApplet/room/handOutRoom', { handCodeString: 'A01' })).rejects.toThrow(
      '正在结账',
    )
    await free(other)
    expect(await isOpen()).toBe(1)
    await free(first)
    await free(first)
    expect(await isOpen()).toBe(0)

    await lock(first)
    await freeByHand(other)
    await lock(other)
    await free(first)
    expect(await isOpen()).toBe(1)
  },
)

it('refuses whoever has no right, and rooms of another store', async () => {
  const { as, room } = floorOf()
  const wish = { roomId: room('802').id }
  await expect(as(people.none.phone)('POST /api/staffApplet/room/openRoom', wish)).rejects.toThrow('没有权限')
  await expect(as(people.technician.phone)('POST /api/staffApplet/room/openRoom', wish)).rejects.toThrow()
  const elsewhere = as(people.all.phone)
  await expect(elsewhere('POST /api/staffApplet/room/openRoom', wish, 12)).rejects.toThrow('房间不存在')
  await expect(
    as(people.owner.phone)('POST /api/homeApplet/room/getRoomInfo', { ...wish, storeId: 99 }),
  ).rejects.toThrow('没有该门店的权限')
  await expect(
    as(people.owner.phone)('POST /api/homeApplet/room/getRoomInfo', { ...wish, storeId: 11 }),
  ).resolves.toMatchObject({ roomCode: '802' })
})

it('books a free room, changes the booking and cancels it', async () => {
  const { does, room, time, staff, frames } = floorOf()
  const order = (minutes: number) => ({
    roomId: room('802').id,
    endTime: time.text(time.now() + minutes * MINUTE),
    saleId: staff('912').id,
  })
  await does('POST /api/staffApplet/reservationRoom/create', order(40))
  await expect(does('POST /api/staffApplet/reservationRoom/create', order(40))).rejects.toThrow('不是空闲房')
  await expect(
    does('POST /api/staffApplet/reservationRoom/updateReservationRoom', order(-1)),
  ).rejects.toThrow()
  await does('POST /api/staffApplet/reservationRoom/updateReservationRoom', order(60))
  expect(frames.at(-1)!.data).toMatchObject({
    status: '5',
    reservationRoomPO: { endTime: '2026-03-05 21:30', saleCode: '912' },
  })
  await does('POST /api/staffApplet/reservationRoom/cancelReservationRoom', { roomId: room('802').id })
  expect(frames.at(-1)!.data).toMatchObject({ status: '0', reservationRoomPO: null })
})

it('holds a room no longer than was agreed', async () => {
  const { backend, does, room, info, time, frames } = floorOf()
  const before = time.now()
  const reserved = async () =>
    (await does('POST /api/staffApplet/room/getHomeInfo', { ...everything, id: 5 })).map(({ code }) => code)
  expect(await reserved()).toEqual(['808', '912'])
  time.advance(25 * MINUTE)
  expect(await reserved()).toEqual(['808'])
  expect(await info('912')).toMatchObject({ status: 0, reservationRoomPO: null })
  tellWhatTimeChanged(backend, before)
  expect(
    frames.filter(({ code }) => code === frameCodes.roomChanged).map(({ data }) => [data.code, data.status]),
  ).toEqual([['912', '0']])
  await does('POST /api/staffApplet/room/changeRoom', { oldRoomId: room('803').id, newRoomCode: '912' })
  expect(await info('912')).toMatchObject({ status: 1, reservationRoomPO: null })
})

it('tells phones when billing by time has ended', () => {
  const { backend, room, time, frames } = floorOf()
  const { endsAt } = room('911').billing!
  time.set(endsAt + 1000)
  tellWhatTimeChanged(backend, endsAt - 1000)
  expect(frames.filter(({ code }) => code === frameCodes.roomChanged)).toMatchObject([
    { data: { code: '911', isCost: false } },
  ])
})

it('counts calls and rest from the clock', async () => {
  const { does, room, time, frames } = floorOf()
  await does('POST /api/staffApplet/call/callAttendant', { roomCode: '804' })
  time.advance(5 * MINUTE)
  await does('POST /api/staffApplet/room/updateGuestRest', { roomId: room('804').id, state: 1 })
  expect(frames.at(-1)!.data).toMatchObject({
    callNum: 1,
    isCallWaiter: 1,
    callTime: 5,
    guestRest: 1,
    date: 0,
  })
  time.advance(3 * MINUTE)
  await does('POST /api/staffApplet/call/handleByRoom', { roomId: room('804').id })
  expect(frames.at(-1)!.data).toMatchObject({ callNum: 0, date: 3 })
})
