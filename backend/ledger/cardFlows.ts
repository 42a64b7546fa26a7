import { cardKinds, cardOperations, cardScopes, moneyFlows } from '@contract'
import { moneyOf, roundToCent, total } from '../core/amounts'
import type { Store, World } from '../world'
import { booksOf } from './books'
import type { Card, CardOperation, Purse } from './memberRecords'
import { companyOf, ofCompany, typeOf } from './members'
import { within, type Period } from './period'
import type { Bill } from './records'

/** Something that happened at a moment, in a store. */
export interface Happened {
  at: number
  storeId: number
}

/** A change of the money on a card. What leaves the card is negative. */
export interface MoneyChange extends Happened, Purse {
  /** Stays the same each time the changes are worked out. */
  id: string
  /** See `moneyFlows`. */
  kind: number
  cardId: number
}

/** The money that was on a card when the books began. */
export const changesByImport = ({ id, imported, openedAt, storeId }: Card): MoneyChange[] =>
  imported
    ? [{ id: String(id), kind: moneyFlows.imported, at: openedAt, storeId, cardId: id, ...imported }]
    : []

/**
 * The changes that a bill makes to the card that it fills, and to those that pay it. A gift that is credited later
 * isn't among them yet.
 */
export function changesByBill(
  world: World,
  { id, kind, topUp, payments, paidAt }: Bill,
  storeId: number,
  now: number,
  cardOf: (id: number) => Card,
): MoneyChange[] {
  const changes: MoneyChange[] = []
  // There are thousands of these: a literal is much faster than a spread.
  const add = (kind: number, cardId: number, principal: number, gift: number) =>
    changes.push({ id: String(id), kind, at: paidAt, storeId, cardId, principal, gift })
  for (const { cardId } of payments) {
    // A card may stand on a bill more than once.
    if (!cardId || cardId === topUp?.cardId || changes.some((change) => change.cardId === cardId)) continue
    const own = payments.filter((payment) => payment.cardId === cardId)
    const gift = total(own, (payment) => payment.gift ?? 0)
    const principal = roundToCent(moneyOf(own) - gift)
    add(moneyFlows.consumed, cardId, 0 - principal, 0 - gift)
  }
  if (!topUp) return changes

  const { cardId, gifts } = topUp
  // The price of a count card pays for its vouchers, so it isn't added to the balance.
  const principal = typeOf(world, cardOf(cardId)).kind === cardKinds.count ? 0 : moneyOf(payments)
  const given = moneyOf(gifts.filter(({ from }) => from <= paidAt))
  add(kind === 'card' ? moneyFlows.opened : moneyFlows.recharged, cardId, principal, given)
  for (const { money, from } of gifts)
    if (from > paidAt && from <= now)
      changes.push({
        id: `${id}-${from}`,
        kind: moneyFlows.gift,
        at: from,
        storeId,
        cardId,
        principal: 0,
        gift: money,
      })
  return changes
}

/** The changes when staff move money from card to card, or take it off one. */
export function changesByOperation(operation: CardOperation): MoneyChange[] {
  const { id, kind, at, storeId, cardId, toCardId, principal = 0, gift = 0 } = operation
  const done = { id: String(id), at, storeId }
  const taken = { ...done, cardId, principal: 0 - principal, gift: 0 - gift }
  if (kind === cardOperations.writtenOff) return [{ ...taken, kind: moneyFlows.writtenOff }]
  if (kind === cardOperations.replaced) return [{ ...taken, kind: moneyFlows.replaced }]
  if (kind !== cardOperations.transferred) return []
  return [
    { ...taken, kind: moneyFlows.transferredOut },
    { ...done, cardId: toCardId!, principal, gift, kind: moneyFlows.transferredIn },
  ]
}

export type CardFlow = MoneyChange & { card: Card }

/**
 * All changes to the money on the cards of a store's company in a period, in no order. It reads the books once and
 * works out only what lies in the period, so it is much faster than asking `Accounts` for every card. Cleared days are
 * left out; with `kept` they are included, as balances need them.
 */
export function cardFlowsIn(
  world: World,
  store: Store,
  period: Period,
  now: number,
  { kept = false } = {},
): CardFlow[] {
  const cards = new Map(ofCompany(world, store, 'cards').map((card) => [card.id, card]))
  const cardOf = (id: number) => cards.get(id)!
  const changes = [...cards.values()].flatMap((card) => (card.imported ? changesByImport(card) : []))
  for (const one of companyOf(world, store)) {
    const books = booksOf(world, one)
    for (const bill of kept ? books.kept('bills') : books.all('bills')) {
      // Instalments and next-day gifts in this period can come from older bills.
      const counts = within(period, bill.paidAt) || bill.topUp?.gifts.some(({ from }) => within(period, from))
      const touchesCards = bill.topUp || bill.payments.some(({ cardId }) => cardId)
      if (counts && touchesCards) changes.push(...changesByBill(world, bill, one.id, now, cardOf))
    }
    const operations = kept ? books.kept('cardOperations') : books.all('cardOperations')
    for (const operation of operations) changes.push(...changesByOperation(operation))
  }
  // There are thousands: copying them would take longer than all the rest.
  return changes
    .filter(({ at }) => within(period, at) && at <= now)
    .map((change) => Object.assign(change, { card: cardOf(change.cardId) }))
}

/**
 * True if a scope (see `cardScopes`) includes something that happened in the store `storeId` to a card or a coupon of
 * the store `ownerStoreId`.
 */
export function isInScope(store: Store, scope: number, ownerStoreId: number, storeId: number) {
  const [isOwn, isHere] = [ownerStoreId === store.id, storeId === store.id]
  if (scope === cardScopes.ownHere) return isOwn && isHere
  if (scope === cardScopes.ownElsewhere) return isOwn && !isHere
  if (scope === cardScopes.othersHere) return !isOwn && isHere
  return scope === cardScopes.allHere ? isHere : isOwn
}
