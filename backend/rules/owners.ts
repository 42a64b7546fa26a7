import { same, type Id, type ReportCode } from '@contract'
import { refuse } from '../core/refusal'
import type { Membership, Owner, Store, World } from '../world'

/** The open stores that a membership lets its owner see. */
export const storesIn = (world: World, { storeIds }: Membership): Store[] =>
  storeIds.map(world.storeOf).filter(({ isOpen }) => isOpen)

/** The stores in which an account holds one of these codes; without any codes, all of its stores. */
export const storesWith = (world: World, owner: Owner, codes: readonly ReportCode[] = []): Store[] =>
  owner.memberships
    .filter((membership) => !codes.length || codes.some((code) => membership.codes.includes(code)))
    .flatMap((membership) => storesIn(world, membership))

/** One of the account's stores by its id. Refuses other stores, and one in which the account holds none of the codes. */
export function storeForOwner(world: World, owner: Owner, id: Id, codes?: readonly ReportCode[]): Store {
  const store = storesWith(world, owner).find((one) => same(one.id, id)) ?? refuse('没有该门店的权限')
  return storesWith(world, owner, codes).includes(store) ? store : refuse('没有权限')
}

/**
 * The store that an account's reports begin with: the one that the owner chose, or the first one left when that has been
 * closed or taken away. An account may have no store at all.
 */
export function defaultStoreOf(world: World, owner: Owner): Store | undefined {
  const stores = storesWith(world, owner)
  return stores.find(({ id }) => id === owner.defaultStore) ?? stores[0]
}

/** What an account may see of a store's company. */
export const membershipIn = (owner: Owner, companyId: number) =>
  owner.memberships.find((membership) => membership.companyId === companyId)
