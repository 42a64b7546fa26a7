/*
 * Where money is taken or corrected it is counted in whole cents, so that a plain `+` or `<` is exact. Rates, and
 * amounts that only pass through as texts, use the decimal helpers of `money.ts`.
 */

/** Takes yuan, as a number or a text. */
export const centsOf = (yuan: number | string | null | undefined) => Math.round(Number(yuan ?? 0) * 100)

/** Yuan as a number: 99.9 */
export const inYuan = (cents: number) => cents / 100

/** Yuan with two places: "99.90" */
export const yuanText = (cents: number) => inYuan(cents).toFixed(2)

export const sumOf = <T>(list: readonly T[], centsIn: (one: T) => number) =>
  list.reduce((sum, one) => sum + centsIn(one), 0)
