import {
  SCAN_PENDING,
  type BillLine,
  type CashierLine,
  type CheckoutOrder,
  type Id,
  type Repricing,
} from '@contract'
import { describe, expect, it } from 'vitest'
import { replyTo } from '..'
import { moneyOf, total } from '../../core/amounts'
import { floorOf } from '../../testing/floor'
import { booksOf } from '../../ledger/books'
import { cardIn } from '../../ledger/members'
import { costOf, methodOf } from '../../ledger/records'
import { changingPlans } from '../../rules/bills'
import { accountsOf } from '../../rules/cards'
import { people } from '../../seed/people'
import { demoCardPassword, regularsCardId } from '../../seed/regulars'
import { ofStore } from '../../world'
import { billOf, type Had } from '../../testing/bill'

/** A till with the bill of room 804. */
async function till(had: Had[], storeId = 11) {
  const floor = floorOf(storeId)
  const { world, store, time, does } = floor
  const payers = billOf(world, storeId, time.now(), had)
  const named = <T extends { storeId: number; name: string }>(list: T[], name: string) =>
    ofStore(list, store).find((one) => one.name === name)!
  const read = () => does('POST /api/staffApplet/room/getDetailList', { roomIds: payers.roomIds })
  const cardOf = (no: string) => cardIn(world, store, regularsCardId(storeId, no))
  let lines = await read()
  let lists: Pick<Repricing, 'giveItemList' | 'itemNumberList'> = { giveItemList: [], itemNumberList: [] }
  let discountId: Id = ''

  async function reprice(more: Partial<Repricing> = {}) {
    const { giveItemList, itemNumberList } = { ...lists, ...more }
    const detailList = lines.map((line) => ({ ...line, discountId }))
    const asked = { detailList, giveItemList, itemNumberList, ...more }
    lines = await does('POST /api/staffApplet/room/updateDetailListByNumber', asked)
    lists = { giveItemList, itemNumberList }
    return lines
  }
  const couponId = (no: string, name: string) => {
    const accounts = accountsOf(floor)
    const kindId = named(world.couponKinds, name).id
    return accounts
      .couponsOf(cardOf(no).memberId)
      .find((one) => one.kindId === kindId && accounts.holds(one))!.id
  }
  return {
    ...floor,
    read,
    reprice,
    cardOf,
    couponId,
    shown: () => lines,
    idOf: (name: string) => named([...world.items, ...world.goods], name).id,
    purse: (no: string) => accountsOf(floor).purseOf(cardOf(no)),
    lastBill: () => booksOf(world, store).all('bills').at(-1)!,
    plan(name: string) {
      discountId = named(world.plans, name).id
      return reprice()
    },
    coupon: (no: string, name: string) =>
      reprice({ handleType: 3, cardId: cardOf(no).id, couponId: couponId(no, name) }),
    groupBuy(name: string, tuanNumber = 1, { toppedUp = '', receiptCode = '' } = {}) {
      const { id, itemId } = named(world.groupBuyOffers, name)
      const tuanRepairDiscountId = toppedUp && named(world.groupBuyOffers, toppedUp).id
      return reprice({
        handleType: 2,
        tuanItemId: itemId,
        tuanDiscountId: id,
        tuanRepairDiscountId,
        tuanNumber,
        receiptCode,
      })
    },
    rules: (detailList = lines) => does('POST /api/staffApplet/room/getRuleList', { ...lists, detailList }),
    /** `forged` replaces fields of every line that the phone sends. */
    checkOut(
      paid: [kind: string, money: string, more?: Partial<CashierLine>][],
      { card = '', forged = {} as Partial<BillLine>, phone = people.all.phone as string } = {},
    ) {
      const cardId = card && cardOf(card).id
      const cashierCreateList = paid.map(([paymentName, receiptsMoney, more]) => ({
        paymentId: methodOf(paymentName),
        paymentName,
        receiptsMoney,
        ...(paymentName === '会员卡' && { memberId: cardId }),
        ...more,
      }))
      const discountList = lines.map((line) => ({ ...line, discountId, ...forged }))
      const checkoutCreateDTO = { cardId, discountId, discountList, remark: '靠窗' } as CheckoutOrder
      return floor.as(phone)('POST /api/staffApplet/room/createCheckout', {
        cashierCreateList,
        checkoutCreateDTO,
      })
    },
  }
}
type Till = Awaited<ReturnType<typeof till>>
const left = (lines: BillLine[]) => lines.map(({ totalMoney }) => totalMoney)

