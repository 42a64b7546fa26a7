/*
 * Turns the bill lines that a phone sends into choices on stored lines, and refuses what doesn't
 * fit them. readBill matches the sent lines to present ones by id. For each unpaid line, choiceOf
 * then looks up the plan, offers and coupon and checks the units taken. spread and selling work on
 * finished choices: one shares units out, the other finds the lines that sell something.
 */
import { isOn, type BillLine } from '@contract'
import { recordsOf, textOf, wholeOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import type { StaffContext } from '../../endpoints'
import { termsOf } from '../../ledger/lines'
import { recordOf } from '../../ledger/members'
import { presentLines } from '../../ledger/openBills'
import type { Line } from '../../ledger/records'
import { find, findIn } from '../../world'
import { freeUnits, soldIdOf, type Choice, type GroupBuyChoice } from './price'

/*
 * The choices at the till: plan, coupons, vouchers and gifts for each line. Nothing is stored before a checkout; the
 * lines that a phone sends back are the only record of what is chosen.
 */

export const unitsOf = (value: unknown) => {
  const units = value ? wholeOf(value) : 0
  return units >= 0 ? units : refuse('数量有误')
}

interface GroupBuyWish {
  offerId: unknown
  toppedUpId: unknown
  code: unknown
}

/**
 * The number of units is left out of the result, because choiceOf adds it. Both offers must be for
 * the line's item.
 */
export function groupBuyFor(
  { world, store }: StaffContext,
  itemId: number | undefined,
  wish: GroupBuyWish,
): Omit<GroupBuyChoice, 'number'> {
  const offerOf = (id: unknown) => {
    const offer = findIn(world.groupBuyOffers, store, id, '团购')
    return offer.itemId === itemId ? offer : refuse('该团购不适用于此项目')
  }
  const offer = offerOf(wish.offerId)
  const toppedUp = wish.toppedUpId ? offerOf(wish.toppedUpId) : undefined
  if (toppedUp && !isOn(store.settings.isTuanRepair)) refuse('门店未开启团购补差')
  // With an offer at 100 on platform 1, one at 80 on platform 2 can be topped up. One at 120, or
  // another on platform 1, is refused.
  if (toppedUp && (toppedUp.platformId === offer.platformId || toppedUp.price > offer.price))
    refuse('该团购不能用于补差')
  // When topping up, the platform is that of the topped-up offer, so its binding to the store
  // decides whether the code is verified.
  const platform = find(world.platforms, (toppedUp ?? offer).platformId, '团购平台')
  const code = textOf(wish.code).trim() || undefined
  const verified = !!code && platform.boundStoreIds.includes(store.id)
  if (verified && !/^\d{10,20}$/.test(code)) refuse('券码无效，请核对后重新输入')
  return { offer, platform, toppedUp, code, verified }
}

export function couponWith({ world, store }: StaffContext, id: unknown) {
  const held = recordOf(world, store, 'coupons', id)
  if (held?.storeId !== store.id) refuse('优惠券不存在')
  return { id: held.id, kind: find(world.couponKinds, held.kindId, '优惠券') }
}

export function takesCoupon(choice: Choice, { kind }: NonNullable<Choice['coupon']>) {
  const { itemIds, goodsIds, clockTypes } = kind
  // An empty clockTypes fits every clock type, and a line without one counts as 0. An empty
  // itemIds or goodsIds, in contrast, fits nothing.
  const fitsClock = !clockTypes.length || clockTypes.includes(choice.line.clockType ?? 0)
  return fitsClock && (choice.line.itemId ? itemIds : goodsIds).includes(soldIdOf(choice))
}

function choiceOf(context: StaffContext, line: Line, sent: BillLine): Choice {
  const { world } = context
  const { tuanDiscountId: offerId, tuanRepairDiscountId: toppedUpId, couponCode: code } = sent
  const number = unitsOf(sent.tuanNumber)
  // A plan sent for a line whose terms take none is dropped without a refusal.
  const hasPlan = sent.discountId && termsOf(world, line).takesPlan
  const choice: Choice = {
    line,
    plan: hasPlan ? find(world.plans, sent.discountId, '折扣方案') : undefined,
    groupBuy: number
      ? { ...groupBuyFor(context, line.itemId, { offerId, toppedUpId, code }), number }
      : undefined,
    counted: unitsOf(sent.quanNumber),
    given: unitsOf(sent.ruleGiveNumber),
    coupon: sent.couponId ? couponWith(context, sent.couponId) : undefined,
  }
  if (freeUnits(choice) < 0) refuse('抵扣数量超过了消费数量')
  if (choice.coupon && !takesCoupon(choice, choice.coupon)) refuse('优惠券不适用于此消费')
  return choice
}

/** Returns the stored lines for those that a phone has sent, in their order, and the choices for the unpaid ones. */
export function readBill(context: StaffContext, detailList: unknown) {
  const present = presentLines(context.world, context.store)
  const sent = recordsOf(detailList as BillLine[])
  const lines = sent.map(
    ({ id }) => present.find((line) => String(line.id) === textOf(id)) ?? refuse('账单已变化，请重新结账'),
  )
  // The same id sent twice finds the same line object, so three sent lines with one repeat make a
  // set of two. Without this, one line could get two separate choices.
  if (new Set(lines).size < lines.length) refuse('结账明细有误')
  // sent[i] belongs to lines[i] because lines was mapped from sent. Paid lines drop out here, so
  // positions in choices can differ from those in lines.
  const choices = lines.flatMap((line, i) => (line.bill ? [] : choiceOf(context, line, sent[i]!)))
  return { lines, choices }
}

/** Spreads units over lines, the most expensive first. Returns how many were left over. */
export function spread(choices: Choice[], units: number, take: (choice: Choice, units: number) => void) {
  // For example, 5 units over a line at 300 with 2 free and one at 200 with 4 free: take gets 2,
  // then 3, and 0 are left.
  let left = units
  for (const choice of choices.toSorted((a, b) => b.line.price - a.line.price)) {
    const fitting = Math.min(left, freeUnits(choice))
    if (fitting > 0) take(choice, fitting)
    left -= fitting
  }
  return left
}

export const selling = (choices: Choice[], soldId: unknown) =>
  choices.filter((choice) => String(soldIdOf(choice)) === textOf(soldId))
