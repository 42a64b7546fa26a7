/*
 * Drives the technician endpoints the way the phones and the front desk do. Nearly every check
 * starts from its own floor built by floorOf, sends requests through does or send, then reads the
 * result back from the queue, a room's info or the world behind them. Messages to phones gather in
 * frames, so some checks compare what was told with what a fresh load returns. Order matters
 * within a test: a service has to be dispatched before it can be reported, and reported before a
 * clock can be added.
 */
import { errCodes, same, sexes, type DispatchWish, type TechQueueEntry } from '@contract'
import { expect, it, test } from 'vitest'
import { MINUTE } from '../../core/time'
import { tellWhatTimeChanged } from '../changes'
import { floorOf } from '../../testing/floor'
import { people } from '../../seed/people'

type Floor = ReturnType<typeof floorOf>

const code = ({ code }: TechQueueEntry) => code
/**
 * Both conditions are needed, because a technician can be back at work and still take no turns in
 * one group's queue, which shows as isCompane '0'. Filtering keeps the queue's order, so the first
 * entry is whoever is next.
 */
const free = (list: TechQueueEntry[]) =>
  list.filter(({ status, isCompane }) => status === '0' && isCompane === '1')

/** The clock that a technician has now. */
const clockOf = async ({ queue }: Floor, cardNo: string) =>
  (await queue()).find((one) => one.code === cardNo)!.companeRoom!

/** What a technician's service looks like in their room. */
const served = async ({ info }: Floor, room: string) =>
  (await info(room)).staffListPOList.map(({ cardNo, clockType, serviceStatus, remainingTime }) =>
    [cardNo, clockType, serviceStatus, remainingTime].join(' '),
  )

/** Changes a technician's state as the front desk does. */
async function operate(floor: Floor, operation: string, cardNo: string) {
  const { does, staff } = floor
  const staffId = staff(cardNo).id
  // Looked up on demand rather than up front: a technician without a service has no companeRoom,
  // and reading its id would throw for operations such as suspending that need no clock.
  const clock = async () => (await clockOf(floor, cardNo)).id
  // Position 0 keeps the old place, 1 is the head and 2 the tail. Unless told otherwise, the
  // technician returns to every group where they have a seat, since the endpoint wants the groups
  // listed.
  const back = (position: number, rollPass = 0, groups = floor.groups) =>
    does('POST /api/staffApplet/room/cancelCircleCard', {
      staffId,
      position,
      rollPass,
      companeGroupList: groups.filter(({ seats }) => seats.includes(staffId)).map(({ id }) => id),
    })
  if (operation === 'end')
    return does('POST /api/staffApplet/room/downClock', { companeId: await clock(), appletType: 0 })
  if (operation === 'end and suspend')
    return does('POST /api/staffApplet/room/downClockSuspension', { companeId: await clock(), staffId })
  if (operation === 'give back') return does('POST /api/staffApplet/room/guestBackClock', { staffId })
  if (operation === 'suspend') return does('GET /api/staffApplet/room/circleCard', { staffId })
  if (operation === 'return') return back(0)
  if (operation === 'return to the head') return back(1)
  // Any operation not matched above ends here, so a misspelt name in a test would be carried out
  // as a return to the tail.
  return back(2)
}

// The first column holds an operation, the card number and optionally a second operation. Ending a
// service costs the technician their place, while giving it back doesn't. Suspending leaves them
// where they stand, so a plain return finds the same place again.
test.each([
  [['end', '06'], '0', 'tail'],
  [['end and suspend', '06'], '3', 'tail'],
  [['give back', '06'], '0', 'same'],
  [['suspend', '13'], '3', 'same'],
  [['suspend', '13', 'return'], '0', 'same'],
  [['suspend', '13', 'return to the head'], '0', 'head'],
  [['suspend', '13', 'return to the tail'], '0', 'tail'],
])('%j leads to state %s at the %s of the queue', async ([first, cardNo, second], status, place) => {
  const floor = floorOf()
  const before = await floor.queue()
  const { frames } = floor
  await operate(floor, first!, cardNo!)
  if (second) await operate(floor, second, cardNo!)
  const after = await floor.queue()
  const at = after.findIndex((one) => one.code === cardNo)
  // The queue keeps its length, so the tail is the last index of the old list. The middle of the
  // queue is covered by the index that the technician had before the operation.
  const seat = { head: 0, tail: before.length - 1, same: before.findIndex((one) => one.code === cardNo) }
  expect([after[at]!.status, at]).toEqual([status, seat[place as keyof typeof seat]])
  // With the moved technician taken out, both lists have to be equal: nobody else may change their
  // order, whatever place the technician went to.
  const others = (list: TechQueueEntry[]) => list.map(code).filter((one) => one !== cardNo)
  expect(others(after)).toEqual(others(before))
  // The last frame has to carry the index after the move, because phones put the technician there
  // without asking for the queue.
  expect(frames.at(-1)!.data.groupList[0]).toMatchObject({ seatIndex: at, companeStaff: { cardNo, status } })
})

