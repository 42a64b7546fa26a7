/*
 * Checks storing and taking out bottles through the endpoints, from the request to the stock and
 * history that result. cellarOf wraps a floor with the first regular's ids and short helpers, so
 * that a test reads as bookings followed by a look at the stock. What the regular owns at the
 * start is the base for the numbers expected throughout.
 */
import { errCodes, wineActions, type Id, type WineAction, type WineStorageRequest } from '@contract'
import { expect, it } from 'vitest'
import { floorOf } from '../../testing/floor'
import { memberRights } from '../members'
import { people } from '../../seed/people'
import { regularsCardId, regularsId, regularsPhone } from '../../seed/regulars'
import { ofStore } from '../../world'
import { isTile, tiles } from '../../world/workbench'

const { deposit, withdrawal } = wineActions
const WINE = '干红葡萄酒'
const PLUM_WINE = '自酿青梅酒'

/** The first regular has three bottles of wine under her gold card, and two of plum wine without a card. */
function cellarOf(storeId = 11) {
  const floor = floorOf(storeId)
  const { world, store, does } = floor
  const userId = regularsId(storeId, 0)
  const idOf = (name: string) => ofStore(world.goods, store).find((one) => one.name === name)!.id
  // Uses the store's first warehouse unless another is given, and an empty id where the store has
  // none.
  const line = (
    name: string,
    number: number,
    warehouseId: Id = ofStore(world.warehouses, store)[0]?.id ?? '',
  ) => ({
    goodsId: idOf(name),
    number,
    warehouseId,
  })
  return {
    ...floor,
    userId,
    idOf,
    line,
    // Card numbers begin with the store's id, so '8802' in store 11 is 118802.
    under: (no: string) => ({ cardNo: `${storeId}${no}`, cardId: regularsCardId(storeId, no) }),
    // Sends the member's id as cardId but no cardNo, which makes it a booking without a card.
    // Spreading under(...) into the request overrides that.
    save: (request: Partial<WineStorageRequest>, by = does) =>
      by('POST /api/staffStorage/add', { userId, cardId: userId, ...request }),
    // Without a card number this is everything the member has, on cards or not.
    async stock(no?: string) {
      const cardId = no && regularsCardId(storeId, no)
      const { list } = await does('POST /api/staffStorage/numberPage', { userId, cardId })
      return Object.fromEntries(list.map(({ goodsName, number }) => [goodsName, number]))
    },
  }
}

it('takes bottles from the card that is named first, then from the others, in one entry', async () => {
  const { save, line, under, stock, does, as, userId, idOf, staff } = cellarOf()
  await save({ type: deposit, records: [line(WINE, 2), line(PLUM_WINE, 1, '')], ...under('8802') })
  expect(await stock('8802')).toEqual({ [WINE]: 2, [PLUM_WINE]: 1 })
  // Card 8802 holds 2 bottles of wine, so the third comes from 8801, which goes from 3 to 2. The
  // plum wine on 8802 isn't touched.
  await save({ type: withdrawal, records: [line(WINE, 3)], ...under('8802') }, as(people.both.phone))
  expect([await stock('8801'), await stock('8802')]).toEqual([{ [WINE]: 2 }, { [PLUM_WINE]: 1 }])
  const summary = await does('GET /api/staffStorage/userList', { userId })
  expect(summary.map(({ goodsDetailStr }) => goodsDetailStr).join('')).toBe('干红葡萄酒×2；自酿青梅酒×3；')

  const history = async (asked: object) =>
    (await does('POST /api/staffStorage/pageList', { size: 2, ...asked })).list.map(
      (one) => `${one.action} ${one.goodsName} ${one.number} ${one.remainNumber} ${one.staffInfo}`,
    )
  // Newest first: 3 + 2 = 5 after the deposit and 5 - 3 = 2 after the withdrawal, which is one
  // entry although it drew on two cards. The page size of 2 cuts off the older entries.
  expect(await history({ goodsIds: [idOf(WINE)], searchStr: regularsPhone(11, 0) })).toEqual([
    '2 干红葡萄酒 3 2 903 赵云',
    '1 干红葡萄酒 2 5 901 陈静',
  ])
  expect(await history({ staffId: staff('903').id })).toHaveLength(1)
  expect(await history({ searchStr: regularsPhone(11, 1) })).toEqual([])
})

