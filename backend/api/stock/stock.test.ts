/*
 * Tests the stock taking requests from the side of the people who count: reading and filtering
 * lines, counting, correcting a packing, and handing in. Each test builds its own floor through
 * `warehouseOf`, whose helpers send real requests as one person for one warehouse. Expected totals
 * are cases times the conversion plus pieces, so a changed conversion shows in them.
 */
import { errCodes, type StockTakeLine, type StockTakeQuery } from '@contract'
import { expect, it } from 'vitest'
import { floorOf } from '../../testing/floor'
import { people } from '../../seed/people'
import { stockCommand } from './index'

/**
 * Passing a `floor` lets a second person act in the same world as the first. Without it, each call
 * starts from a fresh one.
 */
function warehouseOf(who: keyof typeof people = 'all', warehouseId = 1181, floor = floorOf()) {
  const does = floor.as(people[who].phone)
  const lines = async (query: Partial<StockTakeQuery> = {}) =>
    (await does('POST /api/stockTakeOrder/detailPage', { warehouseId, size: 99, ...query })).list!
  const line = async (searchStr: string) => (await lines({ searchStr }))[0]!
  // Sends the whole record back with the two numbers replaced, so the endpoint must pick out the
  // fields it needs.
  const count = (counted: StockTakeLine, auxiliaryNumber1: number | null, auxiliaryNumber2: number) =>
    does('POST /api/stockTakeOrder/singFillIn', { ...counted, auxiliaryNumber1, auxiliaryNumber2 })
  return {
    floor,
    lines,
    line,
    count,
    names: async (query: Partial<StockTakeQuery>) => (await lines(query)).map(({ goodsName }) => goodsName),
    // Reads the line first and lays the change over it, so every field that the test doesn't name
    // is sent with its present value.
    correct: async (name: string, change: Partial<StockTakeLine>) =>
      does('POST /api/stockTakeOrder/updateGoodsConfig', { ...(await line(name)), ...change }),
    state: async () => (await does('GET /api/stockTakeOrder/getStaffCount', { warehouseId }))!,
    notices: () => does('GET /api/stockTakeOrder/getTaskWarehouseList'),
    commit: (id: StockTakeLine['stockTakeId']) => does('POST /api/stockTakeOrder/commit', { id }),
  }
}

it('means the first open order, and agrees with itself on what is left of it', async () => {
  const { floor, lines, line, names, count, state, notices } = warehouseOf()
  const [first, second] = (await notices())[0]!.takeOrderIds
  // Without a `serialCode` the first open order is meant.
  expect(await lines()).toEqual(await lines({ serialCode: first }))
  expect(await lines({ serialCode: second })).toHaveLength(25)
  expect(await lines({ serialCode: second, offset: 3, size: 10 })).toHaveLength(5)

  const water = await line('矿泉水')
  // The answer is the number of lines still uncounted: 4 at first, 3 after this one.
  expect(await count(water, 3, 5)).toBe(3)
  expect(await state()).toEqual({ cnt: 3, checkStatus: 1, stockTakeId: water.stockTakeId })
  expect(await names({ fillInStatus: 2 })).toEqual(['西湖龙井', '艾草足浴包', '一次性浴服'])
  expect(await names({ itemTypeId: floor.world.goodsTypes[0]!.id })).toEqual(['西湖龙井', '矿泉水'])
  for (const query of [
    { searchStr: water.goodsCode },
    { barcode: water.barcode },
    { barcode: water.auxiliaryBarcode },
  ])
    expect(await names(query)).toEqual(['矿泉水'])
  // A barcode must match as a whole; one that lacks its first character finds nothing.
  expect(await names({ barcode: water.barcode.slice(1) })).toEqual([])
})

