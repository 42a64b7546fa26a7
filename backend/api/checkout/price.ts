import { roundings, same } from '@contract'
import type { Line, Reduction } from '../../ledger/records'
import type { CouponKind, GroupBuyOffer, Plan, Platform, Store } from '../../world'

/* What the till takes off. Nothing here reads or changes the world, and all of it is counted in whole cents. */

export interface GroupBuyChoice {
  offer: GroupBuyOffer
  platform: Platform
  /** The cheaper voucher that the guests hold in its place. */
  toppedUp?: GroupBuyOffer
  number: number
  code?: string
  /** The platform has verified the code. */
  verified: boolean
}

/** A due line, and what is chosen for it. */
export interface Choice {
  line: Line
  plan?: Plan
  groupBuy?: GroupBuyChoice
  /** Units that count vouchers pay for, and units that rules give. */
  counted: number
  given: number
  /** It goes for one unit. */
  coupon?: { id: number; kind: CouponKind }
}

export const soldIdOf = ({ line }: Choice) => (line.itemId ?? line.goodsId)!

/** The units of a line that nothing has a claim on yet. */
export const freeUnits = ({ line, groupBuy, counted, given, coupon }: Choice) =>
  line.number - (groupBuy?.number ?? 0) - counted - given - (coupon ? 1 : 0)

export const cents = (yuan: number) => Math.round(yuan * 100)
/** What goes when so many per cent are left, half up. */
const offBy = (percent: number, amount: number) => Math.round((amount * (100 - percent)) / 100)

function groupBuyOff({ offer, platform, toppedUp, number, code, verified }: GroupBuyChoice, unit: number) {
  // What the guests paid for the voucher and what they add to it come to the offer's price.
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
 * Group-buy vouchers, count vouchers and gifts cover whole units. The plan takes its part of the rest, and then the coupon
 * of one unit, which keeps the plan only where the two go together.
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

/** Brings a bill's sum, and the part of it that a card may pay, to what the store collects. That part follows the sum. */
export function rounded({ settings: { isWipe } }: Store, due: number, byCard: number) {
  const rounds = same(isWipe, roundings.wipe) || same(isWipe, roundings.toYuan)
  const up = same(isWipe, roundings.toYuan) && due % 100 >= 50
  const toYuan = (amount: number) => (rounds && amount ? amount - (amount % 100) + (up ? 100 : 0) : amount)
  return { due: toYuan(due), byCard: toYuan(byCard) }
}
