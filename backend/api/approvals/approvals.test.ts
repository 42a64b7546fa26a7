/*
 * Drives the approval endpoints on a seeded floor and checks what a decision leaves behind in
 * bills, cards, vouchers, commissions and reports. deskOf sets up the floor, and its review opens
 * a pending correction as an editable page. A test edits that page, sends it, and then looks at
 * the live bill and the card's purse. Where a seeded bill won't do, checkOut or createCard makes
 * one through the till, and reviewLast files a correction of it. Tests build their own desk,
 * because a decision can't be repeated on the same request.
 */
import {
  cardStates,
  type CardBillDecision,
  type CardCorrection,
  type CashierLine,
  type CheckoutOrder,
  type CorrectedLine,
  type Id,
  type MemberCardDTO,
  type Verdict,
} from '@contract'
import { describe, expect, it } from 'vitest'
import { billOf as roomBill } from '../../testing/bill'
import { floorOf, MINUTE } from '../../testing/floor'
import { booksOf } from '../../ledger/books'
import { commissionsIn, ofKind } from '../../ledger/commissions'
import { methodOf } from '../../ledger/records'
import { fileRequest } from '../../rules/approvals'
import { accountsOf } from '../../rules/cards'
import { paymentsFrom } from '../../rules/payments'
import { billOf, cardOf, vouchersOf } from '../../rules/corrections'
import { people } from '../../seed/people'
import { regularsCardId, regularsId } from '../../seed/regulars'
import { ofStore, type Approval, type BillChange, type BillRequest } from '../../world'
import { approvalCommand, fileSample } from './command'

const STAFF_LIST = 'POST /api/staffAppletUser/getUntreatedDetailList'
const OWNER_LIST = 'POST /api/homeAppletStoreManage/getUntreatedDetailList'
const DECIDE = 'POST /api/staffAppletUser/updateUntreatedDetail'
/**
 * Carries an id and a verdict but no lines, so an approval books the values that the cashier asked
 * for.
 */
const AS_ASKED = 'GET /api/staffApplet/room/reverseReduceById'
const ALL = 'GET /api/staffAppletUser/batchUpdateUntreatedDetail'

function deskOf(storeId = 11) {
  const floor = floorOf(storeId)
  const { world, store, does } = floor
  const books = booksOf(world, store)
  // Finds the first request without a decision, so after that one is decided the same call gives
  // another one, or none. Keep the request if a test needs it later.
  const pending = (kind: Approval['kind'], inStore = storeId) =>
    world.approvals.find((one) => one.storeId === inStore && one.kind === kind && !one.decision)!

  /** Opens a pending correction, as a phone does. */
  async function review(kind: BillRequest['kind'], request = pending(kind) as BillRequest) {
    // The type must fit the request: 3 for a bill and 4 for a card's bill. With the wrong one, the
    // endpoint says that the request doesn't exist.
    const read = async () =>
      (await does('GET /api/staffApplet/room/getByStatusType', {
        id: request.id,
        statusType: kind === 'bill' ? 3 : 4,
      })) as CardCorrection
    const page = await read()
    // This is the record in the books and not a copy, so tests see a booked correction in it
    // without reading it again.
    const bill = billOf(floor, request)
    const card = cardOf(floor, Number(page.checkout.cardId))
    // Builds the decision when it is called, so edits made to the page after review() are sent
    // too. The page has two lists of gifts but a decision has one, so they are joined here.
    // Verdict 2 approves and 3 rejects.
    const send = (statusType: Verdict = 2) =>
      does(`POST /api/staffApplet/room/${kind === 'bill' ? 'reverseReduce' : 'mcReverseReduce'}`, {
        cashierReduceList: page.cashierList,
        giveMoneyList: page.giveMoneyList,
        itemList: [...(page.itemList ?? []), ...(page.extraItemList ?? [])],
        saleList: page.checkout.royaltyList,
        reduceDTO: { ...page.checkout, id: request.id, statusType, changeRealMoney: '' },
      } as CardBillDecision)
    const lines = page.cashierList
    // Shifts money between two lines, given by index, and keeps the total, so that a test gets
    // past the check of the sum. Number() matters because amounts can be texts, which + would join
    // instead of add.
    const move = (money: number, from: number, to: number) => {
      lines[from]!.changeReceiptsMoney = Number(lines[from]!.changeReceiptsMoney) - money
      lines[to]!.changeReceiptsMoney = Number(lines[to]!.changeReceiptsMoney) + money
    }
    return {
      request,
      page,
      lines,
      move,
      bill,
      card,
      read,
      send,
      // A function, so that a test can compare the purse before and after a decision.
      purse: () => accountsOf(floor).purseOf(card),
    }
  }

  // The day is fixed. The seeded bills under correction count for it, which is how tests see that
  // a correction changes the totals of that day and not of the day of approval.
  const yesterday = () =>
    does('POST /api/businessStatistics/getDetailCombine', { timeStart: '2026-03-04', timeEnd: '2026-03-04' })
  return { ...floor, books, pending, review, yesterday, owner: floor.as(people.owner.phone) }
}
type Desk = ReturnType<typeof deskOf>
type Review = Awaited<ReturnType<Desk['review']>>

