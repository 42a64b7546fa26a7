import { same, type BillLine, type Id } from '@contract'
import { sumOf } from '@/common/cents'
import { dataOf, sendPost } from '@/common/request'
import { isDue } from '@/features/bills/lines'

/** What the platforms sell for an item; with a `groupTypeId`, what one of them does. */
export const groupBuyVouchers = (dataId: Id, groupTypeId?: Id) =>
  dataOf(
    sendPost(
      '/api/staffApplet/room/getDiscountInfoForDataId',
      { cardId: 0, dataId, schemeType: 1, groupTypeId },
      'JSON',
    ),
  )

/** How many vouchers a bill can take for the item of this line. */
export const mostVouchers = (lines: BillLine[], { itemId, itemType }: BillLine) =>
  sumOf(
    lines.filter((line) => isDue(line) && same(line.itemId, itemId) && same(line.itemType, itemType)),
    ({ number, couponNumber, quanNumber }) => number - couponNumber - quanNumber,
  )

/** How many vouchers like this line's the bill has: those for one item are spread over its lines. */
export const vouchersLike = (lines: BillLine[], line: BillLine) =>
  line.tuanNumber > 0
    ? sumOf(
        lines.filter(
          (one) =>
            isDue(one) &&
            same(one.itemId, line.itemId) &&
            same(one.itemType, line.itemType) &&
            same(one.tuanDiscountId, line.tuanDiscountId) &&
            (one.couponCode ?? '') === (line.couponCode ?? ''),
        ),
        ({ tuanNumber }) => tuanNumber,
      )
    : 0
