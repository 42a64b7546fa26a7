import { checkWays, isOn, same, type BillLine, type CashierLine, type CheckoutOrder } from '@contract'
import { moneyOf, roundToCent, total } from '../../core/amounts'
import { recordsOf, textOf, type Received } from '../../core/params'
import { refuse } from '../../core/refusal'
import type { StaffContext } from '../../endpoints'
import { change } from '../changes'
import { booksOf } from '../../ledger/books'
import { termsOf } from '../../ledger/lines'
import type { Card } from '../../ledger/memberRecords'
import { methodOf, type Payment, type Reduction } from '../../ledger/records'
import { checkCard, spendCheck } from '../members/check'
import { changingPlans, settle } from '../../rules/bills'
import { accountsOf, cardPayment, usableCard } from '../../rules/cards'
import { paymentsFrom, spendScans } from '../../rules/payments'
import { may } from '../../rules/rights'
import { ofStore } from '../../world'
import { readBill } from './choices'
import { checkGifts } from './gifts'
import { checkCoupon, voucherSpender } from './holdings'
import { cents, price, rounded, type Choice, type GroupBuyChoice } from './price'
import { checkUnused } from './repricing'
import { billLine } from './shapes'

const YUAN_A_POINT = 10

/** The discount plans for a card type or, without one, for everybody. The first is the default. */
export const plansFor = ({ world, store }: StaffContext, cardTypeId?: number) =>
  (cardTypeId ? world.plans : ofStore(world.plans, store)).filter((plan) => plan.cardTypeId === cardTypeId)

/**
 * Checks that the whole bill has one plan. Anybody may use none or the default; any other needs the right to change
 * plans.
 */
function checkPlan(context: StaffContext, choices: Choice[], planId: unknown, card?: Card) {
  const plans = plansFor(context, card?.typeId)
  const plan = planId ? (plans.find(({ id }) => same(id, planId)) ?? refuse('折扣方案不适用')) : undefined
  const isOdd = (choice: Choice) => termsOf(context.world, choice.line).takesPlan && choice.plan !== plan
  if (choices.some(isOdd)) refuse('折扣方案有误')
  const usual = card || isOn(context.store.settings.isUseDiscount) ? plans[0] : undefined
  if (plan && plan !== usual && !may(context, changingPlans)) refuse('没有切换折扣方案的权限')
}

/** Refuses a verified voucher code that is used for more than one offer. It may be on several lines. */
function checkGroupBuys(context: StaffContext, choices: Choice[]) {
  const verified = choices.flatMap(({ groupBuy }) => (groupBuy?.verified ? groupBuy : []))
  for (const one of verified) {
    checkUnused(context, one)
    const isOther = ({ offer, toppedUp }: GroupBuyChoice) => offer !== one.offer || toppedUp !== one.toppedUp
    if (verified.some((other) => other.code === one.code && isOther(other))) refuse('该券码已核销')
  }
}

/** The reductions of each line, after checking the member's coupons and vouchers. */
function chargesOf(context: StaffContext, choices: Choice[], card?: Card) {
  const couponIds = choices.flatMap(({ coupon }) => coupon?.id ?? [])
  if (!card) {
    if (couponIds.length || choices.some(({ counted }) => counted)) refuse('请先选择会员卡')
    return choices.map((choice) => ({ line: choice.line, reductions: price(choice) }))
  }
  const accounts = accountsOf(context)
  if (new Set(couponIds).size < couponIds.length) refuse('同一张优惠券不能重复使用')
  for (const id of couponIds) checkCoupon(context, accounts, card, id)
  const spend = voucherSpender(context, accounts, card)
  return choices.map((choice) => {
    const { line } = choice
    const counted = spend(choice).map((spent): Reduction => ({
      kind: 'count',
      money: roundToCent(line.price * spent.number),
      ...spent,
    }))
    return { line, reductions: [...counted, ...price(choice).filter(({ kind }) => kind !== 'count')] }
  })
}

const leftToPay = (lines: BillLine[]) => cents(total(lines, (line) => line.totalMoney + line.serviceMoney))