describe('a request', () => {
  it('is listed by state and kind: for staff in the store of their login, for an owner in all', async () => {
    const { does, owner, as } = deskOf()
    const types = async (auditFlag: string, type: string) =>
      (await does(STAFF_LIST, { auditFlag, type })).list.map((todo) => `${todo.type}/${todo.auditFlag}`)
    expect(await types('1', '')).toEqual(['1/1', '1/1', '2/1', '2/1', '3/1', '4/1'])
    // The flag only separates pending from decided, so 2 also brings the rejected 4/3. Type 3
    // covers both kinds of correction, so the card's bill, type 4, is listed as well.
    expect(await types('2', '3')).toEqual(['4/3', '3/2'])
    const { list } = await owner(OWNER_LIST, { auditFlag: '1', type: '2' })
    expect(list.map(({ storeId }) => storeId).sort()).toEqual([11, 11, 13, 13])
    // She has every right, but isn't named.
    expect((await as(people.noTill.phone)(STAFF_LIST, { auditFlag: '1', type: '' })).total).toBe(0)
  })

  it('takes the word of those it names, in any store of an owner’s, and only once', async () => {
    const { does, as, owner, pending, world, backend } = deskOf()
    // Split like a command line: 12.5 is taken as the amount, and the three words after it are
    // joined with spaces into the remark.
    approvalCommand.run(backend, ['punishment', '13', '12.5', '靠窗', '&', '<b>'])
    const { id } = world.approvals.at(-1)!
    const decision = { id, type: 2, auditFlag: 2 } as const
    // Three different refusals: the approver is signed in to another store, the person isn't named
    // in the request, and a bill's correction can't be decided through this endpoint.
    await expect(does(DECIDE, decision)).rejects.toThrow('请先切换到云溪足道·城西店')
    await expect(as(people.noTill.phone)(DECIDE, decision, 13)).rejects.toThrow('申请不存在')
    await expect(does(DECIDE, { ...decision, id: pending('bill').id, type: 3 })).rejects.toThrow('申请不存在')

    await owner('POST /api/homeAppletStoreManage/updateUntreatedDetail', decision)
    await expect(does(DECIDE, { ...decision, auditFlag: 3 }, 13)).rejects.toThrow('已审核通过，不能重复审核')
    expect(booksOf(world, world.storeOf(13)).all('tasks').at(-1)).toMatchObject({
      id,
      kind: 'punishment',
      name: '迟到',
      money: 12.5,
      remark: '靠窗 & <b>',
    })
  })

  it('books nothing when it is rejected, whatever lines come with the word', async () => {
    const { does, pending, review, books } = deskOf()
    const { lines, bill, send } = await review('bill')
    const before = JSON.stringify([bill, books.all('tasks')])
    // An approval would refuse a negative amount. The rejection goes through because its lines
    // aren't read at all.
    lines[0]!.changeReceiptsMoney = -1
    await send(3)
    await does(DECIDE, { id: pending('reward').id, type: 2, auditFlag: 3 })
    expect(JSON.stringify([bill, books.all('tasks')])).toBe(before)
    await expect(send()).rejects.toThrow('已被驳回')
  })
})

