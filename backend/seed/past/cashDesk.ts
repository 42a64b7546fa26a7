import { moneyOf, toCents, total } from '../../core/amounts'
import type { Random } from '../../core/random'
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

const vouchers = payMethods.filter((method) => method.groupBuy).map((method) => method.id)
const ready = payMethods
  .filter((method) => method.cash && !method.groupBuy && !method.scan)
  .map((method) => method.id)

const receipt = (
  { newId, front }: Past,
  random: Random,
  paidAt: number,
  payment: Payment,
  reductions: Reduction[] = [],
) => ({
  id: newId(),
  paidAt,
  cashierId: random.pick(front),
  payments: [payment],
  reductions,
})

/** Money by one of the ordinary ways; a refund is negative. */
export const receiptFor = (past: Past, random: Random, paidAt: number, money: number) =>
  receipt(past, random, paidAt, { methodId: random.pick(ready), money })

export function takeMoney(
  past: Past,
  random: Random,
  paidAt: number,
  money: number,
  what: Pick<Bill, 'kind'>,
) {
  past.books.enter('bills', { ...receiptFor(past, random, paidAt, money), ...what })
}

/** Guests of the past pay for what they had. */
export function checkOut(past: Past, random: Random, lines: Line[], paidAt: number) {
  const purse = random.chance(0.6) ? random.pick(past.purses) : undefined
  const charges = lines.map((line) => ({ line, reductions: [] as Reduction[] }))
  const reductions: Reduction[] = []
  if (purse) reductions.push({ kind: 'discount', money: toCents(total(lines, costOf) * 0.12) })
  else if (random.chance(0.06)) reductions.push({ kind: 'coupon', money: 30 })
  else if (random.chance(0.02))
    charges.at(-1)!.reductions.push({ kind: 'free', money: lines.at(-1)!.price, grantedBy: past.front[0] })
  const due = toCents(total(charges, dueOf) - moneyOf(reductions))
  const money = Math.floor(due)
  if (money < due) reductions.push({ kind: 'rounding', money: toCents(due - money) })

  const payment: Payment = { methodId: random.pick(ready), money }
  if (purse && purse.principal + purse.gift >= money) {
    const gift = giftShare(money, purse)
    Object.assign(payment, { methodId: methodOf('会员卡'), cardId: purse.card.id, gift })
    purse.gift = toCents(purse.gift - gift)
    purse.principal = toCents(purse.principal - money + gift)
  } else if (random.chance(0.25)) payment.methodId = random.pick(vouchers)
  else if (random.chance(0.01)) payment.methodId = methodOf('招待')
  past.books.settle(charges, receipt(past, random, paidAt, payment, reductions))
}
