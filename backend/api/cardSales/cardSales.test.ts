import { moneyFlows, rankBy, type CashierLine, type GiftLine, type MemberCardDTO } from '@contract'
import { expect, it } from 'vitest'
import { moneyOf } from '../../core/amounts'
import { floorOf, MINUTE } from '../../testing/floor'
import { booksOf } from '../../ledger/books'
import { cardIn, typeOf } from '../../ledger/members'
import { methodOf } from '../../ledger/records'
import { people } from '../../seed/people'
import { regularsCardId, regularsId } from '../../seed/regulars'
import { ofStore } from '../../world'
import { wholeGiftOf } from './shapes'

type Order = Partial<MemberCardDTO>
const MEMBER = '/api/staffApplet/member'
const paid = (name: string, money: number, more?: object): CashierLine => ({
  paymentId: methodOf(name),
  paymentName: name,
  receiptsMoney: money.toFixed(2),
  ...more,
})
const atOnce = (realMoney: number, giveMoney: number): Order => ({ realMoney, giveMoney, giveType: 1 })

function deskOf(storeId = 11) {
  const floor = floorOf(storeId)
  const { world, store, does } = floor
  /** She has no card yet. */
  const userId = regularsId(storeId, 4)
  const typeNamed = (name: string) => ofStore(world.cardTypes, store).find((one) => one.name === name)!
  const sale = (order: Order, cashierCreateList = [paid('现金', order.realMoney!)]) => ({
    cashierCreateList,
    memberCardDTO: {
      saleList: [{ staffId: floor.staff('911').id, billMoney: order.realMoney }],
      ...order,
    } as MemberCardDTO,
  })
  const cardsOf = async (id = userId) => (await does(`POST ${MEMBER}/get`, { id })).cardList
  return {
    ...floor,
    userId,
    typeNamed,
    sale,
    cardsOf,
    open: (type: string, order: Order, payments?: CashierLine[]) =>
      does(
        `POST ${MEMBER}/createCard`,
        sale({ typeId: typeNamed(type).id, userId, cardNo: 'N1', ...order }, payments),
      ),
    recharge: (no: string, order: Order, home = storeId) =>
      does(`POST ${MEMBER}/createRecharge`, sale({ id: regularsCardId(home, no), ...order })),
    extra(name: string, number: number, validityDay: number) {
      const sold = ofStore([...world.items, ...world.goods], store).find((one) => one.name === name)!
      return { id: sold.id, type: 'minutes' in sold ? 1 : 2, sourceType: 2, number, validityDay } as GiftLine
    },
    /** The gold card's rule with instalments, two services and two of four goods. */
    async bigRule() {
      const rules = await does(`POST ${MEMBER}/getListByQuery`, { limitCard: typeNamed('金卡').id })
      const { items, goods } = rules.find(({ rechargeMoney }) => rechargeMoney === 3000)!
      const included = (count: number) =>
        [...items, ...goods.slice(0, count)].map((entry) => ({ ...entry, sourceType: 1 }) as GiftLine)
      const terms = {
        realMoney: 3000,
        giveType: 3,
        firstAccountMoney: 50,
        monthGiveTotal: 650,
        periodizationType: 2,
      }
      return { included, terms: { ...terms, itemList: included(2) } }
    },
  }
}