describe('the correction of a bill', () => {
  // The bill was paid with 200 from a card, scans of 150 and 100, 100 and 85 in cash, and 158 through a platform.
  it('gives the card its money back, refunds the scans, and counts for the bill’s own day', async () => {
    const { review, yesterday, books, owner, staff } = deskOf()
    const { request, page, lines, move, bill, purse, send, read } = await review('bill')
    // The platform's money is kept apart: 200 + 150 + 100 + 100 + 85 = 635, and the 158 stands
    // beside it.
    expect(page.checkout).toMatchObject({
      realMoney: 635,
      tuanRealMoney: 158,
      buyMoney: 912,
      zeroMoney: 0.28,
    })
    expect(lines.at(-1)).toMatchObject({ paymentName: '团购收款', changePaymentName: '团购收款' })
    expect(purse()).toEqual({ principal: 840, gift: 210, balance: 1050 })
    const before = await yesterday()

    move(50, 0, 3)
    move(100, 2, 3)
    // The order of the lines doesn't matter, nor what the phone says was settled.
    for (const line of lines.reverse()) line.receiptsMoney = 1
    await send()
    await expect(send()).rejects.toThrow('不能重复审核')

    // Five payments are left of six, because the scan that was set to 0 is dropped. The 85
    // therefore moves up to index 3.
    expect(bill.payments.map(({ money }) => money)).toEqual([150, 150, 250, 85, 158])
    expect(bill.payments[3]!.methodId).toBe(methodOf('微信'))
    // The 50 goes back as 40 of principal and 10 of gift, the same 4 to 1 as in the purse of 840
    // and 210.
    expect(purse()).toEqual({ principal: 880, gift: 220, balance: 1100 })
    const after = await yesterday()
    // Only the card's 50 is new here. The 100 that changed from a scan to another method was
    // already counted in cashMoney.
    expect(after).toEqual({ ...before, cashMoney: before.cashMoney + 50 })
    const reports = await owner('POST /api/staffAppletUser/getStaffMsgPage', { offset: 1, module: 10 })
    expect(JSON.parse(reports.list.find(({ storeId }) => storeId === 11)!.ext!).cash).toBe(after.cashMoney)

    // An array has to match in length too, so the scan's 100 is the one refund, and the 50 for the
    // card isn't listed among them.
    expect(books.entered('corrections', request.id)).toMatchObject({
      askedBy: staff('912').id,
      decidedBy: staff('901').id,
      refunds: [{ money: 100 }],
    })
    // Opened again, a decided request still shows what was settled before it, next to the
    // corrected value.
    expect((await read()).cashierList[2]).toMatchObject({ receiptsMoney: 100, changeReceiptsMoney: 0 })
  })

  // A line without an id, as a phone would send for a payment that the approver adds.
  const paidBy = (name: string, money: number) =>
    ({ changePaymentId: methodOf(name), changeReceiptsMoney: money }) as CorrectedLine
  // Each edit breaks one rule and leaves the rest intact, so that the expected reason is the one
  // that answers. The last two send a settled line without its id, and the same id twice.
  it.each<[string, (review: Review) => unknown]>([
    ['不匹配', ({ lines }) => (lines[3]!.changeReceiptsMoney = '100.01')],
    ['金额有误', ({ move }) => move(200, 3, 4)],
    [
      '不得大于实际支付金额',
      ({ move, lines }) => {
        // The scan was paid with 150, so 151 is too much. The 999 claims that more was settled,
        // and must not help.
        move(1, 3, 1)
        lines[1]!.receiptsMoney = 999
      },
    ],
    ['会员卡的金额不能高于', ({ move }) => move(1, 3, 0)],
    ['会员卡不能改为其他', ({ lines }) => (lines[0]!.changePaymentId = methodOf('现金'))],
    ['平台团购不能改为其他', ({ lines }) => (lines[5]!.changePaymentId = methodOf('现金'))],
    ['不能改为扫呗支付', ({ lines }) => (lines[3]!.changePaymentId = methodOf('扫呗支付'))],
    [
      '不能改为会员卡',
      ({ lines, move }) => {
        lines.push(paidBy('会员卡', 0))
        move(1, 3, 6)
      },
    ],
    ['支付方式不存在', ({ lines }) => (lines[3]!.changePaymentId = 99)],
    ['与账单不符', ({ lines }) => lines.splice(3, 1, paidBy('现金', 100))],
    ['与账单不符', ({ lines }) => lines.push({ ...lines[3]!, changeReceiptsMoney: 0 })],
  ])('is refused: %s', async (reason, edit) => {
    const review = await deskOf().review('bill')
    const before = JSON.stringify(review.bill)
    edit(review)
    await expect(review.send()).rejects.toThrow(reason)
    // A refusal must also leave the request undecided, so that the approver can mend the lines and
    // send them again.
    expect([JSON.stringify(review.bill), review.request.decision]).toEqual([before, undefined])
  })

  it('can’t be asked for twice at a time', () => {
    const { world, pending } = deskOf()
    // The new id makes it a different request, so it is the shared bill that gets it refused.
    expect(() => fileRequest(world, { ...pending('bill'), id: 1 })).toThrow('已有待审核的修改')
  })
})

