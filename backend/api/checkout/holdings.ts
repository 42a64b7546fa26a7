import { applyStates, cardStates, isOn, type CountVoucher, type Coupon } from '@contract'
import { listOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import type { StaffContext } from '../../endpoints'
import type { Accounts } from '../../ledger/accounts'
import type { Card, Voucher } from '../../ledger/memberRecords'
import { cardsIn, stateOf } from '../../ledger/members'
import { countVoucher, coupon } from '../members/shapes'
import { accountsOf } from '../../rules/cards'
import { couponWith, takesCoupon } from './choices'
import { freeUnits, soldIdOf, type Choice } from './price'

/* What a member can use at the till besides money: coupons and vouchers. */

/** A member's valid coupons of this store, the first to expire first. */
const couponsHeld = ({ store }: StaffContext, accounts: Accounts, memberId: number) =>
  accounts
    .couponsOf(memberId)
    .filter((held) => held.storeId === store.id && accounts.holds(held))
    .sort((a, b) => a.expiresAt - b.expiresAt)

/** Refuses a coupon that isn't this card holder's, or isn't valid now. */
export function checkCoupon(context: StaffContext, accounts: Accounts, card: Card, couponId: number) {
  const held = couponsHeld(context, accounts, card.memberId).find(({ id }) => id === couponId)
  if (!held) refuse('优惠券已使用或已过期')
  if (held.from > context.time.now()) refuse('该优惠券次日生效')
}

/** The line on which a coupon would be used: the most expensive one that it fits. */
export const placeFor = (choices: Choice[], wanted: NonNullable<Choice['coupon']>) =>
  choices
    .filter((choice) => !choice.coupon && freeUnits(choice) > 0 && takesCoupon(choice, wanted))
    .sort((a, b) => b.line.price - a.line.price)[0]

/** A member's coupons for something on this bill. Each says whether it is used there, or still could be. */
export function couponList(context: StaffContext, card: Card, choices: Choice[]): Coupon[] {
  const accounts = accountsOf(context)
  return couponsHeld(context, accounts, card.memberId).flatMap((held) => {
    const wanted = couponWith(context, held.id)
    if (!choices.some((choice) => takesCoupon(choice, wanted))) return []
    const unapplied = placeFor(choices, wanted) ? applyStates.unused : applyStates.unusable
    const isUse = choices.some((choice) => choice.coupon?.id === held.id) ? applyStates.applied : unapplied
    return { ...coupon(context, accounts, held), isUse }
  })
}

/** The count vouchers that can be used with a card, the first to expire first. */
function vouchersWith({ world, store, time }: StaffContext, accounts: Accounts, card: Card) {
  const isTheirs = (one: Card) =>
    one.memberId === card.memberId && stateOf(one, time.now()) === cardStates.normal
  const lastOf = ({ expiresAt }: Voucher) => expiresAt ?? Number.MAX_SAFE_INTEGER
  return (isOn(store.settings.isUseDifferentCardTicket) ? cardsIn(world, store).filter(isTheirs) : [card])
    .flatMap(accounts.vouchersOf)
    .filter((voucher) => accounts.leftOf(voucher) > 0)
    .sort((a, b) => lastOf(a) - lastOf(b))
}

const subjectIdOf = ({ itemId, goodsId }: Voucher) => itemId ?? goodsId

export function countList(context: StaffContext, card: Card, itemIds: unknown): CountVoucher[] {
  const accounts = accountsOf(context)
  return vouchersWith(context, accounts, card)
    .filter((voucher) => listOf(itemIds).includes(String(subjectIdOf(voucher))))
    .map((voucher) => countVoucher(context, accounts, voucher))
}

/**
 * Returns a function that takes the vouchers for one line at each call. A checkout only says how many units of a line
 * are paid by vouchers, not by which: those that expire first are used.
 */
export function voucherSpender(context: StaffContext, accounts: Accounts, card: Card) {
  const stock = vouchersWith(context, accounts, card)
    .filter(({ from }) => from <= context.time.now())
    .map((voucher) => ({ voucher, left: accounts.leftOf(voucher) }))
  return (choice: Choice) => {
    const spent: { sourceId: number; number: number }[] = []
    let needed = choice.counted
    for (const one of stock.filter(({ voucher }) => subjectIdOf(voucher) === soldIdOf(choice))) {
      const number = Math.min(needed, one.left)
      if (number) spent.push({ sourceId: one.voucher.id, number })
      one.left -= number
      needed -= number
    }
    return needed ? refuse('抵扣券次数不足') : spent
  }
}