it('tells phones enough to follow the queues without loading them again', async () => {
  const floor = floorOf()
  const { groups, queue, frames, does, room, send, pay } = floor
  const boards = new Map<number, TechQueueEntry[]>()
  for (const group of groups) boards.set(group.id, await queue(group))
  // Emptied in place, because the floor goes on adding to this same array. Frames from before the
  // boards were loaded would otherwise be replayed on top of a state that already contains them.
  frames.length = 0

  await send('805', { lunRoyaltyAll: 3 })
  await operate(floor, 'end', '06')
  await operate(floor, 'suspend', '17')
  await operate(floor, 'return to the head', '17')
  pay('803')
  await does('POST /api/staffApplet/room/checkOutBatchRoom', { ids: room('803').id })

  // Replays the frames in the order they were sent, as a phone would. A later frame may build on
  // the place that an earlier one gave, so the order can't be changed.
  for (const { groupId, seatIndex, companeStaff } of frames.flatMap(({ data }) => data.groupList ?? [])) {
    const board = boards.get(Number(groupId))!
    const at = board.findIndex(({ id }) => same(id, companeStaff.staffId))
    // Frames and queue entries name the same things differently: cardNo becomes code, name becomes
    // staffName and shifts becomes name. The rest is taken over as it is.
    const { staffId, cardNo, name, shifts, ...rest } = companeStaff
    const time = rest.companeRoom?.remainingTime ?? null
    // The technician is taken out before being put back, because seatIndex counts places in the
    // finished queue. With A, B, C and A going to index 2, removal leaves B, C and the insertion
    // gives B, C, A. Inserting first would end in B, A, C. The technician has to be on the board
    // already.
    board.splice(at, 1)
    board.splice(seatIndex, 0, { ...rest, id: staffId, code: cardNo, staffName: name, name: shifts, time })
  }
  // Compares just the fields that the operations above change, in queue order: who stands where,
  // their state, whether they take turns and the room they serve in.
  const look = (list: TechQueueEntry[]) =>
    list.map(({ code, status, isCompane, companeRoom }) => [code, status, isCompane, companeRoom?.roomCode])
  for (const group of groups) expect(look(boards.get(group.id)!)).toEqual(look(await queue(group)))
})

it('counts technicians as its lists and the forecast do', async () => {
  const { does, queue, groups } = floorOf()
  for (const group of groups) {
    const { statusList } = await does('POST /api/staffApplet/room/getStaffStateGroupCount', {
      groupId: group.id,
    })
    for (const { status, name } of statusList) {
      // The status of an entry in the count serves as the id of the list to load, so label and
      // list are bound to the same state.
      const list = await does('POST /api/staffApplet/room/getStaffListByGroupId', {
        id: status,
        groupId: group.id,
      })
      // A string given to toMatch is searched for literally, so the parentheses belong to the
      // label. They also keep a count of 1 from matching 11.
      expect(name).toMatch(`(${list.length})`)
    }
    const [forecast] = await does('POST /api/staffApplet/customerWait/getStaffLeaveGroup', {
      customerCount: 1,
      groupId: group.id,
    })
    // Three sources have to agree on who is free: the forecast, the queue filtered by free, and
    // the label of the count. A technician who is idle but takes no turns must be left out of all
    // of them.
    expect(forecast!.freeStaffCount).toBe(free(await queue(group)).length)
    expect(statusList.map(({ name }) => name)).toContain(`空闲(${forecast!.freeStaffCount})`)
  }
})