describe('the correction of a card’s bill', () => {
  it('changes money, gifts, points, vouchers and sellers', async () => {
    const desk = deskOf()
    const { review, yesterday, staff, world, time } = desk
    const { page, lines, bill, card, purse, send } = await review('cardBill')
    const before = await yesterday()
    expect(page.extraItemList).toMatchObject([{ itemName: '经典足疗', totalNumber: 5, number: 3 }])

    lines[2]!.changeReceiptsMoney = '365.50'
    page.giveMoneyList[0]!.changeGiveMoney = '12.5'
    page.giveMoneyList[1]!.changeGiveMoney = 0
    page.checkout.changeIntegralScore = '290'
    page.checkout.royaltyList = ['901', '08'].map((no) => ({ staffId: staff(no).id, billMoney: '1450.25' }))
    // A row without a seller is skipped and not refused.
    page.checkout.royaltyList.push({ staffId: '', billMoney: 0 })
    page.extraItemList[0]!.changeNumber = 0
    page.itemList[1] = { ...page.itemList[1]!, changeNumber: 4, changeExpiryTime: '2027-01-31 23:59:59' }
    // Without an id the copy counts as an added gift, and type 2 makes it an extra one.
    page.extraItemList.push({ ...page.itemList[2]!, id: undefined, changeNumber: 3, giveItemType: 2 })
    await send()

    expect(purse()).toEqual({ principal: 2900.5, gift: 12.5, balance: 2913 })
    expect((await yesterday()).nonBusinessMoney).toBe(before.nonBusinessMoney - 99.5)
    const accounts = accountsOf(desk)
    expect(accounts.pointsOf(card)).toMatchObject([{ points: 290 }])
    // The settled gift that was set to 0 stays in the list with nothing left, and the added one
    // comes last with 3.
    expect(accounts.vouchersOf(card).map(accounts.leftOf)).toEqual([2, 4, 1, 1, 0, 3])
    // A gift is valid through the whole chosen day, so it ends at the midnight after it.
    expect(time.text(vouchersOf(desk, bill)[1]!.expiresAt)).toBe('2027-02-01 00:00:00')
    // The window starts at the payment itself, which shows that the commissions belong to the time
    // of the sale and not to that of the correction.
    const earned = commissionsIn(world, desk.store, { from: bill.paidAt, to: bill.paidAt + 1 })
    expect(ofKind(earned, 'card').map(({ staffId, before }) => [staffId, before])).toEqual([
      [staff('901').id, 1450.25],
      [staff('08').id, 1450.25],
    ])
    expect(booksOf(world, desk.store).all('corrections').at(-1)!.refunds).toMatchObject([
      { money: 40 },
      { money: 25 },
    ])
    time.advance(100 * 24 * 60 * MINUTE)
    // A further 500 of gift money becomes usable only with time, so the purse held just the 12.5
    // at first.
    expect(purse().gift).toBe(512.5)
  })

  /** Lets the card pay for something else meanwhile. */
  function spend({ books, world, time }: Desk, cardId: Id, money: number, gift: number) {
    // Enters a bill straight into the books, past the till, which is enough to lower the card's
    // purse.
    const payments = [{ methodId: methodOf('会员卡'), money, gift, cardId: Number(cardId) }]
    const receipt = { id: world.newId(), paidAt: time.now(), cashierId: 0, reductions: [] }
    books.enter('bills', { ...receipt, kind: 'consumption', payments })
  }
  const foreign = <T extends { storeId: number }>(list: T[]) => list.find(({ storeId }) => storeId === 13)!

  // The date 2026-02-30 is refused because dayjs rolls it over to March, so it no longer equals
  // the text that was sent. "永久有效" is refused because this gift was neither settled nor asked for
  // without an expiry date.
  it.each<[string, (review: Review, desk: Desk) => unknown]>([
    ['不能超过充值金额', ({ lines }) => (lines[2]!.changeReceiptsMoney = 0)],
    [
      '销售员工不存在',
      ({ page }, { world }) => (page.checkout.royaltyList[0]!.staffId = foreign(world.staff).id),
    ],
    [
      '赠送项目不存在',
      ({ page }, { world }) =>
        page.itemList.push({ ...page.itemList[0]!, id: '', itemId: foreign(world.items).id }),
    ],
    ['到期时间有误', ({ page }) => (page.itemList[0]!.changeExpiryTime = '2026-02-30')],
    ['到期时间有误', ({ page }) => (page.itemList[0]!.changeExpiryTime = '永久有效')],
    ['赠送次数有误', ({ page }) => (page.itemList[0]!.changeNumber = -1)],
    ['与账单不符', ({ page }) => page.giveMoneyList.pop()],
    ['参数有误', ({ page }) => Object.assign(page.checkout, { royaltyList: undefined })],
    [
      '赠金不足',
      ({ page, card }, desk) => {
        // With 1 of the gift money spent, a corrected gift of 0.99 falls short by 0.01.
        spend(desk, card.id, 61, 1)
        page.giveMoneyList[0]!.changeGiveMoney = '0.99'
      },
    ],
    [
      '本金不足',
      ({ page, lines, card }, desk) => {
        // The corrected principal is 1960 + 575 + 64.99 = 2599.99, which is 0.01 less than what
        // was spent. An empty list of sellers is valid, unlike a missing one.
        spend(desk, card.id, 2600, 0)
        page.checkout.royaltyList = []
        lines[2]!.changeReceiptsMoney = '64.99'
      },
    ],
  ])('is refused: %s', async (reason, edit) => {
    const desk = deskOf()
    const review = await desk.review('cardBill')
    const state = () => JSON.stringify([review.bill, vouchersOf(desk, review.bill), review.request])
    const before = state()
    edit(review, desk)
    await expect(review.send()).rejects.toThrow(reason)
    expect(state()).toBe(before)
  })
})

