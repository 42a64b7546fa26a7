/*
 * Writes the past of single members into the books as sales, services, vouchers and card
 * operations. A desk holds what a store's members share, above all the id counter; a member's
 * story opens cards on it, and each card's story then adds events. Every card story keeps its own
 * running purse, which decides how a payment is divided into principal and gift. Calls for one
 * card should therefore follow the order of the events, oldest first.
 */
import { cardKinds, cardOperations } from '@contract'
import { roundToCent } from '../core/amounts'
import { digestOf } from '../core/codes'
import { giftShare } from '../ledger/accounts'
import { booksOf } from '../ledger/books'
import { bookCardOperation, rulesOf } from '../ledger/cardBills'
import type { Card, HeldCoupon, Member, Purse, TopUp, Voucher } from '../ledger/memberRecords'
import { businessDay } from '../ledger/period'
import { methodOf, type Payment, type Reduction } from '../ledger/records'
import { couponFrom } from '../rules/members'
import { ofStore, type Store } from '../world'
import { servedBefore } from './served'
import type { SeedContext } from './context'

/* Helpers that write the history of single members event by event. Days count back from today. */

/** The password of every demo card that has one. */
export const demoCardPassword = '123456'

/** In another store of the company: the one so many places after the member's own. By default, in their own store. */
interface Where {
  elsewhere?: number
}

interface CardStory {
  card: Card
  /**
   * Each gift is a delay and an amount: a recharge 40 days ago with the gift [30, 50] credits 50
   * ten days ago.
   */
  recharge(daysAgo: number, money: number, gifts: [daysLater: number, money: number][], where?: Where): void
  /** A service, perhaps with a coupon. */
  consume(daysAgo: number, item: string, how?: Where & { coupon?: HeldCoupon; hour?: number }): void
  /**
   * The terms give the validity in days; extra marks a voucher that didn't come with the sale of
   * the card.
   */
  give(daysAgo: number, item: string, number: number, terms: { days: number; extra?: true }): Voucher
  use(daysAgo: number, voucher: Voucher): void
  exchange(daysAgo: number, points: number, name: string): void
  /** Staff take money off the card. If `toCardId` is given, they transfer it there. */
  take(daysAgo: number, money: number, how: Where & { toCardId?: number; remark: string }): void
}

export interface MemberStory {
  /** The card's number ends in `no`. */
  open(daysAgo: number, no: string, type: string, traits?: Partial<Card> & { password?: true }): CardStory
  coupon(daysAgo: number, kind: string): HeldCoupon
  day(daysAgo: number): number
}

/**
 * Store 11 and number 8801 give 11008801. The number must stay below a million, or it would run
 * into the ids of the next store.
 */
export const regularsCardId = (storeId: number, no: string) => storeId * 1_000_000 + Number(no)

/**
 * The name must be one that this store has, since the result isn't checked.
 */
const named = <T extends { storeId: number; name: string }>(list: T[], store: Store, name: string) =>
  ofStore(list, store).find((one) => one.name === name)!

