import { describe, expect, it } from 'vitest'
import { floorOf, MINUTE } from '../../testing/floor'
import { people } from '../../seed/people'

const CLEAR = 'POST /api/staffApplet/room/clearRoom'
const LINK = 'POST /api/staffApplet/room/settingLinkRoom'

describe('cleaning', () => {
  const tonight = { startTime: '2026-03-05 20:29:00', endTime: '2026-03-06 05:59:59' }

  it('earns for whoever ends it, and nothing for a room set free on the board', async () => {
    const { does, as, room, time } = floorOf()
    const technician = as(people.technician.phone)
    await does(CLEAR, { roomId: room('806').id })
    time.advance(7 * MINUTE)
    await technician(CLEAR, { roomId: room('806').id })
    await expect(technician(CLEAR, { roomId: room('806').id })).rejects.toThrow('不需要打扫')
    await does('POST /api/staffApplet/room/updateRoomStatus', { id: room('902').id, status: 0 })

    const { list } = await technician('POST /api/staffApplet/room/getRoomCleanInfoList', tonight)
    expect(list[0]).toMatchObject({
      roomCode: '806',
      startTime: expect.stringContaining('20:30'),
      endTime: expect.stringContaining('20:37'),
    })
    const own = await does('POST /api/staffApplet/room/getRoomCleanInfoList', tonight)
    expect(own.list.map(({ roomCode }) => roomCode)).not.toContain('902')
    await expect(as(people.none.phone)(CLEAR, { roomId: room('910').id })).rejects.toThrow('没有权限')
  })

  it('sums up the cleanings that it lists, of which the past has some for whoever can open the page', async () => {
    const { as } = floorOf()
    const february = { startTime: '2026-02-01 06:00:00', endTime: '2026-03-01 05:59:59' }
    for (const { phone } of [people.all, people.technician]) {
      const { list } = await as(phone)('POST /api/staffApplet/room/getRoomCleanInfoList', february)
      expect(list.length).toBeGreaterThan(10)
      expect(await as(phone)('POST /api/staffApplet/room/getRoomCleanSummaryInfo', february)).toEqual({
        roomNum: list.length,
        countCommission: list.length * 5,
        bedNum: list.reduce((beds, { bedNumber }) => beds + bedNumber, 0),
      })
    }
  })
})

describe('joined rooms', () => {
  function joining() {
    const floor = floorOf(12)
    const link = (type: 0 | 1, ...codes: string[]) =>
      floor.does(LINK, { type, roomId: codes.map((code) => floor.room(code).id).join() })
    const groups = async () =>
      (await floor.does('POST /api/staffApplet/room/getLinkRoomList')).map(({ roomCode }) => roomCode)
    return { ...floor, link, groups }
  }

  it('join whole groups only, of rooms that have guests and aren’t being settled', async () => {
    const { link, groups, does } = joining()
    await expect(link(0, '804', '907')).rejects.toThrow('联房已变化')
    await expect(link(0, '804', '805')).rejects.toThrow('没有客人')
    await expect(link(0, '804', '904')).rejects.toThrow('正在结账')
    await expect(link(0, '804', '804')).rejects.toThrow('必须多个')
    await link(0, '804', '907', '908')
    expect(await groups()).toEqual(['804,907,908'])
    const single = await does('POST /api/staffApplet/room/getRoomForGuest')
    expect(single.map(({ roomCode }) => roomCode)).not.toContain('804')
    await expect(link(1, '907', '908')).rejects.toThrow('联房已变化')
  })

  it('show each other’s members, which can be unbound from either', async () => {
    const { link, does, room } = joining()
    await link(0, '804', '905')
    const members = () =>
      does('POST /api/staffApplet/member/getBindMemberList', { roomIdList: [room('905').id] })
    const [member] = await members()
    await does('POST /api/staffApplet/member/deleteBindMember', {
      memberUserId: member!.id,
      roomId: room('804').id,
    })
    expect(await members()).toEqual([])
  })

  it('keep guests who change their room, and tell every room of the group', async () => {
    const { does, room, frames, groups } = joining()
    await does('POST /api/staffApplet/room/changeRoom', { oldRoomId: room('908').id, newRoomCode: '805' })
    expect(await groups()).toEqual(['805,907'])
    expect(frames.find(({ data }) => data.code === '907')?.data.guestRoomVO).toMatchObject({
      roomCode: '805',
    })
  })
})

it('answers a remark for every room, and lists the calls that a tile counts', async () => {
  const { does, frames } = floorOf()
  expect(await does('POST /api/staffApplet/room/getRoomRemark', { roomCodes: '801,807' })).toMatchObject([
    { roomCode: '801', remark: '' },
    { roomCode: '807', remark: '空调漏水' },
  ])
  await does('POST /api/staffApplet/call/callAttendant', { roomCode: '811' })
  const open = async () =>
    (await does('POST /api/staffApplet/call/page', { offset: 1, size: 100, status: 0, roomCode: '811' })).list
  const [first, second] = await open()
  await does('POST /api/staffApplet/call/handle', { ids: [first!.id] })
  expect(await open()).toEqual([second])
  expect(frames.at(-1)!.data).toMatchObject({ code: '811', callNum: 1 })
})
