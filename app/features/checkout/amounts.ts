import { isOn, roundings, same, type BillLine, type Id, type MemberCard } from '@contract'
import { centsOf, inYuan, sumOf } from '@/common/cents'
import { isDue, isRefunded, isSettled } from '@/features/bills/lines'

/* The arithmetic of the checkout. Every amount here is in whole cents. */

type MoneyField = Extract<keyof BillLine, `${string}Money`>

/** The sum of these fields over all these lines. */
export const sumIn = (lines: BillLine[], ...fields: MoneyField[]) =>
  sumOf(lines, (line) => sumOf(fields, (field) => centsOf(line[field])))

/**
 * Returns a function that rounds amounts as the store does. Whether it rounds up depends on the cents of `sum` alone,
 * so that all amounts of one bill are rounded the same way.
 */
function roundingOf(isWipe: Id | undefined, sum: number) {
  const toYuan = same(isWipe, roundings.toYuan)
  if (!toYuan && !same(isWipe, roundings.wipe)) return (amount: number) => amount
  const up = toYuan && sum % 100 >= 50 ? 100 : 0
  return (amount: number) => amount && amount - (amount % 100) + up
}

export type Figures = ReturnType<typeof figuresOf>

export function figuresOf(lines: BillLine[], isWipe?: Id) {
  const counted = lines.filter((line) => !isRefunded(line))
  const open = lines.filter(isDue)
  const byCard = open.filter((line) => isOn(line.isCard))
  const sum = sumIn(open, 'totalMoney', 'serviceMoney')
  const round = roundingOf(isWipe, sum)
  return {
    total: sumIn(counted, 'originalMoney', 'serviceMoney'),
    paid: sumIn(lines.filter(isSettled), 'totalMoney', 'serviceMoney'),
    paidToPlatforms: sumIn(counted, 'tuanRealMoney'),
    preferential: sumIn(
      counted,
      'discountMoney',
      'allDiscountMoney',
      'quanMoney',
      'tuanMoney',
      'ruleGiveMoney',
      'couponMoney',
    ),
    waived: sumIn(counted, 'freeMoney'),
    /** What the guest has to pay. */
    due: round(sum),
    /** The amount that rounding has taken off; negative if it has added something. */
    putOut: sum - round(sum),
    /**
     * Three sums over the lines that a member card may pay: what is due, their full price, and the minor items among
     * them.
     */
    memberCardCanPay: round(sumIn(byCard, 'totalMoney', 'serviceMoney')),
    originalPrice: sumIn(byCard, 'originalMoney', 'serviceMoney'),
    minorItems: sumIn(
      byCard.filter((line) => isOn(line.isMinorItems)),
      'totalMoney',
    ),
  }
}

/**
 * A card's `balanceNotEnoughRule` says what the card must cover to count as sufficient; any other value means the
 * full price.
 */
const rules = { discountedPrice: 1, keepsPlan: 3, principal: 4 }
/** The value of a card's `balanceNotEnough` at which an insufficient card loses its discount plan. */
const STRICT = 2

export type CardTerms = ReturnType<typeof cardTerms>

/**
 * What a card may pay of a bill, and what happens if it doesn't hold enough. With `isMiniReal` it pays for minor items
 * from its principal only.
 */
export function cardTerms(card: MemberCard, figures: Figures, isMiniReal: boolean) {
  const { memberCardCanPay: canPay, originalPrice, minorItems } = figures
  const balance = centsOf(card.balance)
  const principal = centsOf(card.realMoney)
  const rule = Number(card.balanceNotEnoughRule)
  const isStrict = same(card.balanceNotEnough, STRICT)
  const keepsPlan = isStrict && rule === rules.keepsPlan

  const funds = rule === rules.principal ? principal : balance
  const mustCover = rule === rules.discountedPrice || rule === rules.principal ? canPay : originalPrice
  const isEnough = funds >= mustCover
  const byPrincipal = isMiniReal ? principal + canPay - minorItems : Infinity
  return {
    balance,
    /** The most that the card may pay. */
    limit: Math.max(Math.min(balance, canPay, byPrincipal), 0),
    /** After each new price, the card's amount is set to the limit. */
    paysInFull: isEnough || (keepsPlan && balance >= canPay),
    hasNoLine: keepsPlan && balance === 0,
    losesPlan: !isEnough && isStrict && !keepsPlan,
    /** Shown to the cashier when the card has lost its plan. */
    shortNotice: `请注意！卡内${rule === rules.principal ? '本金' : '余额'}不足。不享受对应会员折扣！`,
    minorNotice:
      isMiniReal && principal < minorItems
        ? `小项${inYuan(minorItems)}元已配置只能从本金中扣除，卡${card.cardNo.slice(-4)}本金${inYuan(principal)}，本金不足!`
        : '',
  }
}

/** True if it is the same card with the same balance. */
export const hasSameFunds = (one?: MemberCard, other?: MemberCard) =>
  same(one?.id, other?.id) &&
  centsOf(one?.balance) === centsOf(other?.balance) &&
  centsOf(one?.realMoney) === centsOf(other?.realMoney)

/**
 * The amount that the card pays after a new price. `was` is its amount before, if it had one; `others` is the sum of
 * all other payments.
 */
export function cardShare(terms: CardTerms, due: number, others: number, was?: number) {
  if (terms.hasNoLine) return undefined
  if (was === undefined) return Math.max(Math.min(terms.limit, due - others), 0)
  return terms.paysInFull ? terms.limit : Math.min(was, terms.limit)
}
