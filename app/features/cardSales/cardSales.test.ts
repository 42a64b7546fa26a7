import type { CardTypeNode, IncludedEntry, RechargeRule } from '@contract'
import { describe, expect, it } from 'vitest'
import { daysUntil, missingGifts, type ExtraLine } from './gifts'
import { openingOrder, rechargeOrder, type Sale, type TypeTerms } from './order'
import { giftTexts, termsText, validityText } from './texts'

const now = new Date('2025-01-20T23:30').getTime()
const none = { item: [], goods: [] }
const entry = (itemName: string): IncludedEntry => ({
  id: itemName,
  itemName,
  number: 2,
  price: 88,
  mainPicture: null,
  validityDay: 10,
})
const extra = (label: string): ExtraLine => ({
  id: 7,
  label,
  code: 'X07',
  price: 98,
  isChain: false,
  mainPicture: '',
  number: 3,
  validityDay: 30,
})
const ruleOf = (terms: Partial<RechargeRule>): RechargeRule => ({
  id: 1,
  rechargeName: '',
  rechargeMoney: 1000,
  totalGiveMoney: 200,
  accountType: 1,
  firstAccountMoney: 50,
  periodizationType: 0,
  periodizationCount: 0,
  periodizationMoney: '',
  goodItemExpiryDay: 0,
  giveItemsType: 1,
  giveItemsNum: 0,
  items: [],
  giveGoodsType: 1,
  giveGoodsNum: 0,
  goods: [],
  storeList: [11, 12],
  chain: true,
  isOpen: 1,
  ...terms,
})
const inMonths = (
  periodizationType: number,
  periodizationMoney: string | number[],
  totalGiveMoney: number,
) => ({
  accountType: 3,
  periodizationCount: 3,
  periodizationType,
  periodizationMoney,
  totalGiveMoney,
})

describe('an order', () => {
  const cardType = { id: 5, type: 1, cardName: '金卡', chain: false, storeList: [11] }
  const member = { id: 9, name: '王&#%"', phone: '13700000001' }
  const card = {
    id: 8,
    cardNo: 'N1',
    typeId: 5,
    typeName: '金卡',
    type: 1,
    userId: 9,
    userName: member.name,
    phone: member.phone,
  }
  function ordersOn(terms: Sale['terms'], gifts: Partial<Sale> = {}) {
    const sale = { terms, included: none, extras: none, staffId: 3, isCardSms: 1, now, ...gifts }
    const opening = openingOrder(sale, { cardType, member, cardNo: 'N1', cardCode: '', remark: '' })
    return { opening, recharge: rechargeOrder(sale, card) }
  }

  it.each([
    {
      name: 'a gift at once',
      terms: {},
      both: {
        realMoney: 1000,
        giveType: 1,
        giveMoney: 200,
        firstAccountMoney: 0,
        periodizationMoney: '',
        monthGive0: '',
      },
      opening: { monthGiveTotal: 0 },
      recharge: { monthGiveTotal: 200, totalGiveMoney: 200 },
    },
    {
      name: 'the same every month',
      terms: inMonths(1, '100,100,100', 350),
      both: {
        firstAccountMoney: 50,
        monthGiveTotal: 350,
        monthGive: 100,
        monthGive1: 0,
        periodizationMoney: '100,100,100',
      },
      opening: { giveMoney: 50 },
      recharge: { giveMoney: 350 },
    },
    ...['100,200,300', [100, 200, 300]].map((months) => ({
      name: `an amount for each month, as ${typeof months}`,
      terms: inMonths(2, months, 650),
      both: { monthGive: 0, monthGive4: 0, monthGive12: 0, periodizationCount: 3 },
      opening: { monthGive0: 100, monthGive2: 300, monthGive3: 0, periodizationMoney: '100,200,300' },
      recharge: { monthGive0: 0, monthGive1: 100, monthGive3: 300, periodizationMoney: '0,100,200,300' },
    })),
    {
      name: 'more than a year',
      terms: inMonths(2, '1,2,3,4,5,6,7,8,9,10,11,12,13', 141),
      both: {},
      opening: { monthGive12: 13 },
      recharge: { monthGive13: 13 },
    },
  ])('spells out $name, the second time as the first', ({ terms, both, opening, recharge }) => {
    const rule = ruleOf(terms)
    ordersOn(rule)
    expect(ordersOn(rule)).toMatchObject({
      opening: { ...both, ...opening },
      recharge: { ...both, ...recharge },
    })
  })

  it('names member, card and seller, and takes the stores from the type or from the rule', () => {
    const own: TypeTerms = { ...ruleOf({}), ...cardType, cardMoney: 500, rechargeMoney: 500, isType: true }
    const { opening } = ordersOn(own)
    const { recharge } = ordersOn(ruleOf({}))
    const both = {
      name: '王&#%" 13700000001',
      userId: 9,
      typeId: 5,
      cardName: '金卡',
      cardNo: 'N1',
      isCardSms: 1,
    }
    expect(opening).toMatchObject({
      ...both,
      cardType: 1,
      chain: false,
      saleList: [{ staffId: 3, billMoney: 500 }],
    })
    expect(recharge).toMatchObject({ ...both, id: 8, chain: true, storeList: [11, 12] })
    expect(['id', 'typeName', 'totalGiveMoney'].filter((field) => field in opening)).toEqual([])
    expect(recharge).not.toHaveProperty('cardType')
  })

  it.each([
    [null, 1000],
    [0, 1000],
    [300, 300],
  ])('on a rule with the card price %s costs %i, but its recharge what the rule says', (cardMoney, price) => {
    const { opening, recharge } = ordersOn(ruleOf({ cardMoney }))
    expect([opening.realMoney, recharge.realMoney]).toEqual([price, 1000])
  })

  it('lists its gifts in the order of its kind, included ones for the days of the terms', () => {
    const gifts = {
      included: { item: [entry('采耳')], goods: [entry('龙井')] },
      extras: { item: [extra('修脚')], goods: [extra('果盘')] },
    }
    const listed = ({ itemList }: ReturnType<typeof openingOrder>) =>
      itemList.map((line) => `${line.itemName} ${line.sourceType}${line.type} ${line.validityDay}`)
    const { opening } = ordersOn(ruleOf({ goodItemExpiryDay: 90 }), gifts)
    expect(listed(opening)).toEqual(['果盘 22 30', '龙井 12 90', '修脚 21 30', '采耳 11 90'])
    expect(listed(ordersOn(ruleOf({}), gifts).recharge)).toEqual([
      '果盘 22 30',
      '修脚 21 30',
      '采耳 11 10',
      '龙井 12 10',
    ])
    expect(opening.itemList[0]).toMatchObject({
      itemId: 7,
      itemCode: 'X07',
      number: 3,
      validityDate: '2025-02-19',
    })
  })
})

