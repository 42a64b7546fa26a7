/*
 * Turns approval requests into the shapes of the contract: a short entry for the list of requests,
 * or the whole of a bill correction. For a correction, the code first settles which state of the
 * bill and which change belong to the request, then hands both to one of two builders, chosen by
 * the request's kind. Both builders share the checkout fields and the cashier rows and add what
 * their sort of bill needs. Settled and wanted values stand side by side in one row, matched by
 * position for payments and gifts of money and by id for vouchers.
 */
import {
  auditStates,
  giftKinds,
  giftSources,
  NO_EXPIRY,
  payKindNames,
  type BillCorrection,
  type BillDiscounts,
  type CardCorrection,
  type ConsumptionCorrection,
  type CorrectedGift,
  type CorrectedLine,
  type ToDoItem,
} from '@contract'
import dayjs from 'dayjs'
import { moneyOf, total } from '../../core/amounts'
import type { EitherContext } from '../../endpoints'
import type { Accounts } from '../../ledger/accounts'
import { booksOf } from '../../ledger/books'
import { subjectOf } from '../../ledger/cardBills'
import type { Voucher } from '../../ledger/memberRecords'
import { holderOf, typeOf } from '../../ledger/members'
import { payMethods, priceOf, type Bill, type Line, type Payment, type Reduction } from '../../ledger/records'
import { requestKinds } from '../../rules/approvals'
import { accountsOf } from '../../rules/cards'
import { billOf, cardOf, vouchersOf } from '../../rules/corrections'
import { find, type Approval, type BillChange, type BillRequest, type VoucherChange } from '../../world'

/**
 * A semicolon follows each path, the last one too: a and b give "a;b;", and no pictures give an
 * empty text.
 */
const pictureText = ({ pictures }: Approval) => pictures.map((path) => `${path};`).join('')
const stateOf = ({ decision }: Approval) => decision?.verdict ?? auditStates.pending

/**
 * Both sorts of request share the common fields. What follows depends on whether the request names
 * a bill or a staff member.
 */
export function todoItem({ world, time }: EitherContext, request: Approval): ToDoItem {
  const { id, storeId, remark } = request
  const nameOf = (staffId: number) => find(world.staff, staffId, '员工').name
  const common = {
    id,
    type: requestKinds[request.kind].type,
    auditFlag: stateOf(request),
    remark,
    storeId,
    storeName: world.storeOf(storeId).name,
    createTime: time.text(request.filedAt),
    createName: nameOf(request.filedBy),
  }
  // Requests with a billId must return here, since the fields read below exist only on the others.
  if ('billId' in request) return { ...common, checkoutCode: String(request.billId) }
  const { staffId, name: typeName, money } = request
  return { ...common, userName: nameOf(staffId), typeName, money, rewardImg: pictureText(request) }
}

/** Payments and gifts of money have no ids in the books, so their position on the bill serves as one. */
export const rowId = (bill: Bill, place: number) => `${bill.id}-${place + 1}`

const isGroupBuy = ({ methodId }: Payment) => !!find(payMethods, methodId, '支付方式').groupBuy
/** Phones have a single name for all platforms' payments. */
const nameOf = (payment: Payment) =>
  isGroupBuy(payment) ? payKindNames.groupBuy : find(payMethods, payment.methodId, '支付方式').name

/**
 * Rows follow the payments of the change, and only the position links them to the settled ones, so
 * a change has to keep their order. With 100 settled and a change to 60 and 40, the first row
 * shows 100 beside 60, the second 0 beside 40 with delFlag 1.
 */
const cashierList = (bill: Bill, change: BillChange) =>
  change.payments.map((corrected, place): CorrectedLine => {
    // Undefined once the change lists more payments than were settled; the fallbacks below then
    // mark the row as new.
    const settled = bill.payments[place]
    return {
      id: rowId(bill, place),
      paymentId: settled?.methodId ?? '',
      paymentName: settled ? nameOf(settled) : '',
      receiptsMoney: settled?.money ?? 0,
      changePaymentId: corrected.methodId,
      changePaymentName: nameOf(corrected),
      changeReceiptsMoney: corrected.money,
      outTradeNo: settled?.scanId ? String(settled.scanId) : undefined,
      delFlag: settled ? 0 : 1,
    }
  })

