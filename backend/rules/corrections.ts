import { cardKinds } from '@contract'
import { moneyOf, roundToCent, total } from '../core/amounts'
import { refuse } from '../core/refusal'
import { giftShare } from '../ledger/accounts'
import { booksOf } from '../ledger/books'
import { subjectOf } from '../ledger/cardBills'
import type { Card, Purse, TopUp, Voucher } from '../ledger/memberRecords'
import { recordOf, typeOf } from '../ledger/members'
import { methodOf, payMethods, type Bill, type Payment } from '../ledger/records'
import { find, findIn, type BillChange, type BillRequest, type TopUpChange } from '../world'
import { accountsOf, usableCard } from './cards'
import type { Here } from './floor'

type Holding = Purse & { points: number }

export const billOf = ({ world, store }: Here, { billId }: BillRequest) =>
  recordOf(world, store, 'bills', billId)!

export const cardOf = ({ world, store }: Here, id: number) => recordOf(world, store, 'cards', id)!

export const vouchersOf = ({ world, store }: Here, bill: Bill): Voucher[] =>
  bill.topUp
    ? booksOf(world, store)
        .all('vouchers')
        .filter(({ billId }) => billId === bill.id)
    : []

/**
 * What cards will hold once all corrections that were checked so far are booked. It keeps several corrections from
 * spending the same money.
 */
export class Holdings {
  private readonly byCard = new Map<number, Holding>()

  of(here: Here, card: Card): Holding {
    if (!this.byCard.has(card.id)) {
      const accounts = accountsOf(here)
      const points = total(accounts.pointsOf(card), (change) => change.points)
      this.byCard.set(card.id, { ...accounts.purseOf(card), points })
    }
    return this.byCard.get(card.id)!
  }

  /** Changes what a card holds; refuses if something would fall below zero. */
  move(here: Here, card: Card, { principal = 0, gift = 0, points = 0 }: Partial<Holding>) {
    const held = this.of(here, card)
    const next = {
      principal: roundToCent(held.principal + principal),
      gift: roundToCent(held.gift + gift),
      points: held.points + points,
    }
    if (next.principal < 0) refuse('会员卡本金不足，不能这样修改')
    if (next.gift < 0) refuse('会员卡赠金不足，不能这样修改')
    if (next.points < 0) refuse('会员卡积分不足，不能这样修改')
    this.byCard.set(card.id, next)
  }
}

const methodWith = (id: number) => find(payMethods, id, '支付方式')

/** True if the money came from a card, a platform or a scanned code: the method of such a payment can't be changed. */
const isFixed = ({ methodId, cardId, scanId }: Payment) =>
  !!(cardId || scanId || methodWith(methodId).groupBuy)

/** Refuses a new payment method by which money can't be taken afterwards. */
function checkChosen(methodId: number) {
  const { name, groupBuy, scan } = methodWith(methodId)
  if (groupBuy || scan || methodId === methodOf('会员卡')) refuse(`支付方式不能改为${name}`)
}

/**
 * Changes a card payment. A lower one returns principal and gift in the proportion in which they were paid; a higher
 * one takes more as the till would.
 */
function cardPaymentOf(here: Here, holdings: Holdings, settled: Payment, money: number): Payment {
  const card = cardOf(here, settled.cardId!)
  const held = holdings.of(here, card)
  const given = settled.gift ?? 0
  const more = roundToCent(money - settled.money)
  if (more > 0) usableCard(here, card.id)
  if (more > roundToCent(held.principal + held.gift)) refuse('会员卡余额不足')
  const gift = roundToCent(more > 0 ? given + giftShare(more, held) : (given * money) / settled.money)
  holdings.move(here, card, { principal: gift - given - more, gift: given - gift })
  return { ...settled, money, gift }
}

/** The corrected payments in the order of the settled ones; removed ones stay in the list with 0. */
function paymentsOf(here: Here, holdings: Holdings, bill: Bill, asked: BillChange, change: BillChange) {
  return change.payments.map(({ methodId, money }, i): Payment => {
    const settled = bill.payments[i]
    if (methodId !== settled?.methodId) {
      if (settled && isFixed(settled)) refuse(`${methodWith(settled.methodId).name}不能改为其他支付方式`)
      checkChosen(methodId)
    }
    if (!settled) return { methodId, money }
    const { name, scan } = methodWith(settled.methodId)
    if (scan && money > settled.money) refuse('扫码支付修改金额不得大于实际支付金额')
    if (isFixed(settled) && money > Math.max(settled.money, asked.payments[i]!.money))
      refuse(`${name}的金额不能高于申请的金额`)
    return settled.cardId && money !== settled.money
      ? cardPaymentOf(here, holdings, settled, money)
      : { ...settled, methodId, money }
  })
}

