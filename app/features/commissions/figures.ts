import type { CommissionSum, SumField } from '@contract'
import { minus, plus, toNumber, total } from '@/common/money'
import type { Display } from './display'
import { kinds, type Kind } from './kinds'

export interface Figure {
  name: string
  figure: string | number
}

/**
 * What a whole month pays besides its single entries. A ladder (阶梯提成) pays extra once somebody has reached a certain
 * number of clocks, or amount of card sales. What the user's pages don't show is absent here, and doesn't count.
 */
export interface MonthPay {
  clockLadder?: number
  cardLadder?: number
  salary?: number
}

export const figureOf = (sum: CommissionSum, field: SumField) => sum[field] || 0

/** A punishment comes as a positive amount. */
export const negated = (amount?: number | string | null) => (Number(amount) > 0 ? -Number(amount) : 0)

export const mainClocks = (sum: CommissionSum) =>
  toNumber(total((['lun', 'dian', 'jia', 'yue'] as const).map((field) => figureOf(sum, field))))

/** What a kind adds to the wages. Clocks include their overtime, as a text with two places. */
export function payOf({ word, pay }: Kind, sum: CommissionSum) {
  const amount = figureOf(sum, pay)
  if (word === 'clock') return plus(amount, figureOf(sum, 'overtimeRoyalty'))
  return word === 'punish' ? negated(amount) : amount
}

/**
 * Adds up the wages. Every kind counts, whether it is shown or not. Punishments are subtracted as they come: a negative
 * one adds money, although it is shown as 0.
 */
export function totalOf(sum: CommissionSum, { clockLadder = 0, cardLadder = 0, salary = 0 }: MonthPay = {}) {
  const earned = kinds.filter(({ word }) => word !== 'punish').map((kind) => payOf(kind, sum))
  return minus(total([...earned, clockLadder, cardLadder, salary]), figureOf(sum, 'punishRoyalty'))
}

/** What the ladder of a kind pays. Only clocks and cards have one. */
export function ladderOf({ word }: Kind, { clockLadder, cardLadder }: MonthPay) {
  if (word === 'clock') return clockLadder
  if (word === 'card') return cardLadder
  return undefined
}

export const isDiscounted = ({ discounted }: Kind, display: Display) => !!discounted && display[discounted]

/** Something of this kind was done. */
export const wasDone = ({ measure }: Kind, sum: CommissionSum) => Number(figureOf(sum, measure)) > 0

/** The two figures that stand for a kind wherever it is summed up: how much was done, and what that pays. */
export function figuresOf(kind: Kind, sum: CommissionSum, display: Display): [Figure, Figure] {
  const { word, measure, discounted } = kind
  const pay = payOf(kind, sum)
  return [
    {
      name: measure.endsWith('Money') ? '业绩' : '数量',
      figure: figureOf(sum, isDiscounted(kind, display) ? discounted! : measure),
    },
    { name: word === 'reward' || word === 'punish' ? '金额' : '提成', figure: Number(pay) ? pay : 0 },
  ]
}
