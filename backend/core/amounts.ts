/** To the cent. */
export const toCents = (amount: number) => Math.round(amount * 100) / 100

/** An exact sum: what is added are whole cents. */
export const total = <T>(list: readonly T[], amountOf: (one: T) => number) =>
  list.reduce((sum, one) => sum + Math.round(amountOf(one) * 100), 0) / 100