/**
 * The payment by card. It can't be more than its lines cost, and if the store says so, minor items are paid from the
 * principal only.
 */
function payByCard(context: StaffContext, card: Card, money: number, priced: BillLine[], most: number) {
  if (cents(money) > most) refuse('会员卡支付金额超过了可卡付的金额')
  const minors = priced.filter(({ isCard, isMinorItems }) => isCard && isMinorItems)
  const minor = isOn(context.store.settings.isMiniReal) ? total(minors, (line) => line.totalMoney) : 0
  const fromPrincipal = Math.min(Math.max(roundToCent(money + minor - most / 100), 0), money)
  return cardPayment(context, card, money, fromPrincipal)
}

/** What the guests paid to platforms, by payment method. */
function platformPayments(choices: Choice[]): Payment[] {
  const byMethod = new Map<number, number>()
  for (const { groupBuy } of choices) {
    if (!groupBuy) continue
    const { platform, offer, toppedUp = offer, number } = groupBuy
    byMethod.set(
      platform.methodId,
      roundToCent((byMethod.get(platform.methodId) ?? 0) + toppedUp.price * number),
    )
  }
  return [...byMethod].map(([methodId, money]) => ({ methodId, money }))
}

function proofOf(line?: CashierLine) {
  const bySms = same(line?.checkSmsCode, 1)
  return { way: bySms ? checkWays.sms : checkWays.password, secret: bySms ? line?.smsCode : line?.password }
}

/**
 * Settles the lines of an order. The phone only sends choices: all amounts are worked out here, and its payments must
 * match them.
 */
export function checkOut(context: StaffContext, order: Received<CheckoutOrder>, cashierCreateList: unknown) {
  const { world, store } = context
  const { lines, choices } = readBill(context, order.discountList)
  if (choices.length < lines.length) refuse('消费已结账，请刷新后再试')
  const card = order.cardId ? usableCard(context, order.cardId) : undefined
  const byCard = methodOf('会员卡')
  const cardLines = recordsOf(cashierCreateList as CashierLine[]).filter((one) => same(one.paymentId, byCard))
  if (cardLines.length > 1 || cardLines.some(({ memberId }) => !same(memberId, card?.id)))
    refuse('会员卡支付有误，请重新选择会员卡')
  if (card) checkCard(context, card, proofOf(cardLines[0]))

  checkPlan(context, choices, order.discountId, card)
  checkGifts(context, choices)
  checkGroupBuys(context, choices)
  const charges = chargesOf(context, choices, card)
  const priced = charges.map(({ line, reductions }) => billLine(context, line, reductions))
  const sum = leftToPay(priced)
  const { due, byCard: most } = rounded(store, sum, leftToPay(priced.filter(({ isCard }) => isCard)))

  const taken = paymentsFrom(context, cashierCreateList).filter(({ money }) => money > 0)
  if (cents(moneyOf(taken)) !== due) refuse('收款金额与应收金额不符')
  const payments = [
    ...taken.map((one) =>
      one.methodId === byCard ? payByCard(context, card!, one.money, priced, most) : one,
    ),
    ...platformPayments(choices),
  ]
  const offWhole: Reduction[] = sum === due ? [] : [{ kind: 'rounding', money: (sum - due) / 100 }]

  change(context, (floor) => {
    const toSettle = charges.map(({ line, reductions }) => ({ id: line.id, reductions }))
    const bill = settle(floor, toSettle, payments, offWhole)
    Object.assign(bill, { remark: textOf(order.remark) || undefined, cardId: card?.id })
    spendScans(floor, bill)
    if (!card) return
    spendCheck(context, card)
    const earning = total(priced, (line) => (line.isIntegral ? line.totalMoney : 0))
    const points = Math.floor(earning / YUAN_A_POINT)
    const earned = {
      id: world.newId(),
      storeId: store.id,
      cardId: card.id,
      at: bill.paidAt,
      name: '消费积分',
    }
    if (points) booksOf(world, store).enter('points', { ...earned, points })
  })
}
