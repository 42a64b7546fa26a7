/*
 * Checks how corrections of consumption bills and card bills are validated, shown and turned into
 * the decision that is sent. Small builders make the payment lines, sellers and gifts with plain
 * defaults, so that a case names only what matters to it. Faults are tried with both verdicts,
 * since some block only an approval. The decisions are also compared with a copy of the page's
 * data, which they must leave as it was.
 */
import {
  auditStates,
  type BillDiscounts,
  type CardCorrection,
  type ConsumptionCorrection,
  type CorrectedGift,
  type CorrectedLine,
  type SellerShare,
} from '@contract'
import { describe, expect, it } from 'vitest'
import { cardBillDecision, faultOfCardBill, newGift, sharedOut } from './cardBill'
import { billDecision, discountsOf, faultOfBill } from './consumptionBill'
import { choicesFor, hasFixedAmount, hasFixedMethod, newLine, refundOf } from './paymentLines'
import { picturesIn } from './texts'

const { approved, rejected } = auditStates
/**
 * Months count from 0, so this is 5 March 2026, 14:00. A fixed time keeps the expiry checks
 * independent of the day on which the tests run.
 */
const NOW = new Date(2026, 2, 5, 14).getTime()
const request = { id: 7, createTime: '2026-03-05 12:00:00' }

/**
 * Without a third argument the corrected amount equals the settled one, as in a line that nobody
 * has changed.
 */
const line = (name: string, settled: number, corrected: number | string = settled, outTradeNo?: string) => ({
  paymentId: name,
  paymentName: name,
  receiptsMoney: settled,
  outTradeNo,
  changePaymentId: name,
  changePaymentName: name,
  changeReceiptsMoney: corrected,
})
const added = (name: string, money: string): CorrectedLine => ({
  ...newLine(1, NOW),
  changePaymentId: name,
  changePaymentName: name,
  changeReceiptsMoney: money,
})

describe('the payments of a bill', () => {
  // The lines have to add up to both parts of the checkout together: 99.9 + 0.1 = 100.
  const bill = (...cashierList: CorrectedLine[]) =>
    ({ checkout: { realMoney: 99.9, tuanRealMoney: 0.1 }, cashierList }) as ConsumptionCorrection
  const [SUM, METHOD, SCAN] = [/不匹配/, /未选择/, /不得大于/]

  // The first pattern is the fault expected on approval, the second that on rejection; a missing
  // one means no fault. A wrong sum thus stops only an approval, a line without a method both. The
  // raised scans keep the sum at 100, so that only the scan rule can object.
  it.each<[string, CorrectedLine[], RegExp?, RegExp?]>([
    ['the same sum, in tenths', [line('现金', 100, '99.7'), added('微信', '0.1'), added('银行卡', '0.2')]],
    ['an emptied amount', [line('现金', 100, ''), added('微信', '100.')]],
    ['a cent less', [line('现金', 100, '99.99')], SUM],
    ['a line without a method', [line('现金', 100), newLine(1, NOW)], METHOD, METHOD],
    ['a raised scan', [line('扫呗支付', 60, 70), line('现金', 40, 30)], SCAN],
    ['a raised scan behind a lowered one', [line('扫呗支付', 60, 50, 'T1'), line('银盛支付', 40, 50)], SCAN],
  ])('with %s', (_, lines, approving, rejecting) => {
    // No fault becomes an empty text, and `/^$/` matches nothing else, so an unexpected fault
    // fails the case, too.
    expect(faultOfBill(bill(...lines), approved) ?? '').toMatch(approving ?? /^$/)
    expect(faultOfBill(bill(...lines), rejected) ?? '').toMatch(rejecting ?? /^$/)
  })

  it('gives back what all the scanned ones were lowered by', () => {
    // Only the two lines with a trade number count: 40 + 25.10 = 65.10, or 6510 cents. The third
    // scan, without such a number, and the cash add nothing.
    const scans = [line('扫呗支付', 100, 60, 'T1'), line('银盛支付', 25.1, 0, 'T2')]
    expect(refundOf([...scans, line('银盛支付', 30, 10), line('现金', 50, 0)])).toBe(6510)
  })

  it('sends an added line as settled, and keeps it an added one on the page', () => {
    const page = bill(line('现金', 100, ''), added('银盛支付', '100.'))
    // A deep copy, since a change to a line inside the page's list would otherwise show up in both
    // and go unnoticed.
    const before = structuredClone(page)
    const { cashierReduceList, reduceDTO } = billDecision(page, request, approved)
    expect(cashierReduceList).toMatchObject([
      { receiptsMoney: 100, changeReceiptsMoney: '0.00' },
      { paymentName: '银盛支付', receiptsMoney: '100.00', changeReceiptsMoney: '100.00', isAdd: true },
    ])
    expect(reduceDTO).toMatchObject({ ...request, statusType: 2, changeRealMoney: '100.00' })
    expect(page).toEqual(before)
  })

  it('offers each line its own methods, and none to a fixed one', () => {
    const kinds = ['会员卡', '现金', '团购收款', '扫呗支付', '银盛支付'].map((name, id) => ({ id, name }))
    const names = (one: CorrectedLine, all = kinds) => choicesFor(one, all).map(({ name }) => name)
    expect(names(line('现金', 1))).toEqual(['现金', '银盛支付'])
    expect(names(line('扫呗支付', 1))).toEqual(['现金', '扫呗支付', '银盛支付'])
    // The line's own method is offered even if the list of methods lacks it.
    expect(names(line('扫呗支付', 1), kinds.slice(0, 2))).toEqual(['现金', '扫呗支付'])

    const fixed = (one: CorrectedLine) => [hasFixedMethod(one), hasFixedAmount(one)]
    expect(fixed(line('银盛支付', 1, 1, 'T'))).toEqual([true, true])
    expect(fixed(line('银盛支付', 1))).toEqual([false, false])
    expect(fixed({ ...line('现金', 1), changePaymentName: '会员卡' })).toEqual([true, false])
  })
})

