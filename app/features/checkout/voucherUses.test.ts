import type { CountVoucher } from '@contract'
import { expect, it } from 'vitest'
import { lineOf } from '@/testing/line'
import { mostOf } from './voucherUses'

it('lets the vouchers of one item pay for its due units together, and for no more', () => {
  const lines = [
    lineOf(100, { number: 3, tuanNumber: 1 }),
    lineOf(100, { itemCode: 'X02' }),
    lineOf(100, { number: 2, couponNumber: 1, payStatus: 3 }),
    lineOf(100, { payStatus: 1 }),
  ]
  const voucher = (id: number, number: number) => ({ id, number, itemId: 1, itemCode: 'X01' }) as CountVoucher
  const uses = [voucher(1, 2)]
  expect([voucher(1, 5), voucher(1, 2), voucher(2, 5)].map((one) => mostOf(one, lines, uses))).toEqual([
    3, 2, 1,
  ])
})
