import { matchesSearch, textOf } from '../../core/params'
import type { EitherContext } from '../../endpoints'
import type { Card, Member } from '../../ledger/memberRecords'
import { cardsIn, membersIn } from '../../ledger/members'

/** The cards whose number, or whose holder's phone number, holds the text: an exact hit first. An empty text finds none. */
export function searchCards({ world, store }: EitherContext, param: unknown): Card[] {
  const text = textOf(param).trim()
  if (!text) return []
  const phones = new Map(membersIn(world, store).map(({ id, phone }) => [id, phone]))
  const found = cardsIn(world, store).filter(({ no, memberId }) =>
    matchesSearch(text, no, phones.get(memberId)!),
  )
  return found.sort((a, b) => Number(b.no === text) - Number(a.no === text) || a.no.localeCompare(b.no))
}

/** The members whose phone number holds the text, the newest first. An empty text finds nobody. */
export function searchMembers({ world, store }: EitherContext, param: unknown): Member[] {
  const text = textOf(param).trim()
  if (!text) return []
  return membersIn(world, store)
    .filter(({ phone }) => matchesSearch(text, phone))
    .sort((a, b) => b.createdAt - a.createdAt)
}
