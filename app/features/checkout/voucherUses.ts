import { applyStates, fromNextDay, same, type BillLine, type CountVoucher } from '@contract'
import { sumOf } from '@/common/cents'
import { isDue } from '@/features/bills/lines'
import type { VoucherUse } from './priced'

/** How many times a voucher can be used: the due units of its item, less those that other chosen vouchers pay for. */
export function mostOf(voucher: Omit<VoucherUse, 'itemId'>, lines: BillLine[], uses: VoucherUse[]) {
  const isItsItem = ({ itemCode }: { itemCode: string }) => itemCode === voucher.itemCode
  const units = sumOf(
    lines.filter(isDue).filter(isItsItem),
    ({ number, tuanNumber, couponNumber }) => number - tuanNumber - couponNumber,
  )
  const others = uses.filter((use) => isItsItem(use) && !same(use.id, voucher.id))
  return Math.max(Math.min(voucher.number, units - sumOf(others, ({ number }) => number)), 0)
}

export const isUsable = ({ isUse, isExpiry }: CountVoucher) =>
  !same(isUse, applyStates.unusable) && !same(isExpiry, fromNextDay.voucher)
