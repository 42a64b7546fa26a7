import {
  giftKinds,
  isOn,
  same,
  type CardBillDecision,
  type CardCorrection,
  type CorrectedGift,
  type SellerShare,
  type Verdict,
} from '@contract'
import dayjs from 'dayjs'
import { centsOf, inYuan, sumOf, yuanText } from '@/common/cents'
import { headOf } from './consumptionBill'
import { correctedSum, faultOfLines, linesToSend, sentAmount } from './paymentLines'
import type { TodoRef } from './requests'

/** How many vouchers for services and for goods were given, and how many there are after the correction. */
export function voucherCounts({ itemList, extraItemList }: CardCorrection) {
  const counts = { item: { given: 0, corrected: 0 }, goods: { given: 0, corrected: 0 } }
  for (const { type, totalNumber, changeNumber } of [...itemList, ...extraItemList]) {
    const count = same(type, giftKinds.item) ? counts.item : counts.goods
    count.given += Number(totalNumber)
    count.corrected += Number(changeNumber)
  }
  return counts
}

/** Gives each seller an equal share of the corrected sum. Shares are whole cents; the rest goes to nobody. */
export function sharedOut({ checkout: { royaltyList }, cashierList }: CardCorrection): SellerShare[] {
  const share = Math.floor(correctedSum(cashierList) / royaltyList.filter(({ staffId }) => staffId).length)
  return royaltyList.map((row) => (row.staffId ? { ...row, billMoney: yuanText(share) } : row))
}

export const newGift = (giveItemType: number, now: number): CorrectedGift => ({
  myId: now,
  isAdd: true,
  giveItemType,
  itemName: '',
  itemCode: '',
  number: 1,
  changeNumber: 1,
  totalNumber: 1,
})

const lacksChoice = (gift: CorrectedGift) => !gift.changeExpiryTime || !gift.type || !gift.itemId
export const isUnfinishedGift = (gift?: CorrectedGift) =>
  !!gift?.isAdd && (!gift.changeNumber || lacksChoice(gift))

export function giftState({ isAdd, number, totalNumber }: CorrectedGift) {
  if (isAdd) return '新增'
  return Number(number) >= Number(totalNumber) ? '未使用' : '已使用'
}

function faultOfSellers({ checkout, cashierList }: CardCorrection) {
  let shared = 0
  for (const { staffId, billMoney } of checkout.royaltyList) {
    if (staffId && (billMoney ?? '') === '') return '请填写完整的销售提成信息'
    shared += centsOf(billMoney)
    if (shared > correctedSum(cashierList)) return '销售提成金额不能超过充值金额'
  }
  return undefined
}

/**
 * Only a date that the cashier has asked for can be too early. When the reviewer picks one, both of the gift's dates
 * are set to it, so it doesn't count as moved.
 */
function faultOfGifts(gifts: CorrectedGift[], isExtra: boolean, now: number) {
  const what = isExtra ? '额外赠送内容' : '赠送内容'
  for (const gift of gifts) {
    const { isAdd, number, changeNumber, expiryTime, changeExpiryTime } = gift
    if (lacksChoice(gift)) return `有${what}的类型、名称、赠送次数或到期时间未选择`
    if (isAdd && !changeNumber) return `有新增${what}的赠送数量未选择`
    const isMoved = (isExtra || expiryTime) && changeExpiryTime !== expiryTime
    if (number > 0 && isMoved && dayjs(changeExpiryTime).isBefore(now)) return '到期时间不能小于当前时间'
  }
  return undefined
}

/** The sum may change here, unlike that of a consumption's bill. The sellers' shares mustn't exceed it. */
export const faultOfCardBill = (bill: CardCorrection, verdict: Verdict, now: number) =>
  faultOfSellers(bill) ??
  faultOfGifts(bill.itemList, false, now) ??
  faultOfGifts(bill.extraItemList, true, now) ??
  faultOfLines(bill.cashierList, verdict)

export function cardBillDecision(bill: CardCorrection, request: TodoRef, verdict: Verdict): CardBillDecision {
  const { checkout, giveMoneyList } = bill
  const paidOut = inYuan(
    sumOf(giveMoneyList, (row) => (isOn(row.isHandle) ? centsOf(row.changeGiveMoney) : 0)),
  )
  return {
    cashierReduceList: linesToSend(bill.cashierList),
    giveMoneyList: giveMoneyList.map((row) => ({ ...row, changeGiveMoney: sentAmount(row.changeGiveMoney) })),
    reduceDTO: {
      ...headOf(bill, request, verdict),
      changeGiveMoney: paidOut,
      changeTotalGiveMoney: paidOut,
      changeIntegralScore: checkout.changeIntegralScore || 0,
    },
    itemList: [...bill.itemList, ...bill.extraItemList].map((gift) =>
      gift.isAdd ? { ...gift, expiryTime: gift.changeExpiryTime, number: gift.changeNumber } : { ...gift },
    ),
    saleList: checkout.royaltyList.map((row) => ({ ...row, billMoney: sentAmount(row.billMoney) })),
  }
}
