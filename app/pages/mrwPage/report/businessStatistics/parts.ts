import type { BusinessDetail, StaffCommissionSum } from '@contract'
import { chartColours, coloured } from '@/components/chartLook'
import { aboveZero } from './bars'

/** The income is by far the largest part, and takes the first colour. */
const billColours = [...chartColours.slice(1, 8), chartColours[0]!]

/** What the bills consist of. */
export const billParts = (detail: BusinessDetail) =>
  aboveZero(
    coloured(
      [
        { name: '免单', amount: detail.freeMoney },
        { name: '折扣', amount: detail.discountMoney },
        { name: '抹零', amount: detail.zeroMoney },
        { name: '项目券', amount: detail.quanItemMoney },
        { name: '商品券', amount: detail.quanGoodsMoney },
        { name: '优惠券', amount: detail.detailCouponMoney },
        { name: '不计营收', amount: detail.noTurnoverBusinessMoney },
        { name: '营业收入', amount: detail.turnoverBusinessMoney },
      ],
      billColours,
    ),
  )

export const commissionParts = (sum: StaffCommissionSum) =>
  aboveZero(
    coloured([
      { name: '主项上钟提成', amount: sum.zhuRoyalty },
      { name: '小项上钟提成', amount: sum.minRoyalty },
      { name: '接待提成', amount: sum.receptCommission },
      { name: '销售提成', amount: sum.saleCommission },
      { name: '售卡充值提成', amount: sum.cardCommission },
    ]),
  )
