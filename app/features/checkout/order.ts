/*
 * Turns a priced bill into the order that is sent at checkout, and a chosen card into the extra
 * fields of its payment. Sums stay in whole cents until each is converted to yuan as the order is
 * built. The total to pay and the rounding difference come from the same figures, so together they
 * give the unrounded sum.
 */
import {
  isOn,
  lineTypes,
  roundings,
  same,
  type BillLine,
  type CashierLine,
  type CheckoutOrder,
  type Id,
} from '@contract'
import { inYuan, sumOf, yuanText } from '@/common/cents'
import { isDue } from '@/features/bills/lines'
import type { CardChoice } from '@/features/members'
import { figuresOf, sumIn } from './amounts'
import type { Payers, Priced } from './priced'

/** The checkout of a bill's due lines, with each figure in the form that the backend takes. */
export function orderOf(bill: Priced, payers: Payers, remark: string, isWipe?: Id): CheckoutOrder {
  const lines = bill.lines.filter(isDue)
  // With rounding to the yuan, 12860 cents make `due` 12900 and `putOut` -40; with wiping, 12800
  // and 60.
  const { due, putOut } = figuresOf(lines, isWipe)
  const card = bill.choice?.card
  // Replaces the `discountId` of every line sent, even one that takes no discount; it is empty
  // without a plan.
  const discountId = bill.plan?.id ?? ''
  const isService = ({ itemType }: BillLine) => same(itemType, lineTypes.service)
  // Whatever isn't a service counts as goods, so the two `quanMoney` sums leave no line out.
  const isGoods = (line: BillLine) => !isService(line)
  const earnsNoPoints = ({ isIntegral }: BillLine) => !isOn(isIntegral)
  // Money and units of gifts are summed over the same lines, so `ruleGiveMoney` on a line without
  // given units doesn't count.
  const given = lines.filter(({ ruleGiveNumber }) => ruleGiveNumber > 0)
  return {
    cardId: card?.id ?? '',
    cardTypeId: card?.typeId ?? '',
    userId: card?.userId ?? '',
    isUseCard: false,
    discountId,
    discountName: bill.plan?.name,
    detailIds: lines.map(({ id }) => id).join(','),
    discountList: lines.map((line) => ({ ...line, detailId: line.id, discountId })),

    buyMoney: yuanText(sumIn(lines, 'originalMoney')),
    serviceMoney: yuanText(sumIn(lines, 'serviceMoney')),
    discountMoney: inYuan(sumIn(lines, 'discountMoney')),
    freeMoney: yuanText(sumIn(lines, 'freeMoney')),
    tuanMoney: inYuan(sumIn(lines, 'tuanMoney')),
    tuanRealMoney: yuanText(sumIn(lines, 'tuanRealMoney')),
    quanMoneyItem: inYuan(sumIn(lines.filter(isService), 'quanMoney')),
    quanMoneyGoods: inYuan(sumIn(lines.filter(isGoods), 'quanMoney')),
    ruleGiveMoney: inYuan(sumIn(given, 'ruleGiveMoney')),
    ruleGiveNumber: sumOf(given, ({ ruleGiveNumber }) => ruleGiveNumber),
    notIntegralMoney: inYuan(sumIn(lines.filter(earnsNoPoints), 'totalMoney')),
    zeroMoney: same(isWipe, roundings.toYuan) ? yuanText(putOut) : inYuan(putOut),
    realMoney: inYuan(due),

    returnMoney: 0,
    giveMoney: 0,
    invoiceMoney: 0,
    manualCode: '',
    handIds: (payers.handIds ?? []).join(','),
    handCodes: (payers.handCodes ?? []).join(','),
    roomIds: payers.roomIds.join(','),
    roomCodes: payers.roomCodes.join(','),
    roomNumber: 1,
    remark,
  }
}

/** The extra fields of the payment by member card: which card, and how the member was verified. */
export const cardFields = ({ card, ...check }: CardChoice): Partial<CashierLine> => ({
  memberCode: card.cardNo,
  memberStoreId: card.storeId,
  memberId: card.id,
  checkSmsCode: check.codeType,
  password: check.checkOutPassword,
  smsCode: check.phoneCode,
})