describe('what was paid tonight', () => {
  async function scan({ does }: Desk, receiptsMoney: string) {
    const asked = { authNo: '130001', totalFee: receiptsMoney }
    // The trace ties the line to this scan. Without it the checkout couldn't tell which scan has
    // paid.
    const { terminal_trace: payTrace } = await does('POST /api/billCheckout/checkoutPrePay', asked)
    return { paymentId: methodOf('扫呗支付'), receiptsMoney, payTrace } as CashierLine
  }
  const paid = (name: string, receiptsMoney: string, more?: object) =>
    ({ paymentId: methodOf(name), receiptsMoney, ...more }) as CashierLine

  /** The cashier files a correction of the last bill, and its approver opens it. */
  function reviewLast(
    { world, books, pending, review }: Desk,
    edit: (wish: BillChange) => unknown = () => {},
  ) {
    const { id: billId, payments, topUp } = books.all('bills').at(-1)!
    const vouchers = books.all('vouchers').filter((one) => one.billId === billId)
    // The clone keeps the edits of a wish away from the bill and its vouchers in the books.
    const wish: BillChange = structuredClone({
      payments,
      topUp: topUp && {
        ...topUp,
        points: topUp.points!,
        gifts: topUp.gifts.map((one) => one.money),
        vouchers,
      },
    })
    edit(wish)
    const kind = topUp ? 'cardBill' : 'bill'
    // A pending request of the same kind serves as the pattern, for its approvers among other
    // things. The new id and bill keep it from clashing with that one, as a bill can have one
    // pending correction.
    const request = { ...pending(kind), id: world.newId(), billId, wish } as BillRequest
    fileRequest(world, request)
    return review(kind, request)
  }

  /** Room 804 pays 573.30: by a card, a scan and in cash. */
  async function checkOut(desk: Desk) {
    const { world, time, does } = desk
    const { roomIds } = roomBill(world, 11, time.now(), ['热石SPA', ['桂花糕', 3]])
    const discountList = await does('POST /api/staffApplet/room/getDetailList', { roomIds })
    const cardId = regularsCardId(11, '8801')
    const byCard = paid('会员卡', '333.33', { memberId: cardId })
    // 333.33 + 200.00 + 39.97 = 573.30.
    const cashierCreateList = [byCard, await scan(desk, '200.00'), paid('现金', '39.97')]
    const checkoutCreateDTO = { cardId, discountList, remark: '靠窗' } as CheckoutOrder
    await does('POST /api/staffApplet/room/createCheckout', { cashierCreateList, checkoutCreateDTO })
    return cashierCreateList
  }

  it('a bill of the till is corrected twice: the card is as before, the scan refunded once, the remark kept', async () => {
    const desk = deskOf()
    const { does, books, info } = desk
    const purse = () => accountsOf(desk).purseOf(cardOf(desk, regularsCardId(11, '8801')))
    const before = purse()
    const [, scanned] = await checkOut(desk)

    // The sum stays 573.30, and the scan gives back 50 of its 200.
    const first = await reviewLast(desk, ({ payments: [card, scan, cash] }) => {
      ;[card!.money, scan!.money, cash!.money] = [100.01, 150, 323.29]
    })
    expect(first.page.checkout).toMatchObject({
      roomNames: '804',
      remark: '靠窗',
      buyMoney: 548.4,
      serviceMoney: 24.9,
      realMoney: 573.3,
    })
    // A decision without lines has no remark of its own, so the one from the till must survive it.
    // The second correction sends an empty remark, which removes it.
    await does(AS_ASKED, { id: first.request.id, statusType: 2 })
    expect(first.bill.remark).toBe('靠窗')

    const { lines, page, bill, send } = await reviewLast(desk)
    ;[0, 0, '573.30'].forEach((money, i) => (lines[i]!.changeReceiptsMoney = money))
    page.checkout.remark = ''
    await send()
    expect([bill.payments, bill.remark]).toEqual([[{ methodId: methodOf('现金'), money: 573.3 }], undefined])
    expect(purse()).toEqual(before)
    // The second refund is 150 and not 200, because it is measured against the bill as the first
    // correction left it.
    const refunds = books.all('corrections').flatMap((one) => one.refunds)
    expect(refunds.map(({ money }) => money)).toEqual([50, 150])
    expect(Number((await info('804')).unsettledMoney)).toBe(0)
    // A refunded scan can't pay for anything else.
    expect(() => paymentsFrom(desk, [scanned])).toThrow('扫码支付已结账')
  })

  it('a card that was reported lost since gets money back, but pays no more', async () => {
    const desk = deskOf()
    await checkOut(desk)
    // The wish takes 373.30 - 333.33 = 39.97 more from the card, which a lost card can't pay. The
    // lines sent afterwards return all 333.33 instead.
    const { card, lines, purse, send } = await reviewLast(desk, ({ payments: [card, , cash] }) => {
      ;[card!.money, cash!.money] = [373.3, 0]
    })
    const { balance } = purse()
    card.status = cardStates.lost
    await expect(send()).rejects.toThrow('已过期或无效')
    ;[0, 200, '373.30'].forEach((money, i) => (lines[i]!.changeReceiptsMoney = money))
    await send()
    expect(purse().balance).toBeCloseTo(balance + 333.33)
  })

  it('a card that was just sold is corrected, without the gift that its cashier wanted to add', async () => {
    const desk = deskOf()
    const { does, world, store, staff } = desk
    const typeId = ofStore(world.cardTypes, store).find(({ name }) => name === '金卡')!.id
    const userId = regularsId(11, 4)
    await does('POST /api/staffApplet/member/createCard', {
      cashierCreateList: [await scan(desk, '600.00'), paid('现金', '400.00')],
      memberCardDTO: {
        typeId,
        userId,
        cardNo: 'N1',
        realMoney: 1000,
        giveMoney: 150,
        giveType: 1,
        saleList: [{ staffId: staff('911').id, billMoney: 1000 }],
      } as MemberCardDTO,
    })
    const [one, other] = ofStore(world.items, store)
    // Asks for two extra gifts without an expiry date. That is allowed for them because the wish
    // itself has none.
    const { page, lines, send } = await reviewLast(desk, ({ topUp }) =>
      topUp!.vouchers.push(...[one!, other!].map(({ id }) => ({ itemId: id, number: 2, extra: true }))),
    )
    lines[1]!.changeReceiptsMoney = '0'
    page.checkout.royaltyList[0]!.billMoney = 600
    // An added gift that is set to 0 is left out, so just the other one reaches the card.
    page.extraItemList[0]!.changeNumber = 0
    await send()

    const { cardList } = await does('POST /api/staffApplet/member/get', { id: userId })
    // The scan's 600 is the principal, and with the untouched gift of 150 the balance is 750.
    expect(cardList).toMatchObject([
      {
        balance: 750,
        realMoney: 600,
        itemList: [{ itemName: other!.name, number: 2, expiryTime: '永久有效' }],
      },
    ])
  })
})