/**
 * The description is what the requester wrote, while the remark belongs to the bill: the changed
 * one if there is one, else the present one. Group-buy payments are left out of realMoney. For a
 * top-up, the card that was charged takes precedence over the bill's own cardId.
 */
const checkoutOf = (request: BillRequest, bill: Bill, change: BillChange) => ({
  checkoutCode: String(bill.id),
  checkOutType: { consumption: 0, reservation: 0, card: 1, recharge: 2 }[bill.kind],
  statusType: stateOf(request),
  description: request.remark,
  remark: change.remark ?? bill.remark ?? '',
  realMoney: moneyOf(bill.payments.filter((payment) => !isGroupBuy(payment))),
  cardId: bill.topUp?.cardId ?? bill.cardId,
  captureImgs: pictureText(request),
})

function discountsOf({ world }: EitherContext, bill: Bill, lines: Line[]): BillDiscounts {
  const ofKind = (kind: Reduction['kind']) => bill.reductions.filter((one) => one.kind === kind)
  // Reductions of the kind 'count' are read from the lines, not from the bill, which allows
  // splitting them between goods and items.
  const counted = (some: Line[]) =>
    moneyOf(some.flatMap(({ reductions = [] }) => reductions).filter(({ kind }) => kind === 'count'))
  // Name and rate come from the first discount only, while discountMoney covers all of them.
  // Without a discount, the fallbacks are '折扣' and 0.
  const [plan] = ofKind('discount')
  return {
    discountMoney: moneyOf(ofKind('discount')),
    discountName: plan?.name ?? '折扣',
    allDiscountRate: plan?.rate ?? 0,
    ruleGiveMoney: moneyOf(ofKind('gift')),
    quanMoneyGoods: counted(lines.filter(({ goodsId }) => goodsId)),
    quanMoneyItem: counted(lines.filter(({ itemId }) => itemId)),
    tuanMoney: moneyOf(ofKind('groupBuy')),
    couponMoney: moneyOf(ofKind('coupon')),
    zeroMoney: moneyOf(ofKind('rounding')),
    freeMoney: moneyOf(ofKind('free')),
    grantByName: world.staff.find(({ id }) => id === ofKind('free')[0]?.grantedBy)?.name,
  }
}

function ofConsumption(
  context: EitherContext,
  request: BillRequest,
  bill: Bill,
  change: BillChange,
): ConsumptionCorrection {
  const { world, store } = context
  // A line that is on no bill yet has no bill id to match and drops out.
  const lines = booksOf(world, store).lines.filter((line) => line.bill?.id === bill.id)
  // Walks the rooms or tags rather than the lines, so that each is named once: three lines in
  // rooms 3, 3 and 5 give two codes.
  const codesOf = (all: { id: number; code: string }[], field: 'roomId' | 'handId') =>
    all
      .filter(({ id }) => lines.some((line) => line[field] === id))
      .map(({ code }) => code)
      .join(',')
  // Here tuanRealMoney holds exactly the payments that realMoney leaves out, so each payment
  // counts in one of the two.
  return {
    checkout: {
      ...checkoutOf(request, bill, change),
      ...discountsOf(context, bill, lines),
      roomNames: codesOf(world.rooms, 'roomId'),
      handCodes: codesOf(world.handTags, 'handId'),
      buyMoney: total(lines, priceOf),
      serviceMoney: total(lines, ({ fee = 0 }) => fee),
      tuanRealMoney: moneyOf(bill.payments.filter(isGroupBuy)),
    },
    cashierList: cashierList(bill, change),
  }
}

/** The last second in which a voucher is valid. */
const expiryText = (expiresAt?: number) =>
  expiresAt ? dayjs(expiresAt - 1).format('YYYY-MM-DD HH:mm:ss') : NO_EXPIRY

function giftRow(
  { world }: EitherContext,
  accounts: Accounts,
  corrected: VoucherChange,
  settled?: Voucher,
): CorrectedGift {
  // Only some subjects have minutes, hence the check with 'in' below, which leaves the round empty
  // for the rest.
  const { id, name, code, price, chain = false, ...subject } = subjectOf(world, corrected)
  const totalNumber = settled?.number ?? 0
  // What is left never falls below zero: 10 given and 3 used leave 7, 10 given and 12 used leave
  // 0. A voucher that was not on the bill has no id and shows 0 for both numbers, and its present
  // expiry is the wanted one.
  return {
    id: settled?.id,
    type: corrected.itemId ? giftKinds.item : giftKinds.goods,
    itemId: id,
    itemName: name,
    itemCode: code,
    isChain: chain,
    price,
    round: 'minutes' in subject ? subject.minutes : '',
    totalNumber,
    number: settled ? Math.max(totalNumber - accounts.usedOf(settled), 0) : 0,
    changeNumber: corrected.number,
    expiryTime: expiryText((settled ?? corrected).expiresAt),
    changeExpiryTime: expiryText(corrected.expiresAt),
    giveItemType: corrected.extra ? giftSources.extra : giftSources.included,
  }
}