/** The helpers for the members of one store. Their records get ids after `lastId`. */
export function deskOf({ world, time, store }: SeedContext, lastId: number) {
  // All records of a desk draw on this one counter. A second desk started from the same lastId
  // would hand out the same ids again.
  const newId = () => ++lastId
  const frontOf = (at: Store) => ofStore(world.staff, at)[0]!.id
  /** A moment so many days ago, by default in the evening. What happens today has only just happened. */
  const day = (daysAgo: number, hour = 20) =>
    daysAgo
      ? time
          .day()
          .subtract(daysAgo, 'day')
          .startOf('day')
          .hour(hour)
          .minute(daysAgo % 60)
          .valueOf()
      : time.now()
  // Counting wraps round at the end of the list: with three stores, one place after the last is
  // the first.
  const storeAt = ({ elsewhere = 0 }: Where) =>
    world.stores[(world.stores.indexOf(store) + elsewhere) % world.stores.length]!
  // The id of the receipt is also the id of the bill, which vouchers refer to later.
  const receipt = (at: Store, paidAt: number, payments: Payment[]) => ({
    id: newId(),
    paidAt,
    cashierId: frontOf(at),
    payments,
    reductions: [],
  })

  // The line is entered before it is settled. It carries the full price, so the caller's
  // reductions and payments must add up to that price.
  function serve(at: Store, paidAt: number, itemId: number, reductions: Reduction[], payments: Payment[]) {
    const { price } = world.items.find(({ id }) => id === itemId)!
    const service = servedBefore(world, at, itemId, paidAt)
    const line = { id: newId(), itemId, number: 1, price, saleId: frontOf(at), ...service }
    booksOf(world, at).enter('lines', line)
    booksOf(world, at).settle([{ line, reductions }], receipt(at, paidAt, payments))
  }
  const books = booksOf(world, store)
  return { world, store, books, newId, frontId: frontOf(store), frontOf, day, storeAt, receipt, serve }
}
type Desk = ReturnType<typeof deskOf>