// The sum covers all kinds of discount and may be negative: 0.1 + 0.2 - 0.5 gives -0.20. A rate is
// told in tenths, so 0.57 reads 5.7折.
it.each<[BillDiscounts, string, string]>([
  [{ discountMoney: 0 }, '0', ''],
  [{ allDiscountMoney: 5 }, '5.00', '整单折5'],
  [{ discountName: '金卡', discountMoney: 43, allDiscountRate: 0.57 }, '43.00', '金卡43，5.7折优惠'],
  [{ ruleGiveMoney: 0.1, couponMoney: 0.2, zeroMoney: -0.5 }, '-0.20', '减免0.1，优惠券0.2,抹零-0.5'],
  [
    { freeMoney: 88, grantByName: '陈静', singleFreeCause: '投诉' },
    '88.00',
    '单项免88(授权人陈静，原因投诉)',
  ],
  [
    { allFreeMoney: 1, allDiscountMoney: 2, allDiscountRate: 0.85, allGrantByName: '赵云' },
    '3.00',
    '整单免1(授权人赵云) 整单折2(整单折率8.5折，授权人赵云)',
  ],
])('tells the discounts %j', (bill, sum, details) => expect(discountsOf(bill)).toEqual({ sum, details }))

it('finds every picture, with or without the last separator', () => {
  for (const text of ['a/1.png;a/2.png;', 'a/1.png;;a/2.png'])
    expect(picturesIn(text)).toEqual(['a/1.png', 'a/2.png'])
})

