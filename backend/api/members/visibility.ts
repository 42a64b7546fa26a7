import { textOf } from '../../core/params'
import { contextWith, findInOwnStores, storesOf, type EitherContext } from '../../endpoints'
import type { Card, Member } from '../../ledger/memberRecords'
import { isGoodIn, membersIn, ofCompany, recordOf } from '../../ledger/members'
import { find } from '../../world'

/*
 * Which members and cards a person can see: for staff those that the store of their login can find, for an owner those
 * that any of their stores can find.
 */

export const isInSight = (context: EitherContext, { storeId }: { storeId: number }) =>
  storesOf(context).some(({ id }) => id === storeId)

/**
 * For an owner with stores in several companies, whose request names a member but no store. Returns the context for the
 * member's company.
 */
export function inCompanyOf(context: EitherContext, memberId: unknown): EitherContext {
  const { world, store } = context
  const elsewhere = storesOf(context).filter((one) => one.companyId !== store.companyId)
  if (!elsewhere.length || recordOf(world, store, 'members', memberId)) return context
  const there = elsewhere.find((one) => recordOf(world, one, 'members', memberId))
  return there ? contextWith(context, { store: there }) : context
}

export function memberFor(context: EitherContext, id: unknown): Member {
  const { world, store } = context
  const member = recordOf(world, store, 'members', id)
  if (member && isInSight(context, member)) return member
  return findInOwnStores(context, (one) => (member ? membersIn(world, one) : []), id, '会员')[0]
}

/** A member's cards, or the one of them that is named. */
export function cardsOf(context: EitherContext, member: Member, cardId?: unknown): Card[] {
  const { world, store } = context
  const cards = ofCompany(world, store, 'cards').filter(
    (card) => card.memberId === member.id && storesOf(context).some((one) => isGoodIn(world, one, card)),
  )
  return textOf(cardId) ? [find(cards, cardId, '会员卡')] : cards
}
