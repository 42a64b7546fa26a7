import { countFlows, moneyFlows } from '@contract'
import { roundToCent, total } from '../core/amounts'
import { grouped } from '../core/grouped'
import type { Store, World } from '../world'
import { booksOf } from './books'
import {
  changesByBill,
  changesByImport,
  changesByOperation,
  type Happened,
  type MoneyChange,
} from './cardFlows'
import type { Card, CardOperation, HeldCoupon, PointsChange, Purse, Voucher } from './memberRecords'
import { companyOf, ofCompany } from './members'
import type { Bill, Reduction } from './records'

export interface MoneyFlow extends MoneyChange {
  /** The card's balance after this change. */
  balance: number
}

/** A change of a voucher's uses. */
export interface CountFlow extends Happened {
  /** See `countFlows`. */
  kind: number
  number: number
}

type Booked = { bill: Bill; storeId: number }

function add<T>(lists: Map<number, T[]>, key: number, one: T) {
  if (!lists.get(key)?.push(one)) lists.set(key, [one])
}

const byTime = (a: Happened, b: Happened) => a.at - b.at

/** The part of a card payment that is gift money: principal and gift are spent in proportion. */
export const giftShare = (money: number, { principal, gift }: Purse) =>
  money && roundToCent((money * gift) / (principal + gift))

/** A value that is worked out when it is first needed. */
function once<T>(make: () => T) {
  let made: T | undefined
  return () => (made ??= make())
}

/**
 * What is on the cards of a store's company at one moment, and how it got there. All of it follows from the bills as
 * they stand, corrections included, so create a new instance for each request.
 */
export class Accounts {
  constructor(
    private readonly world: World,
    private readonly store: Store,
    private readonly now: number,
  ) {}

  private readonly billsByCard = once(() => {
    const lists = new Map<number, Booked[]>()
    this.eachBill((bill, storeId) => {
      const noteCard = (cardId?: number) => {
        // A card may stand on a bill more than once.
        if (cardId && lists.get(cardId)?.at(-1)?.bill !== bill) add(lists, cardId, { bill, storeId })
      }
      noteCard(bill.topUp?.cardId)
      for (const { cardId } of bill.payments) noteCard(cardId)
    })
    return lists
  })

  /** The bills that used a voucher or a coupon, by its id. */
  private readonly uses = once(() => {
    const lists = new Map<number, (Booked & { reduction: Reduction })[]>()
    this.eachBill((bill, storeId) => {
      for (const reduction of bill.reductions)
        if (reduction.sourceId && (reduction.kind === 'count' || reduction.kind === 'coupon'))
          add(lists, reduction.sourceId, { bill, storeId, reduction })
    })
    return lists
  })

  private readonly operationsByCard = once(() => {
    const lists = new Map<number, CardOperation[]>()
    for (const one of companyOf(this.world, this.store))
      for (const operation of booksOf(this.world, one).kept('cardOperations'))
        for (const cardId of [operation.cardId, operation.toCardId]) if (cardId) add(lists, cardId, operation)
    return lists
  })

  private readonly vouchersByCard = once(
    () => new Map(grouped(ofCompany(this.world, this.store, 'vouchers'), ({ cardId }) => cardId)),
  )
  private readonly pointsByCard = once(
    () => new Map(grouped(ofCompany(this.world, this.store, 'points'), ({ cardId }) => cardId)),
  )
  private readonly couponsByMember = once(
    () => new Map(grouped(ofCompany(this.world, this.store, 'coupons'), ({ memberId }) => memberId)),
  )

  private eachBill(note: (bill: Bill, storeId: number) => void) {
    for (const one of companyOf(this.world, this.store))
      for (const bill of booksOf(this.world, one).kept('bills')) note(bill, one.id)
  }

  /** The changes of a card's money, the oldest first. A gift that is credited later isn't among them yet. */
  moneyFlowsOf(card: Card): MoneyFlow[] {
    const bills = this.billsByCard().get(card.id) ?? []
    const changes = [
      ...changesByImport(card),
      ...bills.flatMap(({ bill, storeId }) => changesByBill(this.world, bill, storeId, this.now, () => card)),
      ...this.operationsOf(card).flatMap(changesByOperation),
      ...(this.pointsByCard().get(card.id) ?? [])
        .filter(({ points }) => points < 0)
        .map(({ id, at, storeId }) => ({
          id: String(id),
          kind: moneyFlows.pointsExchanged,
          at,
          storeId,
          cardId: card.id,
          principal: 0,
          gift: 0,
        })),
    ].filter(({ cardId }) => cardId === card.id)
    let balance = 0
    return changes.sort(byTime).map((change) => {
      balance = roundToCent(balance + change.principal + change.gift)
      return { ...change, balance }
    })
  }