it('sends whoever is next in the queue, by sex', async () => {
  const floor = floorOf()
  const next = free(await floor.queue())
  const women = next.filter(({ sex }) => sex === '0')
  const men = next.filter(({ sex }) => sex === '1')
  // Asks for two women, one man and one of either sex. The wish by sex is served first and the
  // open place goes to the next one left. From a queue of W1, M1, M2, W2 that means W1, W2, M1 and
  // then M2.
  await floor.send('805', { lunRoyaltyWomen: 2, lunRoyaltyMan: 1, lunRoyaltyAll: 1 })
  const chosen = [...women.slice(0, 2), ...men.slice(0, 1)]
  const other = next.find((one) => !chosen.includes(one))!
  // The room lists them in the order they were chosen, not in queue order. A wish by number gives
  // them clockType 6, not yet started, with the full 60 minutes remaining.
  expect(await served(floor, '805')).toEqual([...chosen, other].map(({ code }) => `${code} 6 0 60`))
  expect((await floor.info('805')).status).toBe(1)
})

it('calls a technician on their phone', async () => {
  const { backend, staff, send } = floorOf()
  const heard: string[] = []
  // A message finds its phone in two steps, from the staff id to a client id and from there to the
  // connection, so both have to be registered before the dispatch. The connection is a stub with
  // just the two methods it needs here.
  backend.clientIds.set(String(staff('13').id), 'phone-13')
  backend.phones.add('phone-13', { send: (text: string) => heard.push(text), on: () => {} } as never)
  await send('805', { cardNo: '13', clockType: '1' })
  // Matching against an array checks its length too, so the phone must hear exactly one message.
  expect(heard.map((text) => JSON.parse(text).payload.data)).toMatchObject([
    { content: expect.stringContaining('805'), payload: { type: '100', storeId: 11 } },
  ])
})

it('says who is missing, and lets guests wait for them', async () => {
  const floor = floorOf()
  const { does, groups, room, send, world } = floor
  const men = free(await floor.queue()).filter(({ sex }) => sex === '1').length
  // Asks for one man more than are free, and by card number for 06, who is busy, and 13, who is
  // free. So the wish can be met in part at most.
  const wish: Partial<DispatchWish> = { lunRoyaltyMan: men + 1, cardNo: '06/13', clockType: '1' }
  const missing = await does('POST /api/staffApplet/room/checkDispatchTechnician', {
    ...wish,
    roomId: room('805').id,
    groupId: groups[0]!.id,
    itemId: groups[0]!.itemIds[0]!,
  })
  // A busy technician who was asked for by card number counts as missing under their own sex, so
  // the expected number of women depends on who 06 is in the seed.
  const busy = floor.staff('06').sex === sexes.female ? { woman: 1 } : { woman: 0 }
  expect(missing).toMatchObject({ ...busy, staffPOS: [{ cardNo: '06' }] })
  // The check before a dispatch is a question and must not book anything in the room.
  expect(world.clocks.some((one) => one.roomId === room('805').id)).toBe(false)

  const { msg } = await send('805', wish)
  expect(msg).toMatch(/^调派成功，\d位客人加入等待$/)
  // Filtering makes a new array but keeps the entries themselves, so doneAt, once set on an entry
  // in the world, can be read through this list further down.
  const waiting = world.waiting.filter((one) => one.roomId === room('805').id)
  expect(waiting[0]).toMatchObject({ staffId: floor.staff('06').id, clockType: 1 })
  expect(msg).toContain(`${waiting.length}位`)

  // Frees 06 first, so that they can be sent to the room whose guest waits for them. That dispatch
  // has to close the wait.
  await operate(floor, 'end', '06')
  await send('805', { cardNo: '06', clockType: '1' })
  expect(waiting[0]!.doneAt).toBeDefined()
})