describe('a card’s bill', () => {
  const seller = (staffId: number | '', billMoney: number | string): SellerShare => ({ staffId, billMoney })
  const gift = (changes: Partial<CorrectedGift> = {}): CorrectedGift => ({
    type: 1,
    itemId: 1,
    itemName: '采耳',
    itemCode: 'X',
    totalNumber: 5,
    number: 3,
    changeNumber: 5,
    expiryTime: '2026-06-01',
    changeExpiryTime: '2026-06-01',
    ...changes,
  })
  // An added gift with every choice made; its number stays 1 unless a case sets it to 0.
  const chosen = { ...newGift(1, NOW), type: 1, itemId: 1, changeExpiryTime: '2026-06-01' }
  type Parts = Partial<CardCorrection> & { sellers?: SellerShare[] }
  // The payment is corrected from 300 to 100, so the sellers' shares are measured against 100.
  const bill = ({ sellers = [], ...lists }: Parts) =>
    ({
      checkout: { realMoney: 300, royaltyList: sellers, changeIntegralScore: '' },
      cashierList: [line('现金', 300, '100')],
      giveMoneyList: [],
      itemList: [],
      extraItemList: [],
      ...lists,
    }) as CardCorrection
  const past = '2026-03-01'

  // Shares of exactly 100 pass, 100.01 don't, and an amount without a seller counts as well. A
  // past date is a fault only if it was moved and some of the gift is left. Without an earlier
  // date, only an extra gift counts as moved.
  it.each<[Parts, string?]>([
    [{ sellers: [seller(1, 100), seller('', '')], itemList: [gift({ changeNumber: 0 })] }],
    [{ sellers: [seller(1, '')] }, '请填写完整的销售提成信息'],
    [{ sellers: [seller(1, 60), seller('', '40.01')] }, '销售提成金额不能超过充值金额'],
    [{ itemList: [newGift(1, NOW)] }, '有赠送内容的类型、名称、赠送次数或到期时间未选择'],
    [{ extraItemList: [newGift(2, NOW)] }, '有额外赠送内容的类型、名称、赠送次数或到期时间未选择'],
    [{ itemList: [{ ...chosen, changeNumber: 0 }] }, '有新增赠送内容的赠送数量未选择'],
    [{ extraItemList: [{ ...chosen, changeNumber: 0 }] }, '有新增额外赠送内容的赠送数量未选择'],
    [{ itemList: [gift({ changeExpiryTime: past })] }, '到期时间不能小于当前时间'],
    [{ itemList: [gift({ changeExpiryTime: past, expiryTime: past })] }],
    [{ itemList: [gift({ changeExpiryTime: past, number: 0 })] }],
    [{ itemList: [gift({ changeExpiryTime: past, expiryTime: '' })] }],
    [{ extraItemList: [gift({ changeExpiryTime: past, expiryTime: '' })] }, '到期时间不能小于当前时间'],
    [{ cashierList: [newLine(0, NOW)] }, '有支付方式未选择！'],
  ])('is checked alike for both decisions, case %#', (parts, fault) => {
    for (const verdict of [approved, rejected]) expect(faultOfCardBill(bill(parts), verdict, NOW)).toBe(fault)
  })

  it('shares its corrected sum among those who are chosen, and drops what is left', () => {
    // Three rows have a seller: 10000 cents / 3 is 3333 each, and one cent is left over. The row
    // without a seller keeps its 7.
    const sellers = [seller(1, 300), seller(2, '5'), seller('', 7), seller(3, 0)]
    expect(sharedOut(bill({ sellers })).map(({ billMoney }) => billMoney)).toEqual([
      '33.33',
      '33.33',
      7,
      '33.33',
    ])
  })

  it('sends the exact gift money that is paid out, and all gifts in one list', () => {
    const money = (changeGiveMoney: string, isHandle: boolean) => ({
      giveMoney: 50,
      giveType: 1,
      timerTime: '',
      changeGiveMoney,
      isHandle,
    })
    // Only handled rows are paid out: 12.5 and an empty amount that counts as 0, but not the 100.
    const page = bill({
      giveMoneyList: [money('12.5', true), money('', true), money('100', false)],
      itemList: [{ ...chosen, changeNumber: 4 }],
      extraItemList: [gift({ changeNumber: 1 })],
    })
    const before = structuredClone(page)
    // The added gift takes its number and date from the corrected fields; the existing one keeps
    // its 3 beside the corrected 1.
    expect(cardBillDecision(page, request, approved)).toMatchObject({
      reduceDTO: { changeGiveMoney: 12.5, changeTotalGiveMoney: 12.5, changeIntegralScore: 0 },
      giveMoneyList: [{}, { changeGiveMoney: '0.00' }, {}],
      itemList: [
        { number: 4, expiryTime: '2026-06-01' },
        { number: 3, changeNumber: 1 },
      ],
    })
    expect(page).toEqual(before)
  })
})
