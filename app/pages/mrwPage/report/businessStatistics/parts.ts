import type { BusinessDetail, StaffCommissionSum } from '@contract'
import { aboveZero } from './bars'

/** The total of the bills and the parts that it consists of. One ring shows them all, so the total fills half of it. */
export const billParts = (detail: BusinessDetail) =>
  aboveZero([
    { name: '账单总额', amount: detail.originalMoney },
    { name: '免单', amount: detail.freeMoney },
    { name: '折扣', amount: detail.discountMoney },
    { name: '抹零', amount: detail.zeroMoney },
    { name: '项目券', amount: detail.quanItemMoney },
    { name: '商品券', amount: detail.quanGoodsMoney },
    { name: '优惠券', amount: detail.detailCouponMoney },
    { name: '不计营收', amount: detail.noTurnoverBusinessMoney },
    { name: '营业收入', amount: detail.turnoverBusinessMoney },
  ])

export const commissionParts = (sum: StaffCommissionSum) =>
  aboveZero([
    { name: '主项上钟提成', amount: sum.zhuRoyalty },
    { name: '小项上钟提成', amount: sum.minRoyalty },
    { name: '接待提成', amount: sum.receptCommission },
    { name: '销售提成', amount: sum.saleCommission },
    { name: '售卡充值提成', amount: sum.cardCommission },
  ])