// Card 99 doesn't exist, 18 is suspended and 20 is off shift. A card number needs a clockType, and
// '2' is kept for added clocks, which a dispatch can't create. The item has to be one that the
// chosen group offers, and an empty wish is no wish.
test.each([
  [{ cardNo: '99', clockType: '1' }, '没有工号为99的技师'],
  [{ cardNo: '18', clockType: '1' }, '技师18已停牌'],
  [{ cardNo: '20', clockType: '1' }, '技师20不在班'],
  [{ cardNo: '13' }, '请选择钟类型'],
  [{ cardNo: '13', clockType: '2' }, '不能加钟'],
  [{ itemId: 11804, lunRoyaltyAll: 1 }, '足疗组没有精油SPA'],
  [{}, '请选择调派至少一位技师'],
])('refuses the wish %j', async (wish, reason) => {
  const { send, room } = floorOf()
  await expect(send('805', wish)).rejects.toThrow(reason)
  // A refusal must come before any change, so the room has to be as vacant as it was.
  expect(room('805').status).toBe(0)
})

it('doesn’t send a second party into a room that somebody has just opened', async () => {
  const { send, info } = floorOf()
  // Type 2 opens a vacant room and type 1 adds to a room that has guests. Each is refused in the
  // other's situation, so of two people who open 805 at once the second is stopped and has to add
  // on purpose.
  await send('805', { lunRoyaltyAll: 1, type: 2 })
  await expect(send('805', { lunRoyaltyAll: 1, type: 2 })).rejects.toThrow('房间805不是空闲房')
  await expect(send('802', { lunRoyaltyAll: 1, type: 1 })).rejects.toThrow('房间802没有客人')
  await send('805', { lunRoyaltyAll: 1, type: 1 })
  expect((await info('805')).staffListPOList).toHaveLength(2)
})

it('books overtime only for clocks outside the rotation', async () => {
  const { send, info } = floorOf()
  // 20 is off shift and would be refused with clockType '1', but can be sent with '5'. Only then
  // does isOvertime count. For 13, with clockType '1', the flag is dropped without a refusal.
  await send('805', { cardNo: '20', clockType: '5', clockType1: '1', isOvertime: 1 })
  await send('802', { cardNo: '13', clockType: '1', isOvertime: 1 })
  expect((await info('805')).staffListPOList[0]).toMatchObject({
    clockType: '5',
    clockType1: '1',
    isOvertime: true,
  })
  expect((await info('802')).staffListPOList[0]).toMatchObject({ clockType: '1', isOvertime: false })
})

it('a service from its report to its end, with a clock added and given back', async () => {
  const floor = floorOf()
  const { does, send, info, time, groups } = floor
  const itemId = groups[0]!.itemIds[0]!
  await send('805', { cardNo: '13', clockType: '1' })
  // Kept from before the report, so that later calls still use the id of the first clock after
  // another has been added to it.
  const { id, roomId } = await clockOf(floor, '13')
  const add = (companeRoomId = id) =>
    does('POST /api/staffApplet/room/addClock', { companeRoomId, addClockNum: 1, itemId })
  // A clock can't be added to a service that hasn't been reported yet.
  await expect(add()).rejects.toMatchObject({ errCode: errCodes.operationRefused })

  const [tag] = await does('POST /api/staffApplet/room/getCurrentAndFreeHand', { roomId })
  const report = () => does('POST /api/staffApplet/room/upClock', { companeRoomId: id, ...tag })
  const settle = (isOpen: boolean) =>
    does('POST /api/staffApplet/room/updateBatchStatus', { ids: [roomId], isOpen })
  // While the room is being settled no service may start, as the bill would change under the
  // cashier's hands. Reopening the room lets the same report through.
  await settle(true)
  await expect(report()).rejects.toThrow('正在结账')
  await settle(false)
  await report()
  await expect(report()).rejects.toThrow('该技师已报钟')
  expect(await info('805')).toMatchObject({
    billMoney: 198,
    unsettledMoney: 198,
    leaveTime: 60,
    handList: [tag],
  })

  time.advance(50 * MINUTE)
  // After 50 of 60 minutes 10 remain. The added clock lasts 30 and starts when the first ends, so
  // it shows 10 + 30 = 40. Adding again to the first clock is refused because it already has a
  // successor.
  await add()
  await expect(add()).rejects.toThrow('该钟已有变动')
  expect(await served(floor, '805')).toEqual(['13 1 1 10', '13 2 1 40'])
  expect((await clockOf(floor, '13')).clockType).toBe('2')
  expect((await info('805')).billMoney).toBe(198 + 119)

  // Takes back the added clock and leaves the first running, so the first can be extended again
  // under the same id.
  await operate(floor, 'give back', '13')
  expect(await served(floor, '805')).toEqual(['13 1 1 10'])
  await add()
  time.advance(45 * MINUTE)
  // The service runs 60 + 30 = 90 minutes and 50 + 45 = 95 have passed, so leaveTime goes below
  // zero instead of stopping there.
  expect((await info('805')).leaveTime).toBe(-5)
  // Ends the clock that the queue shows now, which is the added one. The first has to end with it,
  // so ending it by its own id is refused below. The bill stays at 198 + 119 = 317.
  await operate(floor, 'end', '13')
  expect(await info('805')).toMatchObject({ status: 6, billMoney: 198 + 119, leaveTime: 0 })
  await expect(does('POST /api/staffApplet/room/downClock', { companeId: id })).rejects.toThrow('该钟已下钟')
})