it('sells a card: the member, the day’s income and the seller’s rank agree', async () => {
  const { does, open, extra, cardsOf, staff } = deskOf()
  const day = { startTime: '2026-03-05', endTime: '2026-03-05' }
  const income = async () => (await does('POST /api/reportForm/getBusinessStatement', day)).card.money
  const sold = async () =>
    (
      await does('POST /api/staffCommission/getPage', { ...day, orderType: rankBy.cards, size: 99 })
    ).list.find(({ cardNo }) => cardNo === staff('911').cardNo)?.cardMoney ?? 0
  const before = [await income(), await sold()]
  const itemList = [extra('采耳', 3, 30), extra('银耳羹', 1, 0), extra('修脚', 1, -1)]
  const payments = [paid('现金', 333.33), paid('微信', 333.33), paid('支付宝', 333.34)]
  await open('金卡', { ...atOnce(1000, 150), itemList, remark: '靠窗', isCardSms: 1 }, payments)

  const [card, ...others] = await cardsOf()
  expect(others).toEqual([])
  expect(card).toMatchObject({ cardNo: 'N1', balance: 1150, realMoney: 1000, remark: '靠窗', isCardSms: 0 })
  expect(card!.itemList).toMatchObject([
    { itemName: '采耳', itemCode: 'X06', number: 3, price: 88, expiryTime: '2026-04-04' },
    { itemName: '银耳羹', number: 1, expiryTime: '2026-03-05' },
  ])
  expect([await income(), await sold()]).toEqual(before.map((money) => money + 1000))
})

it('books an opening and a recharge alike by their rule, and counts each gift from its business day on', async () => {
  const { open, does, sale, bigRule, cardsOf, time, userId } = deskOf()
  const { terms, included } = await bigRule()
  // The terms decide how many gifts are included, whatever the phone says.
  const itemList = included(2).map((line) => ({ ...line, number: 99, validityDay: 999 }))
  await open('金卡', { ...terms, itemList, giveMoney: 50, periodizationMoney: '100,200,300' })
  const { id, itemList: vouchers } = (await cardsOf())[0]!
  expect(vouchers!.map((one) => `${one.itemName} ${one.number} ${one.expiryTime}`)).toEqual(
    ['采耳 2', '修脚 2', '西湖龙井 1', '陈皮普洱 1'].map((gift) => `${gift} 2026-06-03`),
  )
  await does(
    `POST ${MEMBER}/createRecharge`,
    sale({ ...terms, id, giveMoney: 650, periodizationMoney: '0,100,200,300' }),
  )

  const balances = []
  for (const moment of ['03-05T21:00', '04-05T05:59', '04-05T06:00', '05-05T06:00', '09-01T12:00']) {
    time.set(`2026-${moment}+08:00`)
    balances.push((await cardsOf())[0]!.balance)
  }
  expect(balances).toEqual([6100, 6100, 6300, 6700, 7300])
  const gifts = await does(`POST ${MEMBER}/getMemberCardFlowPage`, {
    userId,
    cardId: id,
    type: moneyFlows.gift,
  })
  expect(gifts.list.map(({ changeGiveMoney }) => changeGiveMoney)).toEqual([300, 300, 200, 200, 100, 100])
})

it('gives a gift of the next day when the business day turns, not at midnight', async () => {
  const { open, cardsOf, time } = deskOf()
  time.set('2026-03-06T01:00+08:00')
  await open('银卡', { ...atOnce(800, 100), giveType: 2 })
  expect((await cardsOf())[0]!.balance).toBe(800)
  time.advance(5 * 60 * MINUTE)
  expect((await cardsOf())[0]!.balance).toBe(900)
})

it('buys vouchers with a count card’s price, lets a card expire, and asks for SMS codes where the store does', async () => {
  const { open, cardsOf, does, typeNamed, time } = deskOf(13)
  const { items, goods } = await does(`POST ${MEMBER}/getTypeById`, { id: typeNamed('采耳五次卡').id })
  const itemList = [...items, ...goods].map((entry) => ({ ...entry, sourceType: 1 }) as GiftLine)
  await open('采耳五次卡', { ...atOnce(368, 0), itemList })
  expect(await cardsOf()).toMatchObject([
    { balance: 0, isCardSms: 1, status: 0, itemList: [{ number: 5, expiryTime: '永久有效' }, { number: 1 }] },
  ])
  time.set('2028-01-01T00:00+08:00')
  expect((await cardsOf())[0]!.status).toBe(4)
})

