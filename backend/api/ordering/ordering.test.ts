/*
 * Tests orders and calls from the request to the stored lines, clocks and board frames, in stores
 * 11 and 12. shopOf extends a floor with helpers: goods and service build lines from catalogue
 * names and a room code, and order and call send them, as the default person unless another one's
 * asks is given. The builders spread rest last, so a test can replace any field, even with a
 * faulty value.
 */
import type { ConsumptionLine } from '@contract'
import { expect, it } from 'vitest'
import { floorOf } from '../../testing/floor'
import { people } from '../../seed/people'
import { ofStore } from '../../world'
import { clockOf, freeSeats } from '../../world/derive'

function shopOf(storeId = 11) {
  const floor = floorOf(storeId)
  const { world, store, room, does, groups, time } = floor
  // Searches within the store under test. A name that it doesn't have gives undefined, and the
  // test then stops at reading the id.
  const named = <T extends { name: string; storeId: number }>(list: T[], name: string) =>
    ofStore(list, store).find((one) => one.name === name)!
  /** A room, and in a hand-tag store its first tag. */
  const at = (code: string) => ({
    roomId: room(code).id,
    handId: world.handTags.find(({ roomId }) => roomId === room(code).id)?.id,
  })
  // Free at the start, so tests can send this technician to a room or check that no clock was
  // started.
  const freeTechnician = freeSeats(world, groups[0]!, time.now())[0]!
  return {
    ...floor,
    at,
    freeTechnician,
    goods: (name: string, code: string, rest = {}) => ({
      itemType: 2,
      itemId: named(world.goods, name).id,
      number: 1,
      ...at(code),
      ...rest,
    }),
    // Leaves out isDispatch, so the line is charged to the room and sends nobody, unless a test
    // adds the flag.
    service: (name: string, code: string, rest = {}) => ({
      itemType: 1,
      itemId: named(world.items, name).id,
      number: 1,
      technicianId: freeTechnician,
      clockType: 6,
      ...at(code),
      ...rest,
    }),
    order: (lines: object[], asks = does) =>
      asks('POST /api/staffApplet/room/batchCreate', { createList: lines as ConsumptionLine[] }),
    call: (code: string, wanted: Record<string, number>, asks = does) =>
      asks('POST /api/staffApplet/call/create', {
        roomId: room(code).id,
        callServiceList: Object.entries(wanted).map(([serviceName, count]) => ({
          serviceId: named(world.callServices, serviceName).id,
          serviceName,
          count,
        })),
      }),
  }
}

it.each([11, 12])(
  'store %i: prices by the catalogue, except at the day’s price, and tells the boards',
  async (id) => {
    const { order, goods, service, lines, info, frames, freeTechnician, world } = shopOf(id)
    // The prices 0.01 and 1 must be ignored in favour of the catalogue. Only 时令鲜果 is sold at the
    // day's price and takes the one that was sent. The same service costs 198 or 119 depending on
    // clockType, and an isDispatch of '0' must count as not arranged although the text is truthy.
    await order([
      goods('桂花糕', '804', { number: 3, price: 0.01 }),
      goods('时令鲜果', '804', { number: 2, price: '33.35' }),
      service('经典足疗', '804', { number: 2, price: 1, isWork: 2 }),
      service('经典足疗', '804', { clockType: 2, isDispatch: '0' }),
    ])
    expect(lines('804')).toMatchObject([
      { price: 16.8, number: 3 },
      { price: 33.35, number: 2 },
      { price: 198, number: 2, staffId: freeTechnician, overtime: true },
      { price: 119, number: 1, overtime: false },
    ])
    // 3 × 16.8 + 2 × 33.35 + 2 × 198 + 119 = 50.4 + 66.7 + 396 + 119 = 632.1.
    expect((await info('804')).unsettledMoney).toBe(632.1)
    expect(frames[0]!.data).toMatchObject({ code: '804', paidMoney: 632.1 })
    // The lines name the technician, but none was arranged, so no clock may run.
    expect(clockOf(world, freeTechnician)).toBeUndefined()
  },
)

it('books nothing of an order when one line of it can’t be', async () => {
  const { order, goods, service, at, world, staff, groups } = shopOf()
  // The whole world as text, so that any trace of a refused order shows, wherever it is.
  const before = JSON.stringify(world)
  const arranged = { isDispatch: 1 }
  const freeTag = world.handTags.find(({ storeId, status }) => storeId === 11 && !status)!
  // Somebody who sits in the first group but not in the second, and so can't be sent to do 精油SPA.
  const noSpa = groups[0]!.seats.find((id) => !groups[1]!.seats.includes(id))
  // The expected reason comes first, then the faulty lines. The last case needs two, as one
  // technician is sent to two rooms and neither line is wrong by itself.
  const cases: [string, ...object[]][] = [
    ['数量有误', goods('矿泉水', '804', { number: 0 })],
    ['数量有误', service('采耳', '804', { number: 1.5 })],
    ['商品时价有误', goods('时令鲜果', '804', { price: '-5.00' })],
    ['商品时价有误', goods('时令鲜果', '804', { price: '5.001' })],
    ['已下架', goods('竹纤维毛巾', '804')],
    ['项目不存在', goods('矿泉水', '804', { itemType: 1 })],
    ['商品不存在', goods('矿泉水', '804', { itemId: world.goods.at(-1)!.id })],
    ['正在结账', goods('矿泉水', '904')],
    ['请先选择一个手牌', goods('矿泉水', '804', { handId: null })],
    ['未发牌', goods('矿泉水', '804', { handId: freeTag.id })],
    ['已不在房间804', goods('矿泉水', '804', { handId: at('803').handId })],
    ['技师不存在', service('采耳', '804', { technicianId: staff('901').id })],
    ['正在上钟', service('经典足疗', '804', { ...arranged, technicianId: staff('08').id })],
    ['不能做精油SPA', service('精油SPA', '804', { ...arranged, technicianId: noSpa })],
    ['不能加钟', service('经典足疗', '804', { ...arranged, clockType: 2 })],
    ['只能安排一个钟', service('经典足疗', '804', { ...arranged, number: 2 })],
    ['不能同时安排两个钟', service('经典足疗', '804', arranged), service('草本足疗', '812', arranged)],
  ]
  // A valid line goes first. If lines were booked one by one, the tea would stay behind when the
  // next line fails, and the comparison below would notice.
  for (const [reason, ...faulty] of cases)
    await expect(order([goods('西湖龙井', '804'), ...faulty])).rejects.toThrow(reason)
  expect(JSON.stringify(world)).toBe(before)
})

