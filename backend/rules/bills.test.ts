import { errCodes, roomStates } from '@contract'
import { expect, it } from 'vitest'
import { floorOf } from '../testing/floor'
import { booksOf } from '../ledger/books'
import { billLines, sumsOf } from '../ledger/openBills'
import { methodOf, type Payment, type Reduction } from '../ledger/records'
import { find } from '../world'
import { closeTagBill, settle, type PricedLine } from './bills'

const cash = (money: number) => [{ methodId: methodOf('现金'), money }]

/** Room 901 has a running service for 198; its guest orders three drinks for 38 each. */
function withDrinks(storeId: number) {
  const floor = floorOf(storeId)
  const { world, time, lines } = floor
  const { id: service, roomId, handId } = lines('901')[0]!
  const drinks = world.newId()
  const goodsId = world.goods.find((one) => one.storeId === storeId)!.id
  world.orders.push({
    id: drinks,
    storeId,
    goodsId,
    number: 3,
    price: 38,
    createdAt: time.now(),
    roomId,
    handId,
  })
  const sums = async (code = '901') => {
    const { billMoney, unsettledMoney } = await floor.info(code)
    return [billMoney, unsettledMoney]
  }
  const vacate = (code = '901') =>
    floor.does('POST /api/staffApplet/room/checkOutBatchRoom', { ids: floor.room(code).id })
  return { ...floor, service, drinks, handId, sums, vacate }
}

it.each([11, 12])('store %i: what is settled is paid on tile, room and books alike', async (storeId) => {
  const { world, store, rule, pay, frames, sums, vacate, service, drinks } = withDrinks(storeId)
  const inBooks = (id: number) => booksOf(world, store).lines.filter((line) => line.id === id)
  expect(await sums()).toEqual([312, 312])

  const bill = rule((floor) => settle(floor, [{ id: service }], cash(198)))
  expect(await sums()).toEqual([312, 114])
  await expect(vacate()).rejects.toMatchObject({ errCode: errCodes.unpaidBill })
  expect(inBooks(service)).toMatchObject([{ paid: 198, endedAt: undefined }])
  expect(inBooks(service)[0]!.bill).toBe(bill)

  pay('901')
  expect(frames.at(-1)!.data).toMatchObject({ code: '901', paidMoney: 312, isPre: '1' })
  await vacate()
  expect(await sums()).toEqual([0, 0])
  expect(inBooks(service)).toMatchObject([{ paid: 198, endedAt: expect.any(Number) }])
  expect(inBooks(drinks)).toMatchObject([{ paid: 114 }])
})

it('takes reductions off their own lines, and shares out those off the whole', () => {
  const { rule, lines, service, drinks } = withDrinks(12)
  const discount: Reduction = { kind: 'discount', money: 23.76 }
  const roundedUp: Reduction = { kind: 'rounding', money: -0.76 }
  const payments = [...cash(88.9), { methodId: methodOf('微信'), money: 200.1 }]
  const priced = [{ id: service, reductions: [discount] }, { id: drinks }]
  const bill = rule((floor) => settle(floor, priced, payments, [roundedUp]))
  expect(bill).toMatchObject({ payments, reductions: [discount, roundedUp] })
  expect(lines('901')).toMatchObject([
    { paid: 174.7, reductions: [discount] },
    { paid: 114.3, reductions: [] },
  ])
})

it('settles nothing twice, nothing of others, and for no other sum', () => {
  const { world, rule, lines, room, staff, sums, service } = withDrinks(12)
  const tries = (priced: PricedLine[], payments: Payment[]) => () =>
    rule((floor) => settle(floor, priced, payments))
  const own = { id: service }
  const off = (money: number) => [{ ...own, reductions: [{ kind: 'free' as const, money }] }]
  expect(tries([own], cash(197.99))).toThrow('不符')
  expect(tries([own], [...cash(200), ...cash(-2)])).toThrow('收款金额有误')
  expect(tries([own], [{ methodId: 99, money: 198 }])).toThrow('支付方式不存在')
  expect(tries(off(199), [])).toThrow('优惠金额有误')
  expect(tries(off(-2), cash(200))).toThrow('优惠金额有误')
  expect(tries([own, own], cash(396))).toThrow('结账明细有误')
  expect(tries([], [])).toThrow('结账明细有误')
  expect(tries(lines('906'), cash(228))).toThrow('已结账')
  expect(tries([world.clocks.find((one) => one.storeId === 11 && one.startedAt)!], cash(198))).toThrow(
    '消费不存在',
  )
  room('901').lock = { staffId: staff('912').id, since: 0 }
  expect(tries([own], cash(198))).toThrow('他人结账')
  return expect(sums()).resolves.toEqual([312, 312])
})

it('keeps a paid clock from being given back', async () => {
  const { does, pay, staff } = withDrinks(12)
  pay('901')
  await expect(
    does('POST /api/staffApplet/room/guestBackClock', { staffId: staff('06').id }),
  ).rejects.toThrow('已结账')
})

it('lets goods move with their guests', async () => {
  const { does, room, sums } = withDrinks(12)
  await does('POST /api/staffApplet/room/changeRoom', { oldRoomId: room('901').id, newRoomCode: '805' })
  expect([await sums('901'), await sums('805')]).toEqual([
    [0, 0],
    [312, 312],
  ])
})

it('keeps a tag’s bill until the tag is returned, whatever becomes of its room', async () => {
  const { world, store, does, rule, room, info, vacate, handId } = withDrinks(11)
  const tag = find(world.handTags, handId, '手牌')
  const onTag = () => sumsOf(billLines(world, store, { tags: [tag] }))
  await does('GET /api/staffApplet/room/handOutRoom', { handCodeString: tag.code })
  await vacate()
  expect(onTag()).toEqual({ total: 312, due: 312 })

  room('901').status = roomStates.free
  await does('POST /api/staffApplet/room/openRoom', { roomId: room('901').id, handCode: tag.code })
  expect(await info('901')).toMatchObject({
    status: roomStates.occupied,
    unsettledMoney: 312,
    staffListPOList: [],
  })

  rule((floor) => closeTagBill(floor, tag))
  expect(onTag()).toEqual({ total: 0, due: 0 })
})

it('counts a tag’s guest once, and knows who received them', async () => {
  const { does, send, info, lines, room } = floorOf()
  await send('901', { cardNo: '13', clockType: '1' })
  const { staffListPOList, handList } = await info('901')
  await does('POST /api/staffApplet/room/upClock', { companeRoomId: staffListPOList[1]!.id, ...handList[0] })
  const receptionId = room('901').openStaffId!
  expect(lines('901')).toMatchObject([
    { first: true, receptionId },
    { first: false, receptionId },
  ])
})
