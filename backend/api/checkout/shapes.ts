import { payStates, type BillLine } from '@contract'
import { moneyOf, roundToCent, total } from '../../core/amounts'
import type { Time } from '../../core/time'
import { termsOf } from '../../ledger/lines'
import { priceOf, type Line, type Reduction } from '../../ledger/records'
import type { World } from '../../world'

/**
 * A line as phones get it: a settled one with the reductions it had, an unpaid one with those that the till would
 * apply.
 */
export function billLine(
  { world, time }: { world: World; time: Time },
  line: Line,
  reductions = line.reductions ?? [],
): BillLine {
  const { sold, isService, takesPlan, takesCard, earnsPoints, isMinor } = termsOf(world, line)
  const staff = (id?: number) => world.staff.find((one) => one.id === id)
  const of = (kind: Reduction['kind']) => reductions.filter((one) => one.kind === kind)
  const units = (kind: Reduction['kind']) => total(of(kind), ({ number = 0 }) => number)
  const [plan] = of('discount')
  const [coupon] = of('coupon')
  const [groupBuy] = of('groupBuy')
  const paidToPlatform = groupBuy?.voucher?.paid ?? 0
  return {
    id: line.id,
    itemId: sold.id,
    itemCode: sold.code,
    itemName: sold.name,
    itemType: isService ? 1 : 2,
    mainPicture: sold.picture ?? null,
    number: line.number,
    originalMoney: priceOf(line),
    totalMoney: roundToCent(priceOf(line) - moneyOf(reductions) - paidToPlatform),
    serviceMoney: line.fee ?? 0,
    payStatus: line.bill ? payStates.settled : payStates.unpaid,
    clockType: line.clockType ? String(line.clockType) : null,
    isOvertime: !!line.overtime,
    technicianCode: staff(line.staffId)?.cardNo ?? null,
    saleCode: staff(line.saleId)?.cardNo ?? null,
    receptionCode: staff(line.receptionId)?.cardNo ?? null,
    handCode: world.handTags.find(({ id }) => id === line.handId)?.code ?? null,
    createName: staff(line.enteredBy ?? line.staffId)?.name ?? null,
    createTime: time.text(line.createdAt),

    isDiscount: takesPlan,
    isCard: takesCard,
    isIntegral: earnsPoints,
    isMinorItems: isMinor ? 1 : 0,

    discountId: plan?.sourceId ?? '',
    discountRate: plan?.rate ?? null,
    discountMoney: moneyOf(of('discount')),
    allDiscountMoney: 0,
    isGive: of('free').length > 0,
    freeMoney: moneyOf(of('free')),

    tuanNumber: units('groupBuy'),
    tuanMoney: roundToCent(moneyOf(of('groupBuy')) + paidToPlatform),
    tuanRealMoney: paidToPlatform,
    tuanDiscountId: groupBuy?.sourceId ?? '',
    tuanRepairDiscountId: groupBuy?.voucher?.toppedUpId ?? '',
    dealId: groupBuy?.voucher?.dealId ?? null,
    couponCode: groupBuy?.voucher?.code ?? null,
    groupTypeName: groupBuy?.name ?? null,

    couponId: coupon?.sourceId ?? '',
    couponName: coupon?.name ?? '',
    couponMoney: moneyOf(of('coupon')),
    couponNumber: units('coupon'),
    quanNumber: units('count'),
    quanMoney: moneyOf(of('count')),
    ruleGiveNumber: units('gift'),
    ruleGiveMoney: moneyOf(of('gift')),
  }
}
