import type { BillLine } from '@contract'

/** For tests: a due service of this price, on which nothing lies. */
export const lineOf = (money: number, more: Partial<BillLine> = {}): BillLine => ({
  ...{ id: 1, itemId: 1, itemCode: 'X01', itemName: '足疗', itemType: 1, number: 1, payStatus: 0 },
  ...{ originalMoney: money, totalMoney: money, serviceMoney: 0 },
  ...{ isDiscount: true, isCard: true, isIntegral: true, isMinorItems: 0, isGive: false },
  ...{ discountMoney: 0, allDiscountMoney: 0, freeMoney: 0, tuanNumber: 0, tuanMoney: 0, tuanRealMoney: 0 },
  ...{ couponMoney: 0, couponNumber: 0, quanNumber: 0, quanMoney: 0, ruleGiveNumber: 0, ruleGiveMoney: 0 },
  ...more,
})
