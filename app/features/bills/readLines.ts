import type { BillLine } from '@contract'

const numbers = [
  'number',
  'originalMoney',
  'totalMoney',
  'serviceMoney',
  'discountMoney',
  'allDiscountMoney',
  'freeMoney',
  'tuanNumber',
  'tuanMoney',
  'tuanRealMoney',
  'couponMoney',
  'couponNumber',
  'quanNumber',
  'quanMoney',
  'ruleGiveNumber',
  'ruleGiveMoney',
] as const satisfies (keyof BillLine)[]

/** The lines of a reply, which may leave out an empty list, and send an amount as text or not at all. */
export const readLines = (lines: BillLine[] | null | undefined): BillLine[] =>
  (lines ?? []).map((line) => ({
    ...line,
    ...(Object.fromEntries(numbers.map((field) => [field, Number(line[field] ?? 0)])) as Record<
      (typeof numbers)[number],
      number
    >),
  }))
