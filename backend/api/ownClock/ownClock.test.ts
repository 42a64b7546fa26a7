/*
 * Calls the endpoints as technician 08 does from her phone and checks what she reads, what her
 * phone offers first and which messages reach it. `hers` builds a fresh floor for each test and
 * watches the backend's pushes. A test then changes the floor, through her own calls with `own` or
 * through the floor's helpers `does` and `send`, and compares her answers with the world, the
 * queue or the messages. Since the clock is looked up anew at each call, the small helpers below
 * must run while she still has one if they name it.
 */
import { clockOps, clockTypes, handStates, lineTypes } from '@contract'
import { describe, expect, it, vi } from 'vitest'
import { floorOf, MINUTE } from '../../testing/floor'
import { ownClockRight } from '../../rules/rights'
import { people } from '../../seed/people'
import { clockOf } from '../../world/derive'

const ROOM = '/api/staffApplet/room'

/** The store as technician 08 sees it. She serves in 811, and is booked for later. */
function hers() {
  const floor = floorOf()
  const own = floor.as(people.technician.phone)
  const staffId = floor.staff('08').id
  // A spy still calls the real method, so pushes work as usual and are only recorded. It is set up
  // before the test acts, so that no message of the test is missed.
  const push = vi.spyOn(floor.backend, 'push')
  return {
    ...floor,
    own,
    staffId,
    // A function and not a value, because extending replaces the clock that operations need. The
    // `!` holds only while she has a clock: after `end` there is none until she is sent or
    // arranged again.
    clock: () => clockOf(floor.world, staffId)!,
    state: () => own(`GET ${ROOM}/getStaffInfo`),
    unbook: () => (floor.world.reservations = []),
    /** The messages that her phone has got since the last call. */
    heard: () =>
      push.mock.calls
        .splice(0)
        .filter(([phone]) => phone === people.technician.phone)
        .map(([, , content, { type }]) => `${type} ${content}`),
  }
}
type Hers = ReturnType<typeof hers>

/**
 * Adds one more clock of the same item to the clock that is running, so the item's price and
 * minutes come from the floor and not from the test.
 */
const extend = ({ does, clock }: Hers) =>
  does(`POST ${ROOM}/addClock`, { companeRoomId: clock().id, itemId: clock().itemId, addClockNum: 1 })
const end = ({ does, clock }: Hers) => does(`POST ${ROOM}/downClock`, { companeId: clock().id })
/**
 * Names the technician and not the clock, so after `extend` the endpoint itself finds which clock
 * to give back: the added one goes first.
 */
const giveBack = ({ does, staffId }: Hers) => does(`POST ${ROOM}/guestBackClock`, { staffId })
const sendTo = ({ send }: Hers, code: string) => send(code, { cardNo: '08', clockType: '1' })