it('refuses what no rule explains or the store doesn’t allow, and books nothing of it', async () => {
  const { open, recharge, extra, bigRule, world, store, as, sale } = deskOf()
  const { terms, included } = await bigRule()
  const big = { ...terms, giveMoney: 650, periodizationMoney: '0,100,200,300' }
  const gold = atOnce(1000, 150)
  const books = booksOf(world, store)
  const written = () => (['bills', 'cards', 'vouchers'] as const).map((kind) => books.all(kind).length)
  const before = written()
  const foreign = { ...extra('采耳', 1, 30), id: world.items.at(-1)!.id }
  const refusals: [string, () => Promise<unknown>][] = [
    ['办卡规则已变更', () => open('金卡', atOnce(1000, 151))],
    ['办卡规则已变更', () => open('金卡', atOnce(500, 50))],
    ['办卡规则已变更', () => open('金卡', { ...gold, itemList: included(0) })],
    ['充值规则已变更', () => recharge('8801', gold)],
    ['充值规则已变更', () => recharge('8801', { ...big, itemList: included(1) })],
    ['充值规则已变更', () => recharge('8801', { ...big, itemList: included(3) })],
    ['充值规则已变更', () => recharge('8801', { ...big, periodizationMoney: '0,300,200,100' })],
    ['卡号118801已存在', () => open('金卡', { ...gold, cardNo: ' 118801' })],
    ['卡号128805已存在', () => open('金卡', { ...gold, cardNo: '128805' })],
    ['请输入卡号', () => open('金卡', { ...gold, cardNo: '' })],
    ['该卡已下架', () => open('开业纪念卡', atOnce(300, 100))],
    ['金额不符', () => open('金卡', gold, [paid('现金', 999.99)])],
    ['不能用会员卡', () => open('金卡', gold, [paid('会员卡', 1000)])],
    ['赠送数量有误', () => open('金卡', { ...gold, itemList: [extra('采耳', 0, 30)] })],
    ['不能赠送', () => open('金卡', { ...gold, itemList: [extra('时令鲜果', 1, 30)] })],
    ['赠送项目不存在', () => open('金卡', { ...gold, itemList: [foreign] })],
    ['销售员工不存在', () => open('金卡', { ...gold, saleList: [{ staffId: 12001, billMoney: 1000 }] })],
    ['销售业绩不能超过', () => open('金卡', { ...gold, saleList: [{ staffId: 11001, billMoney: 1001 }] })],
    ['已过期或无效', () => recharge('8806', atOnce(300, 20))],
    ['会员卡不存在', () => recharge('8801', atOnce(500, 60), 12)],
    ['没有权限', () => as(people.technician.phone)(`POST ${MEMBER}/createRecharge`, sale(gold))],
  ]
  for (const [reason, call] of refusals) await expect(call(), reason).rejects.toThrow(reason)
  expect(written()).toEqual(before)
  await recharge('8801', big)
  await recharge('8810', atOnce(300, 50))
})

it('follows each store’s switches', async () => {
  const [lake, west] = [deskOf(12), deskOf(13)]
  const withExtra = ({ extra }: typeof lake) => ({ ...atOnce(500, 60), itemList: [extra('采耳', 1, 30)] })
  await expect(lake.recharge('8801', withExtra(lake))).rejects.toThrow('未开启额外赠送')
  await expect(west.open('金卡', withExtra(west))).rejects.toThrow('未开启额外赠送')
  await lake.open('金卡', withExtra(lake))
  await west.recharge('8801', withExtra(west))
  await expect(west.recharge('8810', atOnce(300, 50))).rejects.toThrow('已下架')
})

it('takes a scan only when it is paid, and only once', async () => {
  const { does, open, time } = deskOf(12)
  const scan = await does('POST /api/billCheckout/checkoutPrePay', { authNo: '13000077', totalFee: '500.00' })
  const sell = (cardNo: string) =>
    open('银卡', { ...atOnce(500, 50), cardNo }, [paid('扫呗支付', 500, { payTrace: scan.terminal_trace })])
  await expect(sell('N1')).rejects.toThrow('等待顾客确认')
  time.advance(5000)
  await expect(sell('128801')).rejects.toThrow('已存在')
  await sell('N1')
  await expect(sell('N2')).rejects.toThrow('已结账')
})