describe('from the list', () => {
  it('a correction is booked as it was asked for, under the same checks', async () => {
    const { does, review } = deskOf()
    const { request, bill } = await review('cardBill')
    // One cent above the 2000 that this line was paid with. Approving as asked mustn't get round
    // the limit that holds for sent lines.
    request.wish.payments[0]!.money = 2000.01
    await expect(does(AS_ASKED, { id: request.id, statusType: 2 })).rejects.toThrow('不得大于')
    request.wish.payments[0]!.money = 1960
    await does(AS_ASKED, { id: request.id, statusType: 2 })
    expect(bill.payments.map(({ money }) => money)).toEqual([1960, 575, 465])
  })

  it('all of a kind are approved, or none: also where only two together overdraw a card', async () => {
    const desk = deskOf()
    const { does, backend, review, world } = desk
    const { request: first, card, purse } = await review('bill')
    // Filed later than the first, so it comes second when all are approved.
    const second = fileSample(backend, 'bill') as BillRequest
    const payment = billOf(desk, second).payments[0]!
    payment.cardId = card.id
    card.imported = { principal: 400, gift: 100 }
    // The card has 100 left, and each of the two corrections is to take 60 more from it.
    for (const { wish } of [first, second]) {
      wish.payments[0]!.money += 60
      wish.payments[3]!.money -= 60
    }
    const open = () => world.approvals.filter(({ storeId, decision }) => storeId === 11 && !decision).length
    // The first takes 60 of the 100 and leaves 40, so the second one's 60 fails, and its bill is
    // named. The first must be undone with it: still seven are open and 100 is on the card.
    await expect(does(ALL, { type: '' })).rejects.toThrow(`账单${second.billId}：会员卡余额不足`)
    expect([open(), purse().balance]).toEqual([7, 100])

    await does(AS_ASKED, { id: second.id, statusType: 3 })
    // Type 3 approves the bill's and the card bill's correction together. Of seven requests one
    // was rejected and two are approved, so four stay open, and the card keeps 100 - 60 = 40.
    await does(ALL, { type: '3' })
    expect([open(), purse()]).toEqual([4, { principal: 32, gift: 8, balance: 40 }])
  })
})
