import type { BillLine, BillQuery } from '@contract'
import { dataOf, sendPost } from '@/common/request'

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

/** The lines of rooms or of hand tags since their guests came. An owner names the store. */
export const loadBill = async (query: BillQuery, asOwner = false) =>
  readLines(
    await dataOf(
      asOwner
        ? sendPost('/api/homeApplet/room/getDetailList', query, 'JSON')
        : sendPost('/api/staffApplet/room/getDetailList', query, 'JSON'),
    ),
  )