it('adds no clock that would run into a booking', async () => {
  const floor = floorOf()
  // 08 is serving and booked at the same time, so two more clocks would reach into the booking.
  const { companeRoom } = (await floor.queue()).find(({ code }) => code === '08')!
  await expect(
    floor.does('POST /api/staffApplet/room/addClock', {
      companeRoomId: companeRoom!.id,
      addClockNum: 2,
      itemId: companeRoom!.itemId,
    }),
  ).rejects.toMatchObject({ errCode: errCodes.addClockRefused, message: expect.stringContaining('有预约') })
})

it('replaces a technician on the same clock', async () => {
  const floor = floorOf()
  const replaces = floor.as(people.both.phone)
  const clock = await clockOf(floor, '06')
  const [next] = free(await floor.queue())
  const replace = (companeRoomId: unknown, wish: Partial<DispatchWish>) =>
    replaces('POST /api/staffApplet/room/replaceStaff', {
      companeRoomId: companeRoomId as number,
      dispatchTechnicianRO: wish as DispatchWish,
    })
  // A replacement stands for exactly one technician: an empty wish and a wish for two are both
  // turned down before anything changes.
  await expect(replace(clock.id, {})).rejects.toThrow('请选择一位技师')
  await expect(replace(clock.id, { lunRoyaltyAll: 2 })).rejects.toThrow('只能更换为一位技师')
  await replace(clock.id, { lunRoyaltyAll: 1 })
  // The seller of the service stays the same.
  const { id, roomCode, saleId } = clock
  expect(await clockOf(floor, next!.code)).toMatchObject({ id, roomCode, saleId })
  // The technician who was replaced comes first among the free ones, so they don't lose their turn
  // by it.
  expect(free(await floor.queue())[0]!.code).toBe('06')

  // The service of 07 has an added clock, which has to be given back before anyone can take over.
  const added = await clockOf(floor, '07')
  await expect(replace(added.id, { lunRoyaltyAll: 1 })).rejects.toThrow('请先退掉加钟项目')
})

it('changes item and room, unless somebody else was faster', async () => {
  const floor = floorOf()
  const { does, staff, groups } = floor
  const { id, itemId } = await clockOf(floor, '06')
  // Sends the item that the caller believes is booked along with the new one. When the same
  // request comes twice, the second no longer matches the booked item and is refused instead of
  // overwriting a change.
  const change = () =>
    does('POST /api/staffApplet/room/staffChangeItem', {
      companeRoomId: id,
      itemId,
      changeItemId: groups[0]!.itemIds[1]!,
    })
  await change()
  await expect(change()).rejects.toThrow('项目已被更换')
  expect(await clockOf(floor, '06')).toMatchObject({ itemName: '草本足疗', remainingTime: 13 })

  // Names the room that the technician is believed to be in, for the same reason. Once 06 is in
  // 802, a move out of 901 is out of date.
  const move = (changeRoomCode: string) =>
    does('POST /api/staffApplet/room/staffChangeRoom', {
      oldRoomCode: '901',
      changeRoomCode,
      staffId: staff('06').id,
    })
  await expect(move('806')).rejects.toThrow('没有客人')
  await move('802')
  await expect(move('805')).rejects.toThrow('技师已不在该房间')
  expect([
    (await floor.info('802')).staffListPOList,
    (await floor.info('901')).staffListPOList,
  ]).toMatchObject([[{ cardNo: '06' }], []])
})