  private operationsOf = ({ id }: Card): CardOperation[] => this.operationsByCard().get(id) ?? []

  purseOf(card: Card): Purse & { balance: number } {
    const flows = this.moneyFlowsOf(card)
    return {
      principal: total(flows, ({ principal }) => principal),
      gift: total(flows, ({ gift }) => gift),
      balance: flows.at(-1)?.balance ?? 0,
    }
  }

  /** When a card last paid, with its money or with a voucher. Undefined if it never has. */
  lastUseOf(card: Card): number | undefined {
    const moments = [
      ...this.moneyFlowsOf(card).filter(({ kind }) => kind === moneyFlows.consumed),
      ...this.vouchersOf(card)
        .flatMap((voucher) => this.countFlowsOf(voucher))
        .filter(({ kind }) => kind === countFlows.consumed),
    ]
    return moments.sort(byTime).at(-1)?.at
  }

  /** The oldest first. */
  pointsOf(card: Card): Pick<PointsChange, 'at' | 'storeId' | 'points' | 'name'>[] {
    const { id } = card
    const given = (this.billsByCard().get(id) ?? []).flatMap(({ bill, storeId }) => {
      const points = bill.topUp?.cardId === id && bill.topUp.points
      const name = bill.kind === 'card' ? '办卡赠送' : '充值赠送'
      return points ? [{ at: bill.paidAt, storeId, points, name }] : []
    })
    const changed = this.operationsOf(card).flatMap(({ at, storeId, points }) =>
      points ? [{ at, storeId, points, name: points < 0 ? '积分冲减' : '积分增加' }] : [],
    )
    return [...given, ...(this.pointsByCard().get(id) ?? []), ...changed].sort(byTime)
  }

  /** All vouchers that a card ever had, also those that are used up or have expired. */
  vouchersOf = ({ id }: Card): Voucher[] => this.vouchersByCard().get(id) ?? []

  private writeOffsOf = ({ id, cardId }: Voucher) =>
    (this.operationsByCard().get(cardId) ?? []).filter(({ voucherId }) => voucherId === id)

  /** How many uses of a voucher are gone: spent on bills, or written off by staff. */
  usedOf = (voucher: Voucher) =>
    total(this.uses().get(voucher.id) ?? [], ({ reduction }) => reduction.number ?? 1) +
    total(this.writeOffsOf(voucher), ({ number = 1 }) => number)

  /** How many uses a voucher has left: none once it has expired. It may not be valid yet (see `from`). */
  leftOf = (voucher: Voucher) => total(this.countFlowsOf(voucher), ({ number }) => number)

  /** The oldest first. */
  countFlowsOf(voucher: Voucher): CountFlow[] {
    const { id, storeId, givenAt, expiresAt = Infinity, extra, billId } = voucher
    const used = this.usedOf(voucher)
    // A correction may have lowered the number that was given, but not below what was used.
    const number = Math.max(voucher.number, used)
    const flows: CountFlow[] = [
      { kind: billId && !extra ? countFlows.opened : countFlows.gift, at: givenAt, storeId, number },
      ...(this.uses().get(id) ?? []).map((use) => ({
        kind: countFlows.consumed,
        at: use.bill.paidAt,
        storeId: use.storeId,
        number: -(use.reduction.number ?? 1),
      })),
      ...this.writeOffsOf(voucher).map((operation) => ({
        kind: countFlows.writtenOff,
        at: operation.at,
        storeId: operation.storeId,
        number: -(operation.number ?? 1),
      })),
    ]
    if (expiresAt <= this.now && number > used)
      flows.push({ kind: countFlows.expired, at: expiresAt, storeId, number: used - number })
    return flows.sort(byTime)
  }

  /** All coupons that a member was ever given, by any store. */
  couponsOf = (memberId: number): HeldCoupon[] => this.couponsByMember().get(memberId) ?? []

  /** The bill on which a coupon was used, and what it took off there. */
  useOf({ id }: HeldCoupon) {
    const use = this.uses().get(id)?.[0]
    return use && { at: use.bill.paidAt, storeId: use.storeId, money: use.reduction.money }
  }

  /** True if a coupon is neither used nor expired. It may not be valid yet (see `from`). */
  holds = ({ id, expiresAt }: HeldCoupon) => expiresAt > this.now && !this.uses().has(id)
}
