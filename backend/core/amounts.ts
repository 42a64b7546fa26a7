/** To the cent. */
export const roundToCent = (amount: number) => Math.round(amount * 100) / 100

/** An exact sum: what is added are whole cents. */
export const total = <T>(list: readonly T[], amountOf: (one: T) => number) =>
  list.reduce((sum, one) => sum + Math.round(amountOf(one) * 100), 0) / 100

/** Divides an amount in proportion to weights, in whole cents that add up to it. Without any weight, in equal parts. */
export function divide(amount: number, weights: number[]): number[] {
  const used = weights.some((weight) => weight > 0) ? weights : weights.map(() => 1)
  const whole = total(used, (weight) => weight)
  let reached = 0
  let given = 0
  return used.map((weight) => {
    reached = roundToCent(reached + weight)
    const share = roundToCent(roundToCent((amount * reached) / whole) - given)
    given = roundToCent(given + share)
    return share
  })
}

/** The sum of payments, reductions and the like. */
export const moneyOf = (list: readonly { money: number }[]) => total(list, ({ money }) => money)
