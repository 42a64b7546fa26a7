/*
 * Gives an owner the list of unusual operations in a store. It merges the ones recorded as such
 * with others derived from approved corrections of bills, which are worked out on each request.
 * Both take the same form first, so that period, kind and order apply to them alike. Only the page
 * asked for is then filled in with names, member and card.
 */
import { abnormalKinds, same, type AbnormalRecord } from '@contract'
import { pageOf, type Received } from '../../core/params'
import type { OwnerContext } from '../../endpoints'
import { booksOf, staffOfAllTimes } from '../../ledger/books'
import { holderOf, recordOf, typeOf } from '../../ledger/members'
import { periodOf, within } from '../../ledger/period'
import type { AbnormalOperation, Correction } from '../../ledger/records'

const { billChanged, cardBillChanged, cardCommissionsChanged } = abnormalKinds

/** The unusual operations that an approved correction of a bill counts as. */
function ofCorrection({ id, at, askedBy, before: { bill }, booked }: Correction): AbnormalOperation[] {
  // The card is the one topped up, else the bill's own, else the first one found among its
  // payments.
  const operation = {
    id,
    at,
    by: askedBy,
    cardId: bill.topUp?.cardId ?? bill.cardId ?? bill.payments.find(({ cardId }) => cardId)?.cardId,
    remark: `账单${bill.id}，审核通过后修改`,
  }
  // What was booked after the correction decides the kind, whereas the card above comes from the
  // bill as it was before.
  if (!booked.topUp) return [{ ...operation, kind: billChanged }]
  const sellers = (all: { staffId: number; money: number }[]) =>
    JSON.stringify(all.map(({ staffId, money }) => [staffId, money]))
  // Compares ids and amounts in their order, so the same sellers with a different split count as
  // changed.
  const changed = sellers(booked.topUp.sellers) !== sellers(bill.topUp!.sellers)
  return [
    { ...operation, kind: cardBillChanged },
    ...(changed ? [{ ...operation, kind: cardCommissionsChanged }] : []),
  ]
}

function shape(
  { world, store, time }: OwnerContext,
  operation: AbnormalOperation,
  names: Map<number, string>,
): AbnormalRecord {
  const { kind, at, by, cardId, memberId, remark } = operation
  const card = cardId ? recordOf(world, store, 'cards', cardId) : undefined
  // The card's holder comes first; the operation's own member is used only when it names no card.
  const member = card ? holderOf(world, card) : memberId && recordOf(world, store, 'members', memberId)
  return {
    exceptionType: kind,
    createTime: time.text(at),
    createName: names.get(by) ?? null,
    userName: member ? member.name : null,
    userPhone: member ? member.phone : null,
    typeName: card ? typeOf(world, card).name : null,
    cardNo: card?.no ?? null,
    remark: remark ?? null,
  }
}

type Asked = Received<Record<'startTime' | 'endTime' | 'exceptionType' | 'offset' | 'size', unknown>>

/** The newest first. */
export function abnormalRecords(context: OwnerContext, asked: Asked) {
  const { world, store } = context
  const period = periodOf(asked, store.setTime)
  const books = booksOf(world, store)
  // A correction may give two operations, so the filter by kind comes after this and can keep just
  // one of them.
  const found = [...books.all('abnormal'), ...books.all('corrections').flatMap(ofCorrection)]
    .filter(({ at }) => within(period, at))
    .filter(({ kind }) => asked.exceptionType === '' || same(asked.exceptionType, kind))
    .sort((a, b) => b.at - a.at)
  const { list, total } = pageOf(found, asked)
  // Owners are included because an operation may have been theirs. A name that isn't found is sent
  // as null.
  const people = [...staffOfAllTimes(world, store), ...world.owners]
  const names = new Map(people.map(({ id, name }) => [id, name]))
  return { list: list.map((operation) => shape(context, operation, names)), total }
}