it('shows a bill with its fee alike to staff and owners, by room and by tag, and on the room itself', async () => {
  const { read, as, info, room, does } = await till(['热石SPA', ['桂花糕', 3]])
  const lines = await read()
  expect(lines).toMatchObject([
    {
      itemType: 1,
      originalMoney: 498,
      serviceMoney: 24.9,
      technicianCode: '08',
      clockType: '6',
      payStatus: 0,
    },
    { itemType: 2, originalMoney: 50.4, totalMoney: 50.4, serviceMoney: 0, isDiscount: false },
  ])
  expect(Number((await info('804')).unsettledMoney)).toBe(573.3)
  const byTag = { handCodes: [lines[0]!.handCode!] }
  expect(await does('POST /api/staffApplet/room/getDetailList', byTag)).toEqual(lines)
  const byRoom = { roomIds: [room('804').id], storeId: 11 }
  expect(await as(people.owner.phone)('POST /api/homeApplet/room/getDetailList', byRoom)).toEqual(lines)
})

describe('prices', () => {
  it.each<[string, Had[], (at: Till) => Promise<unknown>, number[]]>([
    ['a plan on services only', ['经典足疗', '西湖龙井'], (at) => at.plan('老客八八折'), [174.24, 68]],
    [
      'a coupon in the place of the plan, on one unit',
      [['经典足疗', 2]],
      (at) => at.plan('金卡八八折').then(() => at.coupon('8801', '老客50元券')),
      [148 + 174.24],
    ],
    [
      'a coupon on top of the plan',
      ['经典足疗'],
      (at) => at.plan('金卡八八折').then(() => at.coupon('8801', '新客30元券')),
      [144.24],
    ],
    [
      'a coupon by its ratio, on the dearest line',
      ['经典足疗', '草本足疗'],
      (at) => at.coupon('8801', '轮钟八折券'),
      [198, 206.4],
    ],
    [
      'group-buy vouchers over the lines of their item, and the plan on the rest',
      ['经典足疗', ['经典足疗', 2]],
      (at) => at.groupBuy('经典足疗单人套餐', 2).then(() => at.plan('全场九五折')),
      [0, 188.1],
    ],
    [
      'the difference of a topped-up voucher, which takes no plan',
      [['经典足疗', 2]],
      (at) =>
        at
          .groupBuy('经典足疗单人套餐', 2, { toppedUp: '经典足疗直播专享' })
          .then(() => at.plan('全场九五折')),
      [58.4],
    ],
  ])('%s', async (_, had, choose, expected) => {
    const at = await till(had)
    await choose(at)
    expect(left(at.shown())).toEqual(expected)
    for (const line of at.shown()) {
      const parts = [line.totalMoney, line.discountMoney, line.couponMoney, line.tuanMoney]
      expect(total(parts, (money) => money)).toBe(line.originalMoney)
    }
    // Nothing is stored before the checkout.
    expect((await at.read()).every((line) => line.totalMoney === line.originalMoney)).toBe(true)
  })

  it('tells which coupons lie on the bill and which still could, and takes them back with the card', async () => {
    const at = await till(['经典足疗', '西湖龙井'])
    await at.coupon('8801', '老客50元券')
    const asked = {
      detailList: at.shown(),
      giveItemList: [],
      itemNumberList: [],
      cardId: at.cardOf('8801').id,
    }
    const name = 'POST /api/staffApplet/room/updateDetailListByNumber'
    const { data2 } = await replyTo(at.backend, people.all.phone, name, asked)
    expect(Object.fromEntries(data2!.map(({ couponName, isUse }) => [couponName, isUse]))).toEqual({
      新客30元券: 2,
      老客50元券: 1,
      轮钟八折券: 2,
      茶饮20元券: 0,
    })
    expect(left(await at.reprice({ isCancel: 2 }))).toEqual([198, 68])
  })

  it('keeps a voucher that its platform has verified, and takes its code once', async () => {
    const at = await till(['经典足疗'])
    await expect(at.groupBuy('经典足疗单人套餐', 2)).rejects.toThrow('团购数量')
    await expect(at.groupBuy('经典足疗单人套餐', 1, { receiptCode: '12' })).rejects.toThrow('券码无效')
    const receiptCode = '1234567890'
    await at.groupBuy('经典足疗单人套餐', 1, { receiptCode })
    expect(await at.groupBuy('经典足疗新客体验', 0)).toMatchObject([
      { tuanRealMoney: 158, dealId: expect.any(Number) },
    ])
    await at.checkOut([])
    billOf(at.world, 11, at.time.now(), ['经典足疗'])
    const detailList = await at.read()
    const [{ itemId, tuanDiscountId }] = detailList as [BillLine]
    const again = { detailList, tuanItemId: itemId, tuanDiscountId, tuanNumber: 1, receiptCode }
    await expect(at.reprice(again)).rejects.toThrow('已核销')

    const { roomIds } = billOf(at.world, 12, at.time.now(), ['经典足疗'])
    const there = await at.does('POST /api/staffApplet/room/getDetailList', { roomIds }, 12)
    const offer = at.world.groupBuyOffers.find((one) => one.itemId === there[0]!.itemId)!
    const asked = { ...again, detailList: there, tuanItemId: offer.itemId, tuanDiscountId: offer.id }
    await expect(at.does('POST /api/staffApplet/room/updateDetailListByNumber', asked, 12)).rejects.toThrow(
      '已核销',
    )
  })

  it('lets one verified code pay for one offer of a bill', async () => {
    const at = await till(['经典足疗', '经典足疗'])
    const [first, second] = await at.groupBuy('经典足疗单人套餐', 1, { receiptCode: '1234567890' })
    const other = at.world.groupBuyOffers.find(({ name }) => name === '经典足疗工作日特惠')!
    Object.assign(second!, { tuanNumber: 1, tuanDiscountId: other.id, couponCode: first!.couponCode })
    await expect(at.checkOut([])).rejects.toThrow('已核销')
  })
})

