import type { BoundMember, Id, MemberCard } from '@contract'
import type { BindPlace } from '@/features/guests/place'
import { openPage } from '@/frame'
import { useSession } from '@/store/session'
import type { CardChoice } from './purpose'

export type { CardChoice } from './purpose'

const SEARCH = 'pages/storeOperations/memberQuery'

/**
 * Lets the user choose the card that is to pay. If the card or the store demands it, the guest proves there that it is
 * theirs. The page searches for `search` at once, and offers `members` as chips.
 */
export async function chooseCard(
  given: { search?: string; members?: BoundMember[] } = {},
): Promise<CardChoice | undefined> {
  const answer = await openPage(SEARCH, { ...given, purpose: { kind: 'pay' } })
  return answer === true ? undefined : answer
}

export async function chooseCardToRecharge(): Promise<MemberCard | undefined> {
  const answer = await openPage(SEARCH, { purpose: { kind: 'recharge' } })
  return answer === true ? undefined : answer?.card
}

/** Lets the user find a member or a card for a room, for hand tags or for both; `true` when one was bound. */
export const bindMember = async (place: BindPlace) =>
  (await openPage(SEARCH, { purpose: { kind: 'bind', ...place } })) === true

/** Shows a member, with `cardId` only that card of theirs. */
export const openMember = (member: { memberId: Id; cardId?: Id }) =>
  openPage(useSession().isOwner ? 'pages/memberQuery/vipDetail' : 'pages/storeOperations/vipDetail', member)