describe('the own state', () => {
  // The first clock starts at 20:07 and the added one lasts 30 minutes up to 21:37. Start and
  // creation time must come from the first clock, while price, round and end come from the added
  // one. The 67 minutes to go put the floor's time at 20:30.
  it('has an extended service begin with its first clock and end with its last', async () => {
    const floor = hers()
    floor.unbook()
    await extend(floor)
    expect((await floor.state()).lineUpPO).toMatchObject({
      status: 1,
      clockType: '加钟',
      price: 119,
      round: 30,
      time: 67,
      serviceStartTime: expect.stringContaining('2026-03-05 20:07'),
      serviceEndTime: expect.stringContaining('2026-03-05 21:37'),
      companeRoom: { id: floor.clock().id, clockType: '2', createTime: expect.stringContaining(' 20:04') },
    })
  })

  it('counts down the hold of a booking', async () => {
    const floor = hers()
    await end(floor)
    // The floor's 20:30 becomes 21:35, and from there it is 45 minutes to 22:20. As `toEqual`
    // allows no further fields, this also shows that nothing of the ended service is left in the
    // state.
    floor.time.advance(65 * MINUTE)
    // Her guests have booked for 22:00, and she is held for them until 20 minutes later.
    expect((await floor.state()).lineUpPO).toEqual({ status: 2, workStatus: 1, isCompane: 1, time: 45 })
  })

  it('agrees with the board and with the lists of waits and bookings', async () => {
    const floor = hers()
    const { own, staffId } = floor
    // Ending her clock puts her at the end of the queue, which is why the last row below is hers.
    // Comparing the card number with that row's code confirms it.
    await end(floor)
    const queue = await floor.queue()
    const { lun, dian, jia, yue } = queue.at(-1)!
    const { staffPO, groupInfoPOList } = await floor.state()
    expect(staffPO).toMatchObject({ cardNo: queue.at(-1)!.code, lun, dian, jia, yue })
    // Positions count from 1, so the last place equals the length of the queue.
    expect(groupInfoPOList).toEqual([{ groupName: '足疗组', position: queue.length }])
    expect(await own('GET /api/homepageInfo/getStaffCompaneSort')).toMatchObject([{ sort: queue.length }])

    const waits = await own('POST /api/staffApplet/customerWait/getStaffWait')
    const { list } = await own('POST /api/staffApplet/reservation/page', { status: 0, staffId })
    expect([waits.length, list.length]).toEqual([1, 2])
    // The two counts are computed by endpoints of their own and have to agree with the lengths of
    // the lists above.
    expect(await own('GET /api/staffApplet/customerWait/getStaffWaitCount')).toBe(1)
    expect(await own('GET /api/staffApplet/reservation/getStaffReservationCount')).toBe(2)
  })
})

describe('what a hasty tap takes', () => {
  // The code of the first tag offered for a room, which is the one a hasty tap takes.
  const firstTag = async ({ own, room }: Hers, code: string) =>
    (await own(`POST ${ROOM}/getCurrentAndFreeHand`, { roomId: room(code).id }))[0]!.handCode
  const tagOf = ({ world }: Hers, id?: number) => world.handTags.find((tag) => tag.id === id)!

  it('is never the tag of a guest whom somebody else serves', async () => {
    const floor = hers()
    await end(floor)
    const { handList, staffListPOList } = await floor.info('911')
    // Checks the premise first: the room's first tag belongs to a guest who is being served.
    // Otherwise the next line could pass without any tag having been skipped.
    expect(staffListPOList[0]!.handCode).toBe(handList[0]!.handCode)
    expect(await firstTag(floor, '911')).toBe(handList[1]!.handCode)
  })

  it('is a free tag where all guests of the room are served, and never that of a guest elsewhere', async () => {
    const floor = hers()
    await end(floor)
    const offered = await floor.own(`POST ${ROOM}/getCurrentAndFreeHand`, { roomId: floor.room('901').id })
    // The room's first tag is the served one here, so a plain list of the room's tags would offer
    // it first. A free tag must come before it, and the guest from elsewhere must come last.
    const [served] = (await floor.info('901')).handList
    expect(tagOf(floor, Number(offered[0]!.id)).status).toBe(handStates.free)
    // B30 waits in the hall.
    expect(offered.slice(-2).map(({ handCode }) => handCode)).toEqual([served!.handCode, 'B30'])
  })

  it('is the tag that her clock was arranged for', async () => {
    const floor = hers()
    await end(floor)
    // The second tag of the room is chosen on purpose: if the arrangement were ignored, the first
    // one could be offered and the test would notice.
    const tag = tagOf(floor, Number((await floor.info('804')).handList[1]!.id))
    const line = { itemType: lineTypes.service, itemId: floor.groups[0]!.itemIds[0]!, number: 1 }
    const arranged = { isDispatch: '1', technicianId: floor.staffId, clockType: String(clockTypes.rotation) }
    const createList = [{ ...line, ...arranged, roomId: tag.roomId, handId: tag.id }]
    await floor.own(`POST ${ROOM}/batchCreate`, { createList } as never)
    expect(await firstTag(floor, '804')).toBe(tag.code)
    // Only the end of the old clock is told. She arranged the new one herself, and her phone gets
    // no message about that.
    expect(floor.heard()).toEqual(['300 811房间的经典足疗已下钟'])
  })

  it('is the item and the room of her clock', async () => {
    const { own, clock, staffId, groups } = hers()
    // Changes the item directly in the world to one that isn't first in the group. It has to move
    // to the front, while the other two keep their order because the sort is stable.
    clock().itemId = groups[0]!.itemIds[2]!
    const items = await own(`GET ${ROOM}/getItemByGroupStaff`, { staffId })
    expect(items.map(({ name }) => name)).toEqual(['中式推拿', '经典足疗', '草本足疗'])
    expect((await own('POST /api/staffAppletCommon/getRoomList'))[0]!.roomCode).toBe('811')
  })
})

