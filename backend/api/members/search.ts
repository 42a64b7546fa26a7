import { matchesSearch, textOf } from '../../core/params'
import type { EitherContext } from '../../endpoints'
import type { Card, Member } from '../../ledger/memberRecords'
import { cardsIn, membersIn } from '../../ledger/members'

/**
 * Finds cards by a part of their number or of their holder's phone number, exact matches first. An empty text finds
 * none.
 */
export function searchCards({ world, store }: EitherContext, param: unknown): Card[] {
  const text = textOf(param).trim()
  if (!text) return []
  const phones = new Map(membersIn(world, store).map(({ id, phone }) => [id, phone]))
  const found = cardsIn(world, store).filter(({ no, memberId }) =>
    matchesSearch(text, no, phones.get(memberId)!),
  )
  return found.sort((a, b) => Number(b.no === text) - Number(a.no === text) || a.no.localeCompare(b.no))
}

/** Finds members by a part of their phone number, the newest first. An empty text finds none. */
export function searchMembers({ world, store }: EitherContext, param: unknown): Member[] {
  const text = textOf(param).trim()
  if (!text) return []
  return membersIn(world, store)
    .filter(({ phone }) => matchesSearch(text, phone))
    .sort((a, b) => b.createdAt - a.createdAt)
}