describe('reduction rules', () => {
  const marked = async (at: Till) =>
    (await at.rules())
      .flatMap((rule) => rule.itemList.flatMap((tier) => tier.giveItemList))
      .filter((gift) => gift.active)

  it('are proposed once where the store says so; after that they follow what is sent', async () => {
    const had: Had[] = [['草本足疗', 2], '银耳羹', '西湖龙井', ['矿泉水', 3]]
    expect(await marked(await till(had))).toEqual([])
    const at = await till(had, 12)
    const giveItemList = await marked(at)
    expect(giveItemList.map(({ itemName }) => itemName)).toEqual(['西湖龙井', '矿泉水'])
    expect(left(await at.reprice({ giveItemList }))).toEqual([516, 28, 0, 8])
    expect(await marked(at)).toEqual(giveItemList)
    await at.reprice({ giveItemList: [] })
    expect(await marked(at)).toEqual([])
  })

  it('give of one tier only, and nothing that vouchers have paid for earns a gift', async () => {
    const at = await till([['草本足疗', 2], '银耳羹', '西湖龙井'])
    const giveItemList = (await at.rules())[0]!.itemList.flatMap((tier) => tier.giveItemList)
    expect(left(await at.reprice({ giveItemList }))).toEqual([516, 28, 0])
    expect(left(await at.groupBuy('草本足疗单人套餐', 2))).toEqual([0, 28, 68])
  })
})

