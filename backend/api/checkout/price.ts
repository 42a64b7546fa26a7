import { roundings, same } from '@contract'
import type { Line, Reduction } from '../../ledger/records'
import type { CouponKind, GroupBuyOffer, Plan, Platform, Store } from '../../world'

/*
 * How the till works out reductions. These functions neither read nor change the world, and calculate in whole cents.
 */

export interface GroupBuyChoice {
  offer: GroupBuyOffer
  platform: Platform
  /** The cheaper voucher that the guests really hold; they pay the difference. */
  toppedUp?: GroupBuyOffer
  number: number
  code?: string
  /** The platform has verified the code. */
  verified: boolean
}

/** An unpaid line with the choices for it. */
export interface Choice {
  line: Line
  plan?: Plan
  groupBuy?: GroupBuyChoice
  /** How many units count vouchers pay for, and how many are gifts of a rule. */
  counted: number
  given: number
  /** A coupon covers one unit. */
  coupon?: { id: number; kind: CouponKind }
}

export const soldIdOf = ({ line }: Choice) => (line.itemId ?? line.goodsId)!

/** How many units of a line no voucher, gift or coupon covers yet. */
export const freeUnits = ({ line, groupBuy, counted, given, coupon }: Choice) =>
  line.number - (groupBuy?.number ?? 0) - counted - given - (coupon ? 1 : 0)

export const cents = (yuan: number) => Math.round(yuan * 100)
/** The reduction in cents if this percentage is left to pay, rounded half up. */
const offBy = (percent: number, amount: number) => Math.round((amount * (100 - percent)) / 100)

function groupBuyOff({ offer, platform, toppedUp, number, code, verified }: GroupBuyChoice, unit: number) {
  // What the guests paid for their voucher and the difference add up to the offer's price.
  const voucher = {
    paid: (cents((toppedUp ?? offer).price) * number) / 100,
    toppedUpId: toppedUp?.id,
    code,
    dealId: verified ? offer.id : undefined,
  }
  const money = ((unit - cents(offer.price)) * number) / 100
  return { kind: 'groupBuy', money, number, sourceId: offer.id, name: platform.name, voucher } as const
}

/**
 * The reductions of a line. Group-buy vouchers, count vouchers and gifts cover whole units. The plan applies to the
 * rest, then the coupon to one unit; that unit gets the plan as well only if the coupon can be combined with it.
 */
export function price(choice: Choice): Reduction[] {
  const { line, plan, groupBuy, counted, given, coupon } = choice
  const unit = cents(line.price)
  const reductions: Reduction[] = []
  if (groupBuy) reductions.push(groupBuyOff(groupBuy, unit))
  if (counted) reductions.push({ kind: 'count', money: (unit * counted) / 100, number: counted })
  if (given) reductions.push({ kind: 'gift', money: (unit * given) / 100, number: given })

  const free = freeUnits(choice)
  const planned = free + (coupon?.kind.stacks ? 1 : 0)
  const byPlan = plan ? offBy(plan.percent, unit * planned) : 0
  if (plan && planned) {
    const { id: sourceId, name, percent } = plan
    reductions.push({ kind: 'discount', money: byPlan / 100, sourceId, name, rate: percent / 100 })
  }
  if (coupon) {
    const { stacks, money, ratio = 100, name } = coupon.kind
    const left = stacks ? unit - Math.round(byPlan / planned) : unit
    const off = money ? Math.min(cents(money), left) : offBy(ratio, left)
    reductions.push({ kind: 'coupon', money: off / 100, number: 1, sourceId: coupon.id, name })
  }
  return reductions
}

/** Rounds a bill's sum as the store has set it. The part that a card may pay is rounded the same way. */
export function rounded({ settings: { isWipe } }: Store, due: number, byCard: number) {
  const rounds = same(isWipe, roundings.wipe) || same(isWipe, roundings.toYuan)
  const up = same(isWipe, roundings.toYuan) && due % 100 >= 50
  const toYuan = (amount: number) => (rounds && amount ? amount - (amount % 100) + (up ? 100 : 0) : amount)
  return { due: toYuan(due), byCard: toYuan(byCard) }
}