function topUpOf(here: Here, holdings: Holdings, bill: Bill, paid: number, change: TopUpChange): TopUp {
  const { world, store, time } = here
  const settled = bill.topUp!
  const { points, sellers } = change
  for (const { staffId } of sellers) findIn(world.staff, store, staffId, '销售员工')
  if (new Set(sellers.map(({ staffId }) => staffId)).size < sellers.length) refuse('销售员工重复')
  if (moneyOf(sellers) > paid) refuse('销售提成金额不能超过充值金额')

  const gifts = settled.gifts.map((gift, i) => ({ ...gift, money: change.gifts[i]! }))
  const paidOut = (all: TopUp['gifts']) => moneyOf(all.filter(({ from }) => from <= time.now()))
  const card = cardOf(here, settled.cardId)
  holdings.move(here, card, {
    // The price of a count card pays for its vouchers, so it doesn't change the balance.
    principal: typeOf(world, card).kind === cardKinds.count ? 0 : paid - moneyOf(bill.payments),
    gift: paidOut(gifts) - paidOut(settled.gifts),
    points: points - (settled.points ?? 0),
  })
  return { ...settled, gifts: gifts.filter(({ money }) => money > 0), points, sellers }
}

function checkAddedVouchers({ world, store }: Here, { vouchers }: TopUpChange) {
  for (const { itemId, goodsId, number } of vouchers.filter(({ id }) => !id)) {
    if (!number) refuse('赠送次数有误')
    if (itemId) findIn(world.items, store, itemId, '赠送项目')
    else {
      const { name, offSale, dayPrice } = findIn(world.goods, store, goodsId, '赠送商品')
      if (offSale || dayPrice) refuse(`${name}不能赠送`)
    }
  }
}

function bookVouchers(here: Here, bill: Bill, { vouchers }: TopUpChange) {
  const { world, store, time } = here
  const settled = vouchersOf(here, bill)
  for (const { id, itemId, goodsId, extra, number, expiresAt } of vouchers) {
    const voucher: Omit<Voucher, 'number'> = settled.find((one) => one.id === id) ?? {
      id: world.newId(),
      storeId: store.id,
      cardId: bill.topUp!.cardId,
      billId: bill.id,
      itemId,
      goodsId,
      extra,
      price: subjectOf(world, { itemId, goodsId }).price,
      givenAt: time.now(),
      from: time.now(),
    }
    booksOf(world, store).enter('vouchers', { ...voucher, number, expiresAt })
  }
}

/**
 * Checks a change of a bill, and returns a function that books it. The bill keeps its time, so the change counts for
 * the business day on which it was paid.
 */
export function checkCorrection(here: Here, holdings: Holdings, request: BillRequest, change: BillChange) {
  const bill = billOf(here, request)
  const payments = paymentsOf(here, holdings, bill, request.wish, change)
  if (!bill.topUp && moneyOf(payments) !== moneyOf(bill.payments)) refuse('修改后实收金额和原实收金额不匹配')
  if (change.topUp) checkAddedVouchers(here, change.topUp)
  const topUp = change.topUp && topUpOf(here, holdings, bill, moneyOf(payments), change.topUp)
  const refunds = bill.payments.flatMap(({ scanId, money }, i) =>
    scanId && payments[i]!.money < money ? [{ scanId, money: roundToCent(money - payments[i]!.money) }] : [],
  )

  return (decidedBy: number) => {
    const { world, store, time } = here
    booksOf(world, store).enter('corrections', {
      id: request.id,
      at: time.now(),
      askedBy: request.filedBy,
      decidedBy,
      before: structuredClone({ bill, vouchers: vouchersOf(here, bill) }),
      booked: change,
      refunds,
    })
    bill.payments = payments.filter(({ money }) => money > 0)
    bill.remark = (change.remark ?? bill.remark) || undefined
    if (!change.topUp) return
    bill.topUp = topUp
    bookVouchers(here, bill, change.topUp)
  }
}
