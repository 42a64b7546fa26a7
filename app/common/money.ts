import Big from 'big.js'

/** Exact decimal arithmetic for amounts. Results are texts with a fixed number of places. */
type Amount = number | string | Big

export const plus = (a: Amount, b: Amount, places = 2) => new Big(a).plus(b).toFixed(places)
export const minus = (a: Amount, b: Amount, places = 2) => new Big(a).minus(b).toFixed(places)
export const multiplied = (a: Amount, b: Amount, places = 2) => new Big(a).times(b).toFixed(places)
export const divided = (a: Amount, b: Amount, places = 2) => new Big(a).div(b).toFixed(places)
export const twoPlaces = (value: Amount) => new Big(value).toFixed(2)
export const toNumber = (value: Amount) => new Big(value).toNumber()
export const isInteger = (value: Amount) => new Big(value).round(0, 0).eq(value)
/** An amount that is missing or empty counts as 0. */
export const total = (amounts: (Amount | null | undefined)[], places = 2) =>
  amounts.reduce<Big>((sum, amount) => sum.plus(amount || 0), new Big(0)).toFixed(places)
