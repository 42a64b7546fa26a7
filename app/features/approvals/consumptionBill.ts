import {
  auditStates,
  type BillCorrection,
  type BillDecision,
  type BillDiscounts,
  type ConsumptionCorrection,
  type Verdict,
} from '@contract'
import { yuanText } from '@/common/cents'
import { multiplied, plus, toNumber, total } from '@/common/money'
import { correctedSum, faultOfLines, linesToSend } from './paymentLines'
import type { TodoRef } from './requests'

export const receivedOf = ({ checkout }: ConsumptionCorrection) =>
  plus(checkout.realMoney, checkout.tuanRealMoney ?? 0)

/** The end of a reduction's text: who allowed it and why, or just a comma if neither is known. */
function allowance(name?: string, cause?: string, rate?: string) {
  const parts = [rate, name && `授权人${name}`, cause && `原因${cause}`].filter(Boolean)
  return parts.length ? `(${parts.join('，')}) ` : '，'
}

/** What was taken off a bill: the sum, and its parts in words. */
export function discountsOf(bill: BillDiscounts) {
  const rate =
    Number(bill.allDiscountRate) > 0 ? `${toNumber(multiplied(bill.allDiscountRate!, 10, 8))}折` : ''
  const all: [name: string, money: number | undefined, end?: string][] = [
    [bill.discountName ?? '', bill.discountMoney, rate ? `，${rate}优惠，` : '，'],
    ['减免', bill.ruleGiveMoney],
    ['商品券', bill.quanMoneyGoods],
    ['项目券', bill.quanMoneyItem],
    ['团购优惠', bill.tuanMoney],
    ['优惠券', bill.couponMoney, ','],
    ['套票优惠', bill.ticketMoney],
    ['抹零', bill.zeroMoney],
    ['单项免', bill.freeMoney, allowance(bill.grantByName, bill.singleFreeCause)],
    ['整单免', bill.allFreeMoney, allowance(bill.allGrantByName, bill.allFreeCause)],
    [
      '整单折',
      bill.allDiscountMoney,
      allowance(bill.allGrantByName, bill.allDiscountCause, rate && `整单折率${rate}`),
    ],
  ]
  const counted = all.filter(([, money]) => Number(money))
  return {
    sum: counted.length ? total(counted.map(([, money]) => money!)) : '0',
    details: counted
      .map(([name, money, end = '，']) => `${name}${money}${end}`)
      .join('')
      .slice(0, -1),
  }
}

/** A correction may only move money between payments: their sum has to stay the same. */
export function faultOfBill(bill: ConsumptionCorrection, verdict: Verdict) {
  const differs = yuanText(correctedSum(bill.cashierList)) !== receivedOf(bill)
  if (verdict === auditStates.approved && differs) return '修改后实收金额和原实收金额不匹配！'
  return faultOfLines(bill.cashierList, verdict)
}

/** The part of a decision that is the same for a consumption's bill and a card's. */
export function headOf({ checkout, cashierList }: BillCorrection, request: TodoRef, verdict: Verdict) {
  const { checkOutType, checkoutCode, remark, description, cardId } = checkout
  const { realMoney, giveMoney, totalGiveMoney, integralScore } = checkout
  return {
    id: request.id!,
    createTime: request.createTime,
    statusType: verdict,
    checkOutType,
    checkoutCode,
    remark,
    description,
    cardId,
    realMoney,
    giveMoney,
    totalGiveMoney,
    integralScore,
    changeRealMoney: yuanText(correctedSum(cashierList)),
  }
}

export const billDecision = (
  bill: ConsumptionCorrection,
  request: TodoRef,
  verdict: Verdict,
): BillDecision => ({
  cashierReduceList: linesToSend(bill.cashierList),
  giveMoneyList: [],
  reduceDTO: { ...headOf(bill, request, verdict), tuanRealMoney: bill.checkout.tuanRealMoney },
})