it('books all of a request or nothing', async () => {
  const { save, line, stock, under, as, world } = cellarOf()
  const before = await stock()
  // A valid line put ahead of a bad one. If lines were booked one by one, it would remain in the
  // stock and fail the comparison at the end.
  const fine = line(PLUM_WINE, 1)
  await expect(save({ type: withdrawal, records: [fine, line(WINE, 4)] })).rejects.toMatchObject({
    errCode: errCodes.operationRefused,
    message: '干红葡萄酒剩余数量不足，当前剩余3',
  })
  // Two lines for the same goods are refused even though 2 is within the stock of 3, because
  // together they ask for 4. Numbers have to be whole and positive, and the last warehouse in the
  // world isn't one of this store's.
  const refusals: [string, Partial<WineStorageRequest>][] = [
    ['酒水明细有误', { type: withdrawal, records: [line(WINE, 2), line(WINE, 2)] }],
    ['数量有误', { type: withdrawal, records: [fine, line(WINE, -1)] }],
    ['数量有误', { type: deposit, records: [line(WINE, 1.5)] }],
    ['请选择干红葡萄酒的仓库', { type: deposit, records: [fine, line(WINE, 1, '')] }],
    ['仓库不存在', { type: deposit, records: [line(WINE, 1, world.warehouses.at(-1)!.id)] }],
    ['不能寄存', { type: deposit, records: [line('牛肉面', 1)] }],
    ['会员卡不存在', { type: deposit, records: [fine], ...under('8803') }],
    ['已过期或无效', { type: deposit, records: [fine], userId: regularsId(11, 5), ...under('8806') }],
  ]
  // The reason is also passed to expect as its message, so a failure tells which case it was.
  for (const [reason, request] of refusals) await expect(save(request), reason).rejects.toThrow(reason)
  await expect(save({ type: deposit, records: [fine] }, as(people.technician.phone))).rejects.toThrow(
    '没有权限',
  )
  expect(await stock()).toEqual(before)
})

it('lets a tile allow only its own operation, and the member’s detail both', async () => {
  const { save, line, staff } = cellarOf()
  const book = (type: WineAction) => save({ type, records: [line(WINE, 1)] })
  // Without the tile for taking out, the rights to the member's detail page still allow it.
  staff('901').withheld = [tiles.取酒]
  await book(withdrawal)
  // Leaves tile 33 as the single right out of memberRights. It covers storing but not taking out.
  staff('901').withheld = memberRights.filter((right) => !isTile(right, 33))
  await expect(book(withdrawal)).rejects.toThrow('没有权限')
  await book(deposit)
})

it('needs no warehouse in a store that has none', async () => {
  const { save, line, stock, does } = cellarOf(13)
  expect(await does('GET /api/staffStorage/getWarehouseList')).toEqual([])
  // The line carries an empty warehouse id, which store 11 refuses for the same wine. The stock
  // goes from 3 to 4.
  await save({ type: deposit, records: [line(WINE, 1)] })
  expect(await stock()).toMatchObject({ [WINE]: 4 })
})

it('finds members by a part of their name or phone number, page by page', async () => {
  const { does } = cellarOf()
  const found = (name: string, offset = 1) =>
    does('POST /api/staffApplet/member/getUserPage', { name, offset })
  expect((await found('丽华')).list).toMatchObject([
    { phone: regularsPhone(11, 0), headPortrait: '/media/portrait.svg' },
  ])
  // The holders of other stores' chain cards are found too.
  expect((await found('张伟')).list).toHaveLength(3)
  expect((await found('1100000')).list.length).toBeGreaterThanOrEqual(8)
  const [first, second] = [await found('先生'), await found('先生', 2)]
  // A set drops duplicates, so a member who came up on both pages would lower the count.
  expect(new Set([...first.list, ...second.list].map(({ id }) => id)).size).toBe(20)
  expect((await found(' ')).list).toEqual([])
})
