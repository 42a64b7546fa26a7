import { same, type Id, type ReportCode } from '@contract'
import { refuse } from '../core/refusal'
import type { Membership, Owner, Store, World } from '../world'

/** The open stores that a membership lets its owner see. */
export const storesIn = (world: World, { storeIds }: Membership): Store[] =>
  storeIds.map(world.storeOf).filter(({ isOpen }) => isOpen)

/** The stores in which an account has one of these codes; without `codes`, all of its stores. */
export const storesWith = (world: World, owner: Owner, codes: readonly ReportCode[] = []): Store[] =>
  owner.memberships
    .filter((membership) => !codes.length || codes.some((code) => membership.codes.includes(code)))
    .flatMap((membership) => storesIn(world, membership))

/**
 * Returns one of the account's stores by its id. Refuses other stores, and one in which the account has none of the
 * codes.
 */
export function storeForOwner(world: World, owner: Owner, id: Id, codes?: readonly ReportCode[]): Store {
  const store = storesWith(world, owner).find((one) => same(one.id, id)) ?? refuse('没有该门店的权限')
  return storesWith(world, owner, codes).includes(store) ? store : refuse('没有权限')
}

/**
 * The store with which an account's reports open: the one that the owner chose or, if that was closed or taken away,
 * the first one left. An account may have no store at all.
 */
export function defaultStoreOf(world: World, owner: Owner): Store | undefined {
  const stores = storesWith(world, owner)
  return stores.find(({ id }) => id === owner.defaultStore) ?? stores[0]
}

/** The account's membership of a company. */
export const membershipIn = (owner: Owner, companyId: number) =>
  owner.memberships.find((membership) => membership.companyId === companyId)