it('puts nothing onto a room that is locked or empty, but a technician who is sent opens it', async () => {
  const { order, goods, service, info, lines, staff } = shopOf(12)
  await expect(order([goods('矿泉水', '904')])).rejects.toThrow('正在结账')
  // The same service is refused here and accepted below: without isDispatch it would be charged to
  // a room that has no guests, with it the technician opens the room.
  await expect(order([service('经典足疗', '805')])).rejects.toThrow('没有客人')
  await order([service('经典足疗', '805', { isDispatch: '1', clockType: '1', saleId: staff('07').id })])
  expect(await info('805')).toMatchObject({
    status: 1,
    staffListPOList: [{ serviceStatus: '0', clockType: '1', saleCardNo: '07' }],
  })
  // A clock is charged when its technician reports it, and not before.
  expect(lines('805')).toEqual([])
})

it('adds clocks to the service that runs for this guest', async () => {
  const { order, service, world, room, lines } = shopOf()
  // Two clocks in one room with different tags, that is, two guests to tell apart.
  const [running, other] = world.clocks.filter(({ roomId }) => roomId === room('803').id)
  const more = { isDispatch: 1, clockType: 2, number: 2, technicianId: running!.staffId }
  // The technician and room are right but the tag is the other guest's, so there is no service to
  // extend.
  await expect(order([service('经典足疗', '803', { ...more, handId: other!.handId })])).rejects.toThrow(
    '不能加钟',
  )
  // The room has lines from before, so only those after this count are checked.
  const former = lines('803').length
  await order([service('经典足疗', '803', { ...more, handId: running!.handId })])
  // A number of 2 gives two lines at 119, not one line with the number 2.
  const added = { price: 119, clockType: 2, handId: running!.handId }
  expect(lines('803').slice(former)).toMatchObject([added, added])
})

it('lets technicians order and call for their own guest, and arrange clocks for themselves', async () => {
  const { order, call, goods, service, as, world, room, staff, does } = shopOf()
  const technician = as(people.technician.phone)
  const own = clockOf(world, staff('08').id)!
  // Another tag in the technician's own room, which shows that sharing the room isn't enough for
  // an order.
  const neighbour = world.handTags.find(({ id, roomId }) => roomId === own.roomId && id !== own.handId)!
  expect(own.roomId).toBe(room('811').id)

  await order([goods('矿泉水', '811', { handId: own.handId })], technician)
  await call('811', { 冰块: 1 }, technician)
  // Functions, so that each request starts when its turn comes. The technician fails with a
  // neighbour's tag, in another room, when arranging a clock for a colleague and when calling from
  // elsewhere; the last two requests come from a person without rights.
  for (const refused of [
    () => order([goods('矿泉水', '811', { handId: neighbour.id })], technician),
    () => order([goods('矿泉水', '804')], technician),
    () => order([service('经典足疗', '804', { isDispatch: 1 })], technician),
    () => call('804', { 冰块: 1 }, technician),
    () => order([goods('矿泉水', '804')], as(people.none.phone)),
    () => call('804', { 冰块: 1 }, as(people.none.phone)),
  ])
    await expect(refused()).rejects.toThrow('没有权限')

  // The running clock has to end first, since a technician who is on one can't be arranged for
  // another.
  await does('POST /api/staffApplet/room/downClock', { companeId: own.id })
  const mine = service('经典足疗', '804', { isDispatch: '1', technicianId: staff('08').id })
  await order([mine], technician)
  expect(clockOf(world, staff('08').id)).toMatchObject({ roomId: mine.roomId, handId: mine.handId })
})

it('makes a call of each service, with its count and who called', async () => {
  const { call, does, frames } = shopOf()
  await expect(call('804', {})).rejects.toThrow('请选择呼叫服务')
  await expect(call('805', { 冰块: 1 })).rejects.toThrow('没有客人')
  // The zero count refuses the valid 毛毯 too: the list below has just the two later calls.
  await expect(call('804', { 毛毯: 1, 冰块: 0 })).rejects.toThrow('数量有误')
  await call('804', { 加茶水: 2, 冰块: 1 })
  const { list } = await does('POST /api/staffApplet/call/page', {
    roomCode: '804',
    status: 0,
    offset: 1,
    size: 100,
  })
  expect(list).toMatchObject([
    { serviceName: '加茶水', count: 2, callBy: '陈静' },
    { serviceName: '冰块', count: 1, callBy: '陈静' },
  ])
  // One frame for the whole request, and none for the refused ones. callNum is 2 because it counts
  // calls, not the 2 + 1 = 3 things asked for.
  expect(frames).toMatchObject([{ data: { code: '804', callNum: 2, isCallWaiter: 0 } }])
})