it('hands out each card number once, and none that a card has', async () => {
  const { does, open } = deskOf()
  const next = () => does(`POST ${MEMBER}/getAutoCardNo`)
  await open('银卡', { ...atOnce(500, 50), cardNo: '11600002' })
  expect([await next(), await next()]).toEqual(['11600001', '11600003'])
})

it('books a chain card’s money where it was taken, and an owner’s recharge where the card is at home', async () => {
  const { recharge, world, as, sale, does } = deskOf()
  const lastBill = (storeId: number) => booksOf(world, world.storeOf(storeId)).all('bills').at(-1)!
  const balance = async () =>
    (await does(`POST ${MEMBER}/get`, { id: regularsId(12, 3) })).cardList[0]!.balance
  const before = await balance()
  await recharge('8805', atOnce(2000, 400), 12)
  expect(lastBill(11).topUp!.cardId).toBe(regularsCardId(12, '8805'))
  expect(await balance()).toBeCloseTo(before + 2400)

  const order = {
    ...atOnce(500, 60),
    id: regularsCardId(13, '8801'),
    saleList: [{ staffId: '', billMoney: 500 }],
  }
  await as(people.owner.phone)(`POST ${MEMBER}/createRecharge`, sale(order))
  expect(lastBill(13)).toMatchObject({ kind: 'recharge', topUp: { cardId: order.id, sellers: [] } })
})

it('gives with another store’s chain card what the till of this one takes', async () => {
  const { recharge, does, extra, world } = deskOf()
  const { id } = world.cardRules.findLast(({ price }) => price === 5000)!
  const { items, goods } = await does(`POST ${MEMBER}/getRuleById`, { id })
  const itemList = [...items, ...goods].map((entry) => ({ ...entry, sourceType: 1 }) as GiftLine)
  await recharge('8805', { ...atOnce(5000, 1200), itemList }, 13)
  const itemIds = ['热石SPA', '云溪精油礼盒'].map((name) => extra(name, 1, 1).id)
  const asked = { cardId: regularsCardId(13, '8805'), itemIds }
  const usable = await does('POST /api/staffApplet/room/getCountListByItems', asked)
  expect(usable.map(({ itemName }) => itemName)).toEqual(['云溪精油礼盒', '热石SPA'])
})

it('offers only what is on sale, summed up by kind', async () => {
  const { does, as } = deskOf()
  const [stored, count] = (await does(`POST ${MEMBER}/getTreeByCardType`)).cardTypeTree
  expect(stored!.children.map(({ label }) => label)).toEqual(['银卡', '金卡', '钻石卡', '养生年卡'])
  expect(stored!.children[3]).toMatchObject({
    totalGiveMoney: 388,
    expiryType: 2,
    expiryDay: 365,
    giveItemsType: 2,
    giveItemsCount: 4,
    giveItemsNum: 2,
    giveGoodsType: 1,
    goodsTypeCount: 1,
    giveGoodsCount: 2,
  })
  expect(count!.children[1]).toMatchObject({ expiryType: 4, immobilizationTime: '2027-12-31 23:59:59' })
  const all = await as(people.technician.phone)(`POST ${MEMBER}/getTreeByAllCardType`)
  expect(all.cardTypeTree[0]!.children.map(({ label }) => label)).toContain('开业纪念卡')
})

it('has sold the past by the terms and the rules of each card’s own type', () => {
  const { world, store } = deskOf()
  const books = booksOf(world, store)
  const sales = books.all('bills').filter(({ topUp }) => topUp)
  const unexplained = sales.filter(({ kind, topUp, payments }) => {
    const type = typeOf(world, cardIn(world, store, topUp!.cardId))
    const rule = world.cardRules.find(({ id, typeId }) => id === topUp!.ruleId && typeId === type.id)
    const terms = rule ?? (kind === 'card' ? type : undefined)
    return !terms || terms.price !== moneyOf(payments) || wholeGiftOf(terms) !== moneyOf(topUp!.gifts)
  })
  expect(sales.length).toBeGreaterThan(500)
  expect(unexplained).toEqual([])
})
