import { same, type Id, type ReportCode } from '@contract'
import { listOf } from '../core/params'
import { refuse } from '../core/refusal'
import type { Owner, Store, World } from '../world'

/** The open stores of an owner's account. */
export const storesOfOwner = (world: World, owner: Owner): Store[] =>
  owner.storeIds.map(world.storeOf).filter(({ isOpen }) => isOpen)

const holdsOneOf = (owner: Owner, codes: readonly ReportCode[]) =>
  listOf(owner.reportFormType).some((held) => codes.some((code) => same(code, held)))

/** The stores of an account in which it holds one of these codes; all of its stores without any. */
export const storesWith = (world: World, owner: Owner, codes: readonly ReportCode[] = []): Store[] =>
  storesOfOwner(world, owner).filter(() => !codes.length || holdsOneOf(owner, codes))

/** One of the account's stores by its id. Refuses other stores, and one in which the account holds none of the codes. */
export function storeForOwner(world: World, owner: Owner, id: Id, codes?: readonly ReportCode[]): Store {
  const store = storesOfOwner(world, owner).find((one) => same(one.id, id)) ?? refuse('没有该门店的权限')
  return storesWith(world, owner, codes).includes(store) ? store : refuse('没有权限')
}