it('takes of a record only what the request is about', async () => {
  const { line, count, correct } = warehouseOf()
  const old = await line('矿泉水')
  // The `stockTakeNum` sent here is ignored. The total is reckoned from the count: 3 cases of 24
  // and 5 pieces make 77.
  await count({ ...old, stockTakeNum: 1, remark: '两瓶破损' }, 3, 5)
  expect(await line('矿泉水')).toMatchObject({ stockTakeNum: 77, remark: '两瓶破损' })
  // Correcting the packing leaves count and remark alone, so the 9 and the empty remark have no
  // effect. The same count now gives 3 × 12 + 5 = 41.
  await correct('矿泉水', { unitConversion: 12, auxiliaryNumber1: 9, remark: '' })
  expect(await line('矿泉水')).toMatchObject({ stockTakeNum: 41, goodsSpec: '1箱=12瓶', remark: '两瓶破损' })
  // `old` still carries the former conversion, yet the result is 1 × 12: the stored packing
  // counts, not the one sent.
  await count(old, 1, 0)
  expect(await line('矿泉水')).toMatchObject({ stockTakeNum: 12 })
  for (const wrong of [-1, 1.5, 10_000]) await expect(count(old, 0, wrong)).rejects.toThrow('盘点数量有误')
})

it('gives a barcode to one goods only, and a conversion to every case', async () => {
  const { line, correct } = warehouseOf()
  const water = await line('矿泉水')
  // Each code is tried in the other field, so a piece's barcode and a case's barcode can't be the
  // same for two goods.
  for (const taken of [{ barcode: water.auxiliaryBarcode }, { auxiliaryBarcode: water.barcode }])
    await expect(correct('西湖龙井', taken)).rejects.toMatchObject({
      errCode: errCodes.barcodeTaken,
      message: '该条码已被【矿泉水】使用',
    })
  // Sending goods their own barcodes again is no conflict.
  await correct('矿泉水', {})
  // These goods may go without a conversion, while the ones below, which have a case, may not.
  await correct('一次性浴服', { unitConversion: null, barcode: '茶&水 #1' })
  for (const unitConversion of [null, 0])
    await expect(correct('矿泉水', { unitConversion })).rejects.toThrow('换算关系有误')
  await expect(correct('矿泉水', { basicUnit: '箱' })).rejects.toThrow('售卖单位不存在')
})

it('takes a count in once, whole, and from the one who was asked; then it is the stock', async () => {
  const { floor, lines, line, count, correct, state, notices, commit } = warehouseOf()
  const [orderId, next] = (await notices())[0]!.takeOrderIds
  const { stockTakeId } = await state()
  const water = await line('矿泉水')
  await expect(commit(stockTakeId)).rejects.toThrow('还有4个商品未盘点')
  // Goods without an auxiliary unit get null for the cases, which counts as 0.
  for (const one of await lines()) await count(one, one.auxiliaryUnit ? 2 : null, 7)

  const colleague = warehouseOf('both', 1181, floor)
  await expect(colleague.commit(stockTakeId)).rejects.toThrow('盘点任务不存在')
  await expect(colleague.count(water, 0, 0)).rejects.toThrow('盘点任务不存在')
  await expect(colleague.lines({ serialCode: orderId })).rejects.toThrow('盘点单不存在')
  // The order's `id` is not accepted here, since a commit goes by `taskId`.
  await expect(commit(orderId!)).rejects.toThrow('盘点任务不存在')

  await commit(stockTakeId)
  // The correction reads its line from the next open order, but `water` is laid over it and brings
  // back the `stockTakeId` of the order handed in.
  for (const late of [commit(stockTakeId), count(water, 0, 0), correct('矿泉水', water)])
    await expect(late).rejects.toThrow('该盘点任务已提交')
  expect(await notices()).toMatchObject([{ takeOrderIds: [next] }])
  // The next order starts from the stock just counted, 2 × 24 + 7 = 55, and has no count of its
  // own yet.
  expect(await line('矿泉水')).toMatchObject({ goodsNum: 55, stockTakeNum: null })
  expect(await line('一次性浴服')).toMatchObject({ goodsNum: 7 })
})

it('keeps the books from a blind count, says when nothing is open, and takes a new order', async () => {
  const { floor, lines, count, state, notices, commit } = warehouseOf('none', 1182)
  for (const one of await lines()) {
    expect(one).toMatchObject({ checkType: 2, goodsNum: null })
    await count(one, 0, 4)
  }
  await commit((await state()).stockTakeId)
  expect([await notices(), await lines(), (await state()).checkStatus]).toEqual([[], [], 0])
  stockCommand.run(floor.backend, [people.none.phone, '酒水仓'])
  // The new order isn't blind, so it shows the stock that the blind count left: 4 pieces of each.
  expect((await lines()).map(({ goodsNum }) => goodsNum)).toEqual([4, 4, 4])
})