it('moves a guest’s tag, and whoever serves them', async () => {
  const floor = floorOf()
  // The tag ties the guest to the service: moving the tag from 811 to 805 takes 08 along and
  // leaves 09, who serves another guest, where they are.
  const { handCode } = await clockOf(floor, '08')
  await floor.does('GET /api/staffApplet/room/handChangeRoom', { handCode: handCode!, changeRoomCode: '805' })
  expect(await floor.info('805')).toMatchObject({
    handList: [{ handCode }],
    staffListPOList: [{ cardNo: '08' }],
  })
  expect((await floor.info('811')).staffListPOList.map(({ cardNo }) => cardNo)).toEqual(['09'])
})

it('tells the boards of the room that a service leaves, though its guest was elsewhere', async () => {
  const floor = floorOf()
  const handCode = (await clockOf(floor, '08')).handCode!
  const roomId = floor.room('804').id
  // Takes the tag out of its room and into 804 while the service of 08 stays listed in 811. The
  // last move then pulls the service to 805, and 811 has to be told although the tag came from
  // 804.
  await floor.does('GET /api/staffApplet/room/handOutRoom', { handCodeString: handCode })
  await floor.does('GET /api/staffApplet/room/handInRoom', { handCodeString: handCode, roomId })
  await floor.does('GET /api/staffApplet/room/handChangeRoom', { handCode, changeRoomCode: '805' })
  const { data } = floor.frames.findLast((frame) => frame.data.code === '811')!
  expect(data.staffList!.map(({ cardNo }) => cardNo)).toEqual(['09'])
})

it('lets technicians run their own clock, and nobody else’s', async () => {
  const floor = floorOf()
  const own = floor.as(people.technician.phone)
  const end = async (cardNo: string) =>
    own('POST /api/staffApplet/room/downClock', {
      companeId: (await clockOf(floor, cardNo)).id,
      appletType: 1,
    })
  await expect(end('06')).rejects.toThrow('没有权限')
  const { id: companeRoomId, itemId } = await clockOf(floor, '08')
  // With the store's setting off, technicians can't change the item of even their own clock. The
  // request carries the appletType that the front desk sends, and is refused all the same.
  floor.world.storeOf(11).settings.staffClockIsChangeItem = 0
  const change = { companeRoomId, itemId, changeItemId: floor.groups[0]!.itemIds[1]!, appletType: 0 }
  await expect(own('POST /api/staffApplet/room/staffChangeItem', change)).rejects.toThrow('门店不允许')
  // Ending their own clock is allowed, and 08 goes to the tail of the queue like anyone whose
  // service has ended.
  await end('08')
  expect((await floor.queue()).at(-1)!.code).toBe('08')
})

it('a booked technician is free once the booking is cancelled', async () => {
  const floor = floorOf()
  const booked = (await floor.queue()).find(({ status }) => status === '2')!
  await floor.does('POST /api/staffApplet/room/staffCancelReservation', { staffId: booked.id })
  expect((await floor.queue()).find(({ id }) => id === booked.id)!.status).toBe('0')
})

it('phones hear when a booking lets its technician go', async () => {
  const { backend, queue, time, frames } = floorOf()
  const booked = (await queue()).find(({ status }) => status === '2')!
  const before = time.now()
  time.advance(45 * MINUTE)
  // Compares the state at an earlier time with the present one and tells phones the difference. It
  // returns the time it looked at, which the next call takes as its start.
  const now = tellWhatTimeChanged(backend, before)
  const moves = frames.at(-1)!.data.groupList
  expect(moves.find(({ companeStaff }) => companeStaff.staffId === booked.id)!.companeStaff).toMatchObject({
    status: '0',
    isPreReservation: 0,
  })
  const told = frames.length
  // No time has passed since the last look, so nothing may be sent.
  tellWhatTimeChanged(backend, now)
  expect(frames).toHaveLength(told)
})

