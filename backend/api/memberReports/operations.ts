import { cardScopes, same, type MemberChangeRecord } from '@contract'
import { matchesSearch, textOf } from '../../core/params'
import type { OwnerContext } from '../../endpoints'
import { isInScope } from '../../ledger/cardFlows'
import type { CardOperation } from '../../ledger/memberRecords'
import { ofCompany } from '../../ledger/members'
import { within, type Period } from '../../ledger/period'

interface Asked {
  type?: unknown
  /** A card's number, a member's phone number or a part of the remark. */
  name?: unknown
}

/** Operations on the store's own cards, in whatever store they were done, the newest first. */
export function operationRecords(
  { world, store, time }: OwnerContext,
  period: Period,
  { type, name }: Asked,
): MemberChangeRecord[] {
  const byId = <T extends { id: number }>(records: T[]) =>
    new Map(records.map((record) => [record.id, record]))
  const cards = byId(ofCompany(world, store, 'cards'))
  const members = byId(ofCompany(world, store, 'members'))
  const staff = byId([...world.staff, ...ofCompany(world, store, 'formerStaff')])

  /** The cards and members on both sides. Only a transfer and a change of holder have a second side. */
  function partiesOf({ cardId, memberId, toCardId, toMemberId }: CardOperation) {
    const toCard = toCardId ? cards.get(toCardId) : undefined
    const receiver = toMemberId ?? toCard?.memberId
    return {
      card: cards.get(cardId)!,
      member: members.get(memberId),
      toCard,
      toMember: receiver ? members.get(receiver) : undefined,
    }
  }

  return ofCompany(world, store, 'cardOperations')
    .filter(({ at, kind }) => within(period, at) && (!textOf(type) || same(type, kind)))
    .map((operation) => ({ operation, ...partiesOf(operation) }))
    .filter(({ operation, card }) => isInScope(store, cardScopes.own, card.storeId, operation.storeId))
    .filter(({ operation, card, member, toCard, toMember }) =>
      matchesSearch(
        textOf(name).trim(),
        card.no,
        toCard?.no ?? '',
        member?.phone ?? '',
        toMember?.phone ?? '',
        operation.remark ?? '',
      ),
    )
    .sort((a, b) => b.operation.at - a.operation.at)
    .map(({ operation, card, member, toCard, toMember }) => ({
      type: operation.kind,
      createTime: time.text(operation.at),
      createName: staff.get(operation.by)?.name ?? '',
      cardNo: card.no,
      userName: member?.name,
      toCardNo: toCard?.no,
      toUserName: toMember?.name,
      changeReal: operation.principal ?? 0,
      changeGive: operation.gift ?? 0,
      changeIntegral: operation.points ?? 0,
      remark: operation.remark ?? '',
    }))
}
