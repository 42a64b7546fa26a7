/*
 * Checks which of a cashier's choices survive when a changed bill is loaded again, and how the
 * lost ones are named, on plain line objects without any request.
 */
import type { BillLine } from '@contract'
import { expect, it } from 'vitest'
import { lineOf } from '@/testing/line'
import { linesWithChoices, lostChoices, usesThatFit } from './carryOver'
import { unpriced } from './priced'

const voucher = { tuanNumber: 2, tuanDiscountId: 7, dealId: 7, couponCode: '88001' }

it.each<[string, Partial<BillLine>, boolean]>([
  ['a line that stands as it was', {}, true],
  ['one that costs more', { number: 3, originalMoney: 300 }, true],
  ['one with fewer units than vouchers', { number: 1 }, false],
  ['one that another till has settled', { payStatus: 1 }, false],
  ['one that is given free by now', { isGive: true }, false],
])('looks whether the vouchers of a line still fit %s', (_, now, fits) => {
  const stored = lineOf(200, { number: 2, ...now })
  // The former line's `totalMoney` of 0 must not turn up in the result: choices carry over, the
  // total stays as stored.
  const [line] = linesWithChoices([stored], [lineOf(200, { number: 2, totalMoney: 0, ...voucher })])
  expect(line).toEqual(fits ? { ...stored, ...voucher } : stored)
})

it('keeps a voucher that another till has had verified, whatever was chosen here', () => {
  const stored = lineOf(200, { number: 2, ...voucher })
  // One coupon would fit on two units, but the stored `dealId` is new to the former line, so
  // nothing is copied.
  expect(linesWithChoices([stored], [lineOf(200, { number: 2, couponNumber: 1 })])).toEqual([stored])
})

it('keeps as many count vouchers as there are units for them', () => {
  const uses = [1, 2, 3].map((id) => ({ id, itemId: 1, itemCode: 'X01', number: 2 }))
  // Three uses of 2 compete for 3 units: the first takes 2, the second is cut to 1, the third is
  // dropped.
  expect(usesThatFit(uses, [lineOf(300, { number: 3 })]).map(({ number }) => number)).toEqual([2, 1])
})

it('names what is gone from a bill, whichever line it has lain on', () => {
  const plan = { id: 5, name: '老客八八折' }
  const before = {
    ...unpriced,
    plan,
    lines: [
      lineOf(100, { id: 1, quanNumber: 3 }),
      lineOf(100, { id: 2, couponNumber: 1, couponName: '老客50元券' }),
      lineOf(100, { id: 3, itemName: '茶', ruleGiveNumber: 1 }),
    ],
  }
  const now = { ...unpriced, plan, lines: [lineOf(100, { id: 4, quanNumber: 1 }), before.lines[2]!] }
  // Units are counted by name, not by line id: 3 before and 1 now gives ×2.
  expect(lostChoices(before, now)).toEqual(['抵扣券（足疗）×2', '优惠券（老客50元券）'])
  expect(lostChoices(now, { ...now, plan: undefined })).toEqual(['折扣方案（老客八八折）'])
})
