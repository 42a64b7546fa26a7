import { same, type BillLine, type Id } from '@contract'
import { sumOf } from '@/common/cents'
import { dataOf, sendPost } from '@/common/request'
import { isDue } from '@/features/bills/lines'

/** The vouchers that platforms sell for an item; with a `groupTypeId`, only those of one platform. */
export const groupBuyVouchers = (dataId: Id, groupTypeId?: Id) =>
  dataOf(
    sendPost('/api/staffApplet/room/getDiscountInfoForDataId', {
      cardId: 0,
      dataId,
      schemeType: 1,
      groupTypeId,
    }),
  )

/** How many vouchers the bill can take for this line's item. */
export const mostVouchers = (lines: BillLine[], { itemId, itemType }: BillLine) =>
  sumOf(
    lines.filter((line) => isDue(line) && same(line.itemId, itemId) && same(line.itemType, itemType)),
    ({ number, couponNumber, quanNumber }) => number - couponNumber - quanNumber,
  )

/** How many vouchers of this line's kind the bill has. They are spread over all lines with the same item. */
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
