import { cancels, handleTypes, same, type BillLine, type CountedItem, type Repricing } from '@contract'
import { recordsOf, type Received } from '../../core/params'
import { refuse } from '../../core/refusal'
import type { StaffContext } from '../../endpoints'
import { booksOf } from '../../ledger/books'
import type { Card } from '../../ledger/memberRecords'
import { accountsOf, usableCard } from '../../rules/cards'
import { couponWith, groupBuyFor, readBill, selling, spread, unitsOf } from './choices'
import { among, giveGifts } from './gifts'
import { checkCoupon, couponList, placeFor } from './holdings'
import { price, type Choice, type GroupBuyChoice } from './price'
import { billLine } from './shapes'

type Asked = Received<Repricing>

/** Refuses a verified voucher that has already paid for a bill, in any store of the platform. */
export function checkUnused(
  { world }: StaffContext,
  { code, verified, platform }: Omit<GroupBuyChoice, 'number'>,
) {
  if (!verified) return
  const bills = platform.boundStoreIds.flatMap((id) => booksOf(world, world.storeOf(id)).kept('bills'))
  if (bills.some(({ reductions }) => reductions.some(({ voucher }) => voucher?.code === code)))
    refuse('该券码已核销')
}

/**
 * Replaces the item's group-buy vouchers. Those that the platform has verified stay, and so do those with another code,
 * because they are other vouchers.
 */
function applyGroupBuy(context: StaffContext, choices: Choice[], asked: Asked) {
  const ofItem = selling(choices, asked.tuanItemId)
  const wanted = groupBuyFor(context, ofItem[0]?.line.itemId, {
    offerId: asked.tuanDiscountId,
    toppedUpId: asked.tuanRepairDiscountId,
    code: asked.receiptCode,
  })
  const bearer = choices.find(({ groupBuy }) => groupBuy?.verified && groupBuy.code === wanted.code)
  if (bearer) {
    const { offer, toppedUp } = bearer.groupBuy!
    if (offer !== wanted.offer || toppedUp !== wanted.toppedUp) refuse('该券码已核销，不能更换团购')
    return
  }
  checkUnused(context, wanted)
  const open = ofItem.filter(({ groupBuy }) => !groupBuy?.code || groupBuy.code === wanted.code)
  for (const choice of open) Object.assign(choice, { groupBuy: undefined, given: 0 })
  const left = spread(open, unitsOf(asked.tuanNumber), (choice, number) => {
    choice.groupBuy = { ...wanted, number }
  })
  if (left) refuse('团购数量超过了可核销的数量')
}

function applyCoupon(context: StaffContext, choices: Choice[], card: Card | undefined, asked: Asked) {
  const bearer = choices.find(({ coupon }) => same(coupon?.id, asked.couponId))
  if (same(asked.isCancel, cancels.coupon) || same(asked.isCancel, cancels.line)) {
    if (bearer) bearer.coupon = undefined
    return
  }
  const coupon = couponWith(context, asked.couponId)
  checkCoupon(context, accountsOf(context), card ?? refuse('请先选择会员卡'), coupon.id)
  const choice = bearer ?? placeFor(choices, coupon) ?? refuse('没有可使用该优惠券的消费')
  choice.coupon = coupon
}

function applyCounts(choices: Choice[], itemNumberList: unknown) {
  for (const choice of choices) Object.assign(choice, { counted: 0, given: 0 })
  for (const { itemId, number } of recordsOf(itemNumberList as CountedItem[])) {
    const left = spread(
      selling(choices, itemId),
      unitsOf(number),
      (choice, units) => (choice.counted += units),
    )
    if (left) refuse('抵扣数量超过了消费数量')
  }
}

/** Prices a bill by the choices on its lines and in the lists, after the one change that the request may ask for. */
export function reprice(context: StaffContext, asked: Asked) {
  const { lines, choices } = readBill(context, asked.detailList)
  const card = asked.cardId ? usableCard(context, asked.cardId) : undefined

  if (same(asked.handleType, handleTypes.coupon)) applyCoupon(context, choices, card, asked)
  else if (same(asked.isCancel, cancels.card))
    for (const choice of choices) Object.assign(choice, { coupon: undefined, plan: undefined })
  else if (asked.tuanItemId) applyGroupBuy(context, choices, asked)
  applyCounts(choices, asked.itemNumberList)
  giveGifts(context, choices, among(asked.giveItemList))

  const priced = lines.map((line): BillLine => {
    const choice = choices.find((one) => one.line === line)
    return { ...billLine(context, line, choice && price(choice)), handleType: '' }
  })
  return { priced, coupons: card ? couponList(context, card, choices) : null }
}

/** True if the till hasn't priced these lines yet, so that they hold no choice of the cashier. */
export const isUntouched = (detailList: unknown) =>
  recordsOf(detailList as BillLine[]).every(({ handleType }) => handleType === undefined)