it('wants exactly as many gifts as the terms say, goods first, and none where the choice is free', () => {
  const terms = ruleOf({ giveItemsType: 2, giveItemsNum: 1, giveGoodsType: 2, giveGoodsNum: 2 })
  const goods = [entry('龙井'), entry('普洱')]
  expect(missingGifts(terms, none)).toBe('请选择2个商品')
  expect(missingGifts(terms, { item: [], goods })).toBe('请选择1个项目')
  expect(missingGifts({ ...terms, giveItemsType: 0 }, { item: [], goods })).toBeUndefined()
})

it('counts whole days of the calendar', () => {
  expect(['2025-01-19', '2025-01-20', '2025-02-19'].map((date) => daysUntil(date, now))).toEqual([-1, 0, 30])
})

it.each([
  [{}, '充1000一次性赠送200'],
  [{ accountType: 2 }, '充1000隔日赠送200'],
  [{ ...inMonths(1, '100,100,100', 300), firstAccountMoney: 0 }, '充1000，后续分3期每月赠送100'],
  [
    inMonths(2, '100,200,300', 650),
    '充1000当日赠送50，后续分3期累计赠送650\n（第1个月送100，第2个月送200，第3个月送300）',
  ],
  [{ accountType: 0 }, ''],
])('explains the terms %j', (terms, text) => expect(termsText(ruleOf(terms))).toBe(text))

it('sums a card type up', () => {
  const type = {
    expiryDay: 90,
    immobilizationTime: '2025-12-31 23:59:59',
    giveItemsType: 2,
    giveItemsCount: 5,
    giveItemsNum: 2,
    giveGoodsType: 1,
    goodsTypeCount: 2,
    giveGoodsCount: 3,
  } as CardTypeNode
  expect([1, 2, 3, 4, 5].map((expiryType) => validityText({ ...type, expiryType }))).toEqual([
    '永久有效',
    '发卡日期起90天',
    '首次消费起90天',
    '到2025-12-31有效',
    undefined,
  ])
  expect(giftTexts(type)).toEqual(['2种产品共3次', '5种项目选2种'])
  expect(giftTexts({ ...type, goodsTypeCount: 0, giveItemsCount: 0 })).toEqual([])
})