it('asks for the right that belongs to each operation', async () => {
  const { own, staff, staffId, clock, world } = hers()
  // Withholds two rights only, for suspending and for replacing a tag. The end of the clock
  // further down must still work, which shows that each operation asks for its own right.
  staff('08').withheld = [clockOps.suspend, clockOps.replaceTag].map(ownClockRight)
  const replacing = { companeRoomId: clock().id, staffId, newHandId: world.handTags.at(-1)!.id }
  await expect(own('POST /api/staff/replaceHand', replacing)).rejects.toThrow('没有权限')
  await own(`POST ${ROOM}/downClock`, { companeId: clock().id })
  await expect(own(`GET ${ROOM}/circleCard`, { staffId })).rejects.toThrow('没有权限')
})

describe('a technician is told', () => {
  const service = '811房间的经典足疗'
  // Each row holds a title, what happens, and the messages expected on her phone. An expected text
  // starts with the type that was given to the push, followed by its content.
  it.each<[string, (floor: Hers) => Promise<unknown>, string[]]>([
    ['of a clock that is given back', giveBack, [`300 ${service}已退钟`]],
    [
      'of a clock that is added and given back',
      (floor) => extend(floor).then(() => giveBack(floor)),
      [`200 ${service}已加钟`, `200 ${service}已退掉一个加钟`],
    ],
    [
      'of a replacement',
      ({ does, clock }) =>
        does(`POST ${ROOM}/replaceStaff`, {
          companeRoomId: clock().id,
          dispatchTechnicianRO: { lunRoyaltyAll: 1 } as never,
        }),
      [`300 ${service}已更换技师`],
    ],
    [
      'that her guests have moved',
      ({ does, staffId }) =>
        does(`POST ${ROOM}/staffChangeRoom`, { staffId, oldRoomCode: '811', changeRoomCode: '805' }),
      [`200 ${service}已换到805房间`],
    ],
    [
      'of a dispatch, once',
      (floor) => end(floor).then(() => sendTo(floor, '804')),
      [`300 ${service}已下钟`, '100 请到804房间，项目：经典足疗'],
    ],
    [
      'of a suspension',
      (floor) => end(floor).then(() => floor.does(`GET ${ROOM}/circleCard`, { staffId: floor.staffId })),
      [`300 ${service}已下钟`, '400 您已停牌'],
    ],
    [
      'nothing of what she does herself',
      ({ own, clock }) => own(`POST ${ROOM}/downClockSuspension`, { companeId: clock().id }),
      [],
    ],
    ['nothing of other clocks', ({ send }) => send('805', { lunRoyaltyAll: 1 }), []],
  ])('%s', async (_, happens, told) => {
    const floor = hers()
    // Bookings are cleared before anything happens, so that none of them plays a part in the
    // messages.
    floor.unbook()
    await happens(floor)
    // Compares the whole list in order, so a message too many, a repeated one or a wrong order
    // fails as well. Where a row ends her clock first, the message about that end is expected too.
    expect(floor.heard()).toEqual(told)
  })
})