describe('a checkout', () => {
  it('writes each line’s share, every payment and every reduction, and spends what the member has used', async () => {
    const at = await till(['经典足疗', '经典足疗', '草本足疗', '热石SPA', '银耳羹'])
    at.store.settings.isWipe = 1
    const before = at.purse('8801').balance
    await at.groupBuy('经典足疗60分钟')
    await at.reprice({ itemNumberList: [{ itemId: at.idOf('经典足疗'), itemCode: 'X01', number: 1 }] })
    await at.coupon('8801', '老客50元券')
    const couponId = at.shown()[2]!.couponId
    await at.reprice({ giveItemList: [(await at.rules())[0]!.itemList[0]!.giveItemList[0]!] })
    const priced = await at.plan('金卡八八折')
    expect(left(priced)).toEqual([0, 0, 208, 438.24, 0])

    await at.checkOut(
      [
        ['会员卡', '600.00'],
        ['现金', '71.00'],
      ],
      { card: '8801' },
    )
    const bill = at.lastBill()
    expect(bill.payments.map(({ methodId, money }) => [methodId, money])).toEqual([
      [methodOf('会员卡'), 600],
      [methodOf('现金'), 71],
      [methodOf('平台团购'), 148],
    ])
    expect(bill.reductions.map(({ kind, money }) => [kind, money])).toEqual([
      ['groupBuy', 50],
      ['count', 198],
      ['coupon', 50],
      ['discount', 59.76],
      ['gift', 28],
      ['rounding', 0.14],
    ])
    expect(bill.remark).toBe('靠窗')
    expect(total(at.lines('804'), costOf)).toBe(moneyOf([...bill.payments, ...bill.reductions]))
    expect(total(at.lines('804'), ({ paid }) => paid!)).toBe(819)
    expect(await at.read()).toMatchObject(
      priced.map(({ handleType: _, ...line }) => ({ ...line, payStatus: 1 })),
    )

    const accounts = accountsOf(at)
    expect(at.purse('8801').balance).toBeCloseTo(before - 600, 6)
    expect(accounts.leftOf(accounts.vouchersOf(at.cardOf('8802'))[0]!)).toBe(6)
    expect(
      accounts.holds(accounts.couponsOf(at.cardOf('8801').memberId).find(({ id }) => id === couponId)!),
    ).toBe(false)
    await expect(at.checkOut([['现金', '671.00']])).rejects.toThrow('已结账')
  })

  it.each<[string, (at: Till) => Promise<unknown>, string]>([
    ['a cent too little', (at) => at.checkOut([['现金', '219.99']]), '不符'],
    ['a cent too much', (at) => at.checkOut([['现金', '220.01']]), '不符'],
    [
      'a payment below zero',
      (at) =>
        at.checkOut([
          ['现金', '230.00'],
          ['微信', '-10.00'],
        ]),
      '金额有误',
    ],
    ['the phone’s own price', (at) => at.checkOut([['现金', '2.00']], { forged: { totalMoney: 1 } }), '不符'],
    ['a gift that no rule gives', (at) => at.checkOut([], { forged: { ruleGiveNumber: 1 } }), '减免'],
    [
      'count vouchers that aren’t there',
      (at) => at.checkOut([], { card: '8801', forged: { quanNumber: 1 } }),
      '次数不足',
    ],
    [
      'a card’s plan without the card',
      (at) => at.plan('钻石卡八折').then(() => at.checkOut([['现金', '180.40']])),
      '不适用',
    ],
    [
      'another member’s coupon',
      (at) => at.coupon('8801', '老客50元券').then(() => at.checkOut([['现金', '170.00']], { card: '8812' })),
      '优惠券',
    ],
    [
      'a plan changed without the right',
      async (at) => {
        at.staff('901').withheld = [changingPlans]
        await at.plan('老客八八折')
        return at.checkOut([['现金', '196.24']])
      },
      '权限',
    ],
    ['a card for what no card pays', (at) => at.checkOut([['会员卡', '220.00']], { card: '8801' }), '可卡付'],
    [
      'more than is on the card',
      (at) =>
        at.checkOut(
          [
            ['会员卡', '151.00'],
            ['现金', '69.00'],
          ],
          { card: '8812' },
        ),
      '余额不足',
    ],
    [
      'a card’s line without a card',
      (at) =>
        at.checkOut([
          ['会员卡', '198.00'],
          ['现金', '22.00'],
        ]),
      '会员卡',
    ],
    ['a card without its check', (at) => at.checkOut([['现金', '220.00']], { card: '8803' }), '未验证'],
    ['a lost card', (at) => at.checkOut([['现金', '220.00']], { card: '8806' }), '无效'],
    [
      'whoever may not settle',
      (at) => at.checkOut([['现金', '220.00']], { phone: people.noTill.phone }),
      '权限',
    ],
  ])('refuses %s', async (_, attempt, reason) => {
    const at = await till(['经典足疗', '精酿啤酒'])
    await expect(attempt(at)).rejects.toThrow(reason)
    expect(at.lines('804').some(({ bill }) => bill)).toBe(false)
  })

  it('takes a card’s check from its line or from before, once', async () => {
    const at = await till(['经典足疗'])
    await at.checkOut([['会员卡', '198.00', { checkSmsCode: '0', password: demoCardPassword }]], {
      card: '8803',
    })
    billOf(at.world, 11, at.time.now(), ['采耳'])
    await at.reprice({ detailList: (await at.read()).slice(1) })
    const inCash = () => at.checkOut([['现金', '88.00']], { card: '8803' })
    await expect(inCash()).rejects.toThrow('未验证')
    const check = { id: at.cardOf('8803').id, type: '1', password: demoCardPassword } as const
    await at.does('POST /api/staffApplet/room/checkPassword', check)
    await inCash()
  })

  it('takes minor items from the principal alone where the store says so', async () => {
    const at = await till(['采耳', '修脚', '银耳羹'])
    at.store.settings.isMiniReal = 1
    await expect(
      at.checkOut(
        [
          ['会员卡', '128.01'],
          ['现金', '85.99'],
        ],
        { card: '8812' },
      ),
    ).rejects.toThrow('本金不足')
    await at.checkOut(
      [
        ['会员卡', '128.00'],
        ['现金', '86.00'],
      ],
      { card: '8812' },
    )
    expect(at.purse('8812')).toEqual({ principal: 0, gift: 22, balance: 22 })
  })

  it('rounds up to the yuan from 50 cents', async () => {
    const at = await till(['桂花糕'], 13)
    await at.checkOut([['现金', '17.00']])
    expect(at.lastBill().reductions).toEqual([{ kind: 'rounding', money: -0.2 }])
  })
})

