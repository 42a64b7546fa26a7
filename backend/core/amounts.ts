/** Rounds an amount in yuan to whole cents. */
export const roundToCent = (amount: number) => Math.round(amount * 100) / 100

/** Sums amounts in whole cents, so that no rounding errors add up. Returns yuan. */
export const total = <T>(list: readonly T[], amountOf: (one: T) => number) =>
  list.reduce((sum, one) => sum + Math.round(amountOf(one) * 100), 0) / 100

/**
 * Splits an amount by weights into shares of whole cents that add up to it exactly. If every weight is 0, the shares
 * are equal.
 */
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
