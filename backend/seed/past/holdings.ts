import type { Books } from '../../ledger/books'
import type { Card, HeldCoupon, Voucher } from '../../ledger/memberRecords'
import type { Line } from '../../ledger/records'
import { couponFrom } from '../../rules/members'
import { ofStore, type CouponKind } from '../../world'

/** Coupons and vouchers that members of the past can still spend, the oldest first. */
export class Holdings {
  private coupons: { coupon: HeldCoupon; kind: CouponKind; cardId: number }[] = []
  private vouchers: { voucher: Voucher; left: number }[] = []

  /** Gives a new member the welcome coupons. */
  welcome(books: Books, newId: () => number, card: Card) {
    const { world, store } = books
    for (const kind of ofStore(world.couponKinds, store).filter(({ welcome }) => welcome)) {
      const given = couponFrom(kind, store, card.openedAt)
      const coupon: HeldCoupon = { id: newId(), memberId: card.memberId, ...given }
      books.enter('coupons', coupon)
      if (kind.money) this.coupons.push({ coupon, kind, cardId: card.id })
    }
  }

  keep(voucher: Voucher) {
    this.vouchers.push({ voucher, left: voucher.number })
  }

  /** Takes a coupon that can be used for one of these lines. */
  takeCoupon(lines: Line[], now: number) {
    this.coupons = this.coupons.filter(({ coupon }) => coupon.expiresAt > now)
    for (const held of this.coupons) {
      const line = lines.find(({ itemId }) => itemId && held.kind.itemIds.includes(itemId))
      if (!line) continue
      this.coupons.splice(this.coupons.indexOf(held), 1)
      return { ...held, line }
    }
    return undefined
  }

  /** Takes one use of a voucher; if lines are given, of one that pays for one of them. */
  takeVoucher(now: number, lines?: Line[]) {
    this.vouchers = this.vouchers.filter(({ voucher, left }) => left && (voucher.expiresAt ?? Infinity) > now)
    for (const held of this.vouchers) {
      const { itemId, goodsId } = held.voucher
      const line = lines?.find((one) => one.itemId === itemId && one.goodsId === goodsId)
      if (lines && !line) continue
      held.left--
      return { voucher: held.voucher, line }
    }
    return undefined
  }
}