it('takes a scanned payment once, when it is paid, for what it was', async () => {
  const at = await till(['经典足疗'])
  const scan = (authNo: string, totalFee = '198.00') =>
    at.does('POST /api/billCheckout/checkoutPrePay', { authNo, totalFee })
  const result = (payTrace: string) => at.does('POST /api/billCheckout/getResult', { payTrace })
  await expect(result((await scan('13000044')).terminal_trace)).rejects.toThrow('余额不足')

  const { terminal_trace: payTrace } = await scan('13000077')
  expect((await scan('13000077')).terminal_trace).toBe(payTrace)
  await expect(scan('13000077', '1.00')).rejects.toThrow('已使用')
  await expect(result(payTrace)).rejects.toMatchObject({ errCode: SCAN_PENDING })
  const pay = (money = '198.00') => at.checkOut([['扫呗支付', money, { payTrace }]])
  await expect(pay()).rejects.toThrow('等待')
  at.time.advance(5000)
  await result(payTrace)
  await expect(pay('100.00')).rejects.toThrow('金额不符')
  await pay()

  billOf(at.world, 11, at.time.now(), ['经典足疗'])
  await at.reprice({ detailList: (await at.read()).slice(1) })
  await expect(pay()).rejects.toThrow('已结账')
  // The scan stays paid, even after a bill has used it.
  await result(payTrace)
})
