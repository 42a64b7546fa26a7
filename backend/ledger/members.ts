import { cardStates, same } from '@contract'
import { refuse } from '../core/refusal'
import { find, type Store, type World } from '../world'
import { booksOf } from './books'
import type { Card, Member } from './memberRecords'
import type { Records } from './records'

/*
 * Which members and cards a store can find: its own cards, the company's chain cards, and the members who hold one of
 * these or were enrolled there.
 */

/** The records of a kind from the books of all stores of the company, those of the store itself first. */
export function ofCompany<Kind extends keyof Records>(world: World, store: Store, kind: Kind) {
  return companyOf(world, store).flatMap((one) => booksOf(world, one).all(kind))
}

export const companyOf = (world: World, store: Store) => [
  store,
  ...world.stores.filter((one) => one !== store && one.companyId === store.companyId),
]

/** Returns a record of the company by its id, even if this store may not see it. */
export function recordOf<Kind extends keyof Records>(world: World, store: Store, kind: Kind, id: unknown) {
  const wanted = typeof id === 'string' || typeof id === 'number' ? Number(id) : NaN
  if (!wanted) return undefined
  const shelves = companyOf(world, store).map((one) => booksOf(world, one))
  // Look among recent records first: that doesn't need the generated past.
  return (
    shelves.map((books) => books.entered(kind, wanted)).find(Boolean) ??
    ofCompany(world, store, kind).find((record) => same(record.id, wanted))
  )
}

export const typeOf = (world: World, card: Card) => find(world.cardTypes, card.typeId, '卡类型')

export const isGoodIn = (world: World, store: Store, card: Card) =>
  card.storeId === store.id || typeOf(world, card).chain

export const cardsIn = (world: World, store: Store): Card[] =>
  ofCompany(world, store, 'cards').filter((card) => isGoodIn(world, store, card))

export function membersIn(world: World, store: Store): Member[] {
  const holders = new Set(cardsIn(world, store).map(({ memberId }) => memberId))
  return ofCompany(world, store, 'members').filter(
    ({ id, storeId }) => storeId === store.id || holders.has(id),
  )
}

/** Returns the card with this id if the store can find it, else refuses the request. */
export function cardIn(world: World, store: Store, id: unknown): Card {
  const card = recordOf(world, store, 'cards', id)
  return card && isGoodIn(world, store, card) ? card : refuse('会员卡不存在')
}

export function memberIn(world: World, store: Store, id: unknown): Member {
  const member = recordOf(world, store, 'members', id)
  return member?.storeId === store.id ? member : find(member ? membersIn(world, store) : [], id, '会员')
}

export const holderOf = (world: World, card: Card): Member =>
  recordOf(world, world.storeOf(card.storeId), 'members', card.memberId)!

/** See `cardStates`. */
export const stateOf = ({ status, expiresAt = Infinity }: Card, now: number): number =>
  status || (expiresAt <= now ? cardStates.expired : cardStates.normal)