function ofCardBill(
  context: EitherContext,
  request: BillRequest,
  { bill, vouchers }: { bill: Bill; vouchers: Voucher[] },
  change: BillChange,
): CardCorrection {
  const { world, time } = context
  // Both must have a top-up, so this builder is only fit for requests whose kind is not 'bill'.
  const [settled, corrected] = [bill.topUp!, change.topUp!]
  const card = cardOf(context, settled.cardId)
  const { name: memberName, phone } = holderOf(world, card)
  const accounts = accountsOf(context)
  const { balance, principal, gift } = accounts.purseOf(card)
  // Vouchers are matched by id, so their order in the change doesn't matter. One without a match
  // is treated as new.
  const gifts = corrected.vouchers.map((one) =>
    giftRow(
      context,
      accounts,
      one,
      vouchers.find(({ id }) => id === one.id),
    ),
  )
  // Gifts of money may start later: if one of three has reached its start, giveMoney counts that
  // one and totalGiveMoney all three. The same comparison sets isHandle in the list below, where
  // the change must hold an amount for every settled gift, in the same order.
  return {
    checkout: {
      ...checkoutOf(request, bill, change),
      cardNo: card.no,
      memberName,
      phone,
      changeRealMoney: moneyOf(change.payments),
      giveMoney: moneyOf(settled.gifts.filter(({ from }) => from <= time.now())),
      totalGiveMoney: moneyOf(settled.gifts),
      changeTotalGiveMoney: total(corrected.gifts, (money) => money),
      integralScore: settled.points ?? 0,
      changeIntegralScore: corrected.points,
      royaltyList: corrected.sellers.map(({ staffId, money }) => {
        const { cardNo, name } = find(world.staff, staffId, '员工')
        return { staffId, staffCode: cardNo, staffName: name, billMoney: money }
      }),
      cardPO: {
        id: card.id,
        userId: card.memberId,
        type: typeOf(world, card).kind,
        balance,
        realMoney: principal,
        giveMoney: gift,
        integralScore: total(accounts.pointsOf(card), ({ points }) => points),
      },
    },
    cashierList: cashierList(bill, change),
    giveMoneyList: settled.gifts.map(({ money, from, instalment }, place) => ({
      id: rowId(bill, place),
      giveMoney: money,
      changeGiveMoney: corrected.gifts[place]!,
      isHandle: from <= time.now(),
      giveType: instalment ? 1 : 2,
      timerTime: time.text(from),
    })),
    itemList: gifts.filter(({ giveItemType }) => giveItemType === giftSources.included),
    extraItemList: gifts.filter(({ giveItemType }) => giveItemType === giftSources.extra),
  }
}

/** The bill as it was before the correction, beside what was asked for or, once approved, what was booked. */
export function billCorrection(context: EitherContext, request: BillRequest): BillCorrection {
  const corrections = booksOf(context.world, context.store).kept('corrections')
  // The bill as it stands now, which is only shown if no correction from this request onwards has
  // touched it.
  const bill = billOf(context, request)
  // If this request was rejected, a later one may have changed the bill: show it as it was before that.
  const correction = corrections.find(({ id, before }) => before.bill.id === bill.id && id >= request.id)
  // If request 7 was rejected and correction 9 changed the bill later, the state before 9 is
  // shown. The first match is taken, so this counts on corrections being kept in the order of
  // their ids.
  const settled = correction?.before ?? { bill, vouchers: vouchersOf(context, bill) }
  // Only a correction with the request's own id means that it was booked. In the example, 9 is not
  // 7, so the wish of request 7 is shown.
  const change = correction?.id === request.id ? correction.booked : request.wish
  return request.kind === 'bill'
    ? ofConsumption(context, request, settled.bill, change)
    : ofCardBill(context, request, settled, change)
}
