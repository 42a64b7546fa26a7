import { isOn } from '@contract'
import { moneyOf, roundToCent, total } from '../../core/amounts'
import { randomFor, type Random } from '../../core/random'
import { giftShare } from '../../ledger/accounts'
import { dueOf } from '../../ledger/books'
import {
  costOf,
  methodOf,
  payMethods,
  type Bill,
  type Line,
  type Payment,
  type Reduction,
} from '../../ledger/records'
import type { Past } from './days'

const platforms = payMethods.filter((method) => method.groupBuy).map((method) => method.id)
const ready = payMethods
  .filter((method) => method.cash && !method.groupBuy && !method.scan)
  .map((method) => method.id)
const byPhone = [methodOf('微信'), methodOf('支付宝')]
const YUAN_A_POINT = 10

/** In stores that scan payment codes, some guests who pay by phone pay that way. */
function asTaken({ store, newSideId }: Past, payment: Payment, paidAt: number): Payment {
  const scans = isOn(store.settings.clockSetting?.isScanPayment) && byPhone.includes(payment.methodId)
  return scans && payment.money > 0 && randomFor('scans', store.id, paidAt).chance(0.3)
    ? { ...payment, methodId: methodOf('扫呗支付'), scanId: newSideId() }
    : payment
}

const receipt = (
  past: Past,
  random: Random,
  paidAt: number,
  payments: Payment[],
  reductions: Reduction[] = [],
) => ({
  id: past.newId(),
  paidAt,
  cashierId: random.pick(past.front),
  payments: payments.map((payment) => asTaken(past, payment, paidAt)),
  reductions,
})

/** A receipt by an ordinary payment method; a refund is negative. */
export const receiptFor = (past: Past, random: Random, paidAt: number, money: number) =>
  receipt(past, random, paidAt, [{ methodId: random.pick(ready), money }])

export function takeMoney(
  past: Past,
  random: Random,
  paidAt: number,
  money: number,
  what: Pick<Bill, 'kind'>,
) {
  past.books.enter('bills', { ...receiptFor(past, random, paidAt, money), ...what })
}

/** Settles the lines of past guests. */
export function checkOut(past: Past, random: Random, lines: Line[], paidAt: number) {
  const { holdings, store } = past
  /** A second generator for details that were added later. With `random` they would change everything that follows. */
  const more = randomFor('till', store.id, paidAt)
  const purse = random.chance(0.6) ? random.pick(past.purses) : undefined
  let cardId = purse?.card.id
  const charges = lines.map((line) => ({ line, reductions: [] as Reduction[] }))
  const takeOff = (line: Line, reduction: Reduction) =>
    charges.find((charge) => charge.line === line)!.reductions.push(reduction)
  const reductions: Reduction[] = []
  if (purse) reductions.push({ kind: 'discount', money: roundToCent(total(lines, costOf) * 0.12) })
  else if (random.chance(0.06)) {
    const held = holdings.takeCoupon(lines, paidAt)
    if (held) {
      const { coupon, kind } = held
      takeOff(held.line, { kind: 'coupon', sourceId: coupon.id, name: kind.name, money: kind.money! })
      cardId = held.cardId
    }
  } else if (random.chance(0.02)) {
    const last = lines.at(-1)!
    takeOff(last, { kind: 'free', money: last.price, grantedBy: more.pick(past.grantors) })
  } else if (more.chance(0.25)) {
    const held = holdings.takeVoucher(paidAt, lines)
    if (held) {
      takeOff(held.line!, { kind: 'count', sourceId: held.voucher.id, number: 1, money: held.line!.price })
      cardId = held.voucher.cardId
    }
  }
  const isMember = !!cardId
  const due = roundToCent(total(charges, dueOf) - moneyOf(reductions))
  const money = Math.floor(due)
  if (money < due) reductions.push({ kind: 'rounding', money: roundToCent(due - money) })

  const payment: Payment = { methodId: random.pick(ready), money }
  const payments = [payment]
  /** A few bills are paid in two ways, half by half. */
  const half = money >= 100 && more.chance(0.05) ? Math.floor(money / 2) : 0
  if (purse && purse.principal + purse.gift >= money) {
    const byCard = money - half
    const gift = giftShare(byCard, purse)
    if (half) payments.push({ methodId: payment.methodId, money: half })
    Object.assign(payment, { methodId: methodOf('会员卡'), money: byCard, cardId: purse.card.id, gift })
    purse.gift = roundToCent(purse.gift - gift)
    purse.principal = roundToCent(purse.principal - byCard + gift)
  } else if (random.chance(0.25)) {
    const platform = random.pick(platforms)
    // A member who uses a coupon or a voucher doesn't use a platform's voucher as well.
    if (!isMember || purse) payment.methodId = platform
  } else if (random.chance(0.01)) payment.methodId = methodOf('招待')
  else if (half) {
    payment.money = money - half
    payments.push({ methodId: more.pick(ready.filter((id) => id !== payment.methodId)), money: half })
  }
  const taken = payments.filter((one) => one.money > 0)
  const bill = past.books.settle(charges, receipt(past, random, paidAt, taken, reductions))
  if (!cardId) return
  bill.cardId = cardId
  const points = Math.floor(money / YUAN_A_POINT)
  if (points)
    past.books.enter('points', {
      id: past.newSideId(),
      storeId: store.id,
      cardId,
      at: paidAt,
      points,
      name: '消费积分',
    })
}
