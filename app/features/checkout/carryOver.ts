import { isOn, pick, same, type BillLine } from '@contract'
import { isDue } from '@/features/bills/lines'
import type { Priced, VoucherUse } from './priced'
import { mostOf } from './voucherUses'

/*
 * When another phone has changed a bill, it is loaded again. The cashier's choices are kept as far as they still fit.
 */

/**
 * The choices that are part of a line: coupons and group-buy vouchers. Count vouchers and gifts have their own lists.
 */
const choicesOn = pick(
  'tuanNumber',
  'tuanMoney',
  'tuanRealMoney',
  'tuanDiscountId',
  'tuanRepairDiscountId',
  'dealId',
  'couponCode',
  'groupTypeName',
  'couponId',
  'couponName',
  'couponMoney',
  'couponNumber',
  'handleType',
)

/** True if none of the former lines is left. */
export const isOfOtherGuests = (lines: BillLine[], former: BillLine[]) =>
  !former.some(({ id }) => lines.some((line) => same(line.id, id)))

/** What is owed, as a text to compare; choices such as discounts make no difference. */
const debtOf = (lines: BillLine[]) =>
  lines
    .filter(isDue)
    .map(({ id, number, originalMoney, serviceMoney, freeMoney }) =>
      [id, number, originalMoney, serviceMoney, freeMoney].join(),
    )
    .sort()
    .join(';')
export const owesTheSame = (stored: BillLine[], before: BillLine[]) => debtOf(stored) === debtOf(before)

/** True if another till has had a voucher verified for one of these lines. */
const hasUnknownVoucher = (stored: BillLine[], shown: BillLine[]) =>
  stored
    .filter((line) => isDue(line) && line.dealId)
    .some(({ id, dealId }) => !shown.some((line) => same(line.id, id) && same(line.dealId, dealId)))

/** True if these lines, as just loaded, are those of the bill that the cashier sees. */
export const isSameBill = (stored: BillLine[], shown: Priced) =>
  owesTheSame(stored, shown.stored) && !hasUnknownVoucher(stored, shown.lines)

export const linesWithChoices = (lines: BillLine[], former: BillLine[]) =>
  lines.map((line) => {
    const was = former.find(({ id }) => same(id, line.id))
    const isNewlyVerified = line.dealId && !same(line.dealId, was?.dealId)
    const fits =
      was &&
      !isNewlyVerified &&
      isDue(was) &&
      isDue(line) &&
      isOn(line.isGive) === isOn(was.isGive) &&
      was.tuanNumber + was.couponNumber <= line.number
    return fits ? { ...line, ...choicesOn(was) } : line
  })

export const usesThatFit = (uses: VoucherUse[], lines: BillLine[]) =>
  uses.reduce<VoucherUse[]>((kept, use) => {
    const number = mostOf(use, lines, kept)
    return number ? [...kept, { ...use, number }] : kept
  }, [])

export const NO_COUPON = { couponId: '', couponName: '', couponMoney: 0, couponNumber: 0 }

/** Without the coupons and vouchers that the member no longer has: another till has used them. */
export function withoutSpent(bill: Priced): Priced {
  const { allCoupons, vouchers, unread } = bill
  const isHeld = ({ couponId }: BillLine) =>
    !couponId || !!unread.coupons || allCoupons.some(({ id }) => same(id, couponId))
  const leftOf = (use: VoucherUse) =>
    unread.vouchers ? use.number : (vouchers.find(({ id }) => same(id, use.id))?.number ?? 0)
  const lines = bill.lines.map((line) => (isHeld(line) ? line : { ...line, ...NO_COUPON }))
  const uses = bill.voucherUses.map((use) => ({ ...use, number: Math.min(use.number, leftOf(use)) }))
  return { ...bill, lines, voucherUses: usesThatFit(uses, lines) }
}

const GIFT = '减免'

/** The number of units of each choice, by the name that the cashier knows. */
function choicesIn({ lines, plan, choice }: Priced) {
  const units = new Map<string, number>()
  const add = (name: string, number: number) => number && units.set(name, (units.get(name) ?? 0) + number)
  for (const line of lines.filter(isDue)) {
    add(`团购（${line.itemName}）`, line.tuanNumber)
    add(`优惠券（${line.couponName}）`, line.couponNumber)
    add(`抵扣券（${line.itemName}）`, line.quanNumber)
    add(`${GIFT}（${line.itemName}）`, line.ruleGiveNumber)
  }
  if (choice) add(`会员卡（${choice.card.cardNo}）`, 1)
  if (plan?.id) add(`折扣方案（${plan.name}）`, 1)
  return units
}

/** The choices that the bill had before and has no longer: "抵扣券（经典足疗）×2". */
export function lostChoices(before: Priced, now: Priced) {
  const left = choicesIn(now)
  return [...choicesIn(before)].flatMap(([name, number]) => {
    const lost = number - (left.get(name) ?? 0)
    if (lost <= 0) return []
    return lost > 1 ? `${name}×${lost}` : name
  })
}

export const lostGifts = (before: Priced, now: Priced) =>
  lostChoices(before, now).filter((name) => name.startsWith(GIFT))