it('a technician who returns to some queues takes no turns in the others', async () => {
  const { does, staff, queue, groups } = floorOf()
  const staffId = staff('13').id
  await does('GET /api/staffApplet/room/circleCard', { staffId })
  const { companeGroupDTOS } = await does('GET /api/staffApplet/room/getCreateInfo', { staffId })
  const back = (companeGroupList: (number | string)[]) =>
    does('POST /api/staffApplet/room/cancelCircleCard', {
      staffId,
      position: 0,
      rollPass: 2,
      companeGroupList,
    })
  // At least one group is needed, and it has to be one of the technician's own. Both refusals
  // leave them suspended, so the return that follows still applies.
  await expect(back([])).rejects.toThrow('请选择技师的排钟分组')
  await expect(back([groups[2]!.id])).rejects.toThrow('请选择技师的排钟分组')
  await back([companeGroupDTOS[0]!.groupId])
  const takesTurns = async (at: number) =>
    (await queue(groups[at])).find(({ id }) => id === staffId)!.isCompane
  // The technician belongs to two groups and returned to the first. They stay listed in the second
  // queue, but with isCompane '0' no turn there reaches them.
  expect([companeGroupDTOS.length, await takesTurns(0), await takesTurns(1)]).toEqual([2, '1', '0'])
  expect(
    await does('GET /api/staffApplet/room/getDetail', { staffId, groupId: groups[0]!.id }),
  ).toMatchObject({
    lunguo: 2,
  })
})

it('says of a busy technician what their tile says: that they are booked', async () => {
  const { does, queue, groups } = floorOf()
  expect((await queue()).find(({ code }) => code === '08')).toMatchObject({
    status: '1',
    isPreReservation: 1,
  })
  const { id: groupId, itemIds } = groups[0]!
  const wish = { groupId, itemId: itemIds[0]!, cardNo: '08/06', clockType: '1' }
  // Both are busy, yet only 08 is booked as well. The answers come in the order of the card
  // numbers in the wish.
  expect((await does('POST /api/staffApplet/room/checkDispatchTechnician', wish)).staffPOS).toMatchObject([
    { cardNo: '08', isPreReservation: 1 },
    { cardNo: '06', isPreReservation: 0 },
  ])
})

it('lets a party that is larger than its group wait for further rounds', async () => {
  const { does, groups, staff, world } = floorOf()
  // Guests who already wait would claim technicians ahead of the party and shift the times
  // expected below.
  world.waiting = []
  // One is free, the other in 37 minutes; the shortest service takes 30.
  groups[2]!.seats = [staff('13').id, staff('08').id]
  const waitOf = async (customerCount: number) =>
    (await does('POST /api/staffApplet/customerWait/getStaffLeaveGroup', { customerCount }))[2]!.preStaffMin
  // One technician can start at 0, 30 and 60 minutes, the other at 37 and 67. Sorted, that gives
  // 0, 30, 37, 60, 67, and a party waits for the start of its last guest. A group without seats
  // can't promise a time, hence null.
  expect(await Promise.all([1, 2, 3, 4, 5].map(waitOf))).toEqual([0, 30, 37, 60, 67])
  groups[2]!.seats = []
  expect(await waitOf(1)).toBeNull()
})

it('gives no seat to a technician who helped out in another group', async () => {
  const floor = floorOf(12)
  const { does, send, groups } = floor
  const { id: groupId, itemIds, seats } = groups[2]!
  await send('805', { groupId, itemId: itemIds[0]!, cardNo: '13', clockType: '1' })
  await does('POST /api/staffApplet/room/upClock', { companeRoomId: (await clockOf(floor, '13')).id })
  await operate(floor, 'end', '13')
  expect(groups[2]!.seats).toEqual(seats)
  // Needed besides the comparison above: seats may be the very array that the group holds, and a
  // seat added in place would then show up on both sides.
  expect(seats).not.toContain(floor.staff('13').id)
})