function cardStory(desk: Desk, card: Card, openedDaysAgo: number): CardStory {
  const { world, store, books, newId, day, storeAt } = desk
  // An imported card starts with the amounts it brought along, any other at zero until its sale is
  // booked.
  const purse: Purse = { principal: 0, gift: 0, ...card.imported }
  const type = world.cardTypes.find(({ id }) => id === card.typeId)!

  /** Takes an amount from principal and gift in proportion. */
  function spend(money: number) {
    // The principal is what remains after the gift's share, so the two always add up to the money:
    // if the share of 100 is 25, the principal pays 75.
    const gift = giftShare(money, purse)
    const principal = roundToCent(money - gift)
    purse.principal = roundToCent(purse.principal - principal)
    purse.gift = roundToCent(purse.gift - gift)
    return { principal, gift }
  }

  function topUp(
    kind: 'card' | 'recharge',
    daysAgo: number,
    money: number,
    gifts: TopUp['gifts'],
    at: Store = store,
  ) {
    // Stored value earns one point for every 10 paid, so 500 gives 50; other kinds of card earn
    // none.
    const points = type.kind === cardKinds.storedValue ? money / 10 : 0
    // A recharge is matched to a rule by its exact price. Without a match, the bill simply has no
    // rule.
    const ruleId = kind === 'card' ? undefined : rulesOf(world, type).find(({ price }) => price === money)?.id
    const receipt = desk.receipt(at, day(daysAgo), [{ methodId: methodOf('微信'), money }])
    booksOf(world, at).enter('bills', {
      ...receipt,
      kind,
      topUp: { cardId: card.id, ruleId, gifts, points, sellers: [{ staffId: desk.frontOf(at), money }] },
    })
    // Gifts that start after the top-up are listed on the bill but don't enter this purse, so
    // later spending is divided without them.
    purse.principal += money
    for (const gift of gifts) if (gift.from <= day(daysAgo)) purse.gift += gift.money
    return receipt.id
  }
  // A card that isn't imported must have been sold, so its sale is booked at once and the bill's
  // id is kept for the vouchers that come with it.
  const saleId = card.imported
    ? undefined
    : topUp('card', openedDaysAgo, type.price, [{ money: type.gift, from: card.openedAt }])

  return {
    card,
    recharge(daysAgo, money, gifts, where = {}) {
      // A gift that starts later than the recharge itself counts as an instalment.
      const dated = gifts.map(([daysLater, given]) => ({
        money: given,
        from: day(daysAgo - daysLater),
        instalment: daysLater > 0,
      }))
      topUp('recharge', daysAgo, money, dated, storeAt(where))
    },
    consume(daysAgo, name, { coupon, hour, ...where } = {}) {
      const at = storeAt(where)
      const item = named(world.items, at, name)
      // Without a coupon the member gets 12% off: a price of 198 is reduced by 23.76, and the card
      // pays 174.24. A coupon must be of a kind with a fixed amount.
      const off: Reduction = coupon
        ? {
            kind: 'coupon',
            sourceId: coupon.id,
            money: world.couponKinds.find(({ id }) => id === coupon.kindId)!.money!,
          }
        : { kind: 'discount', money: roundToCent(item.price * 0.12) }
      const money = roundToCent(item.price - off.money)
      // Spending comes first because the payment has to state how much of it was gift.
      const { gift } = spend(money)
      const payment = { methodId: methodOf('会员卡'), money, cardId: card.id, gift }
      desk.serve(at, day(daysAgo, hour), item.id, [off], [payment])
    },
    give(daysAgo, name, number, { days, extra }) {
      const { id: itemId, price } = named(world.items, store, name)
      const givenAt = day(daysAgo)
      // A voucher given today starts only when the current business day ends; an older one starts
      // when it was given. Given 10 days ago for 30 days, it expires at the end of the day 20 days
      // from now.
      const voucher: Voucher = {
        id: newId(),
        storeId: store.id,
        cardId: card.id,
        itemId,
        number,
        price,
        givenAt,
        ...(extra ? { extra } : { billId: saleId }),
        from: daysAgo ? givenAt : businessDay(givenAt, store.setTime).to,
        expiresAt: businessDay(day(daysAgo - days), '00:00').to,
      }
      books.enter('vouchers', voucher)
      return voucher
    },
    use(daysAgo, { id, itemId, price }) {
      // The voucher covers the whole price, so the bill has no payments and the purse stays as it
      // is.
      const used: Reduction = { kind: 'count', sourceId: id, number: 1, money: price }
      desk.serve(store, day(daysAgo), itemId!, [used], [])
    },
    exchange: (daysAgo, points, name) =>
      books.enter('points', {
        id: newId(),
        storeId: store.id,
        cardId: card.id,
        at: day(daysAgo),
        points,
        name,
      }),
    take(daysAgo, money, { toCardId, remark, ...where }) {
      const at = storeAt(where)
      // The amount leaves this story's purse and is booked with its two parts. With a receiving
      // card it counts as a transfer, otherwise as a write-off.
      bookCardOperation(booksOf(world, at), {
        id: newId(),
        kind: toCardId ? cardOperations.transferred : cardOperations.writtenOff,
        at: day(daysAgo),
        by: desk.frontOf(at),
        cardId: card.id,
        toCardId,
        remark,
        ...spend(money),
      })
    },
  }
}

/** Enters a member into the books, and returns the functions that add to their history. */
export function memberStory(desk: Desk, member: Member): MemberStory {
  const { world, store, books, newId, day } = desk
  books.enter('members', member)
  return {
    day,
    open(daysAgo, no, type, { password, ...traits } = {}) {
      const id = regularsCardId(store.id, no)
      // Traits come last and can replace any field, such as the opening time. The password flag is
      // taken out first, so that only a digest reaches the card.
      const card: Card = {
        id,
        storeId: store.id,
        no: `${store.id}${no}`,
        memberId: member.id,
        openedAt: day(daysAgo),
        typeId: named(world.cardTypes, store, type).id,
        ...(password && { passwordDigest: digestOf(id, demoCardPassword) }),
        ...traits,
      }
      books.enter('cards', card)
      // A member can't be younger than their cards, so opening an older card moves the creation
      // date back.
      member.createdAt = Math.min(member.createdAt, card.openedAt)
      return cardStory(desk, card, daysAgo)
    },
    coupon(daysAgo, kind) {
      const given = couponFrom(named(world.couponKinds, store, kind), store, day(daysAgo))
      const coupon = { id: newId(), memberId: member.id, ...given }
      books.enter('coupons', coupon)
      return coupon
    },
  }
}
