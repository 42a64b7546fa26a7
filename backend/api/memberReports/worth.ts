import { moneyFlows, type MemberCardSum, type MemberWorthDay } from '@contract'
import { roundToCent, total } from '../../core/amounts'
import { dateOf } from '../../core/time'
import { booksOf } from '../../ledger/books'
import { cardFlowsIn, type CardFlow } from '../../ledger/cardFlows'
import { businessDays, dayAt, within, type Period } from '../../ledger/period'
import type { Store, World } from '../../world'

/** True for changes of cards that this store has sold, wherever they were used. */
const ofStoresCards = (store: Store) => (flow: CardFlow) => flow.card.storeId === store.id

/** All changes up to a moment. Cleared days are included, because balances follow from them. */
const flowsUntil = (world: World, store: Store, to: number, now: number) =>
  cardFlowsIn(world, store, { from: -Infinity, to }, now, { kept: true }).filter(ofStoresCards(store))

/** The beginnings of the business days in a period, from the first bill on. Cleared ones are included. */
function daysOf(world: World, store: Store, period: Period, now: number) {
  const begin = booksOf(world, store)
    .kept('bills')
    .reduce((first, { paidAt }) => Math.min(first, paidAt), now)
  return businessDays(period, begin, now, store.setTime)
}

/**
 * A row for each business day, the newest first. A cleared day has no row, unless something happened on it afterwards;
 * then the row shows only that.
 */
export function worthDays(world: World, store: Store, period: Period, now: number): MemberWorthDay[] {
  const books = booksOf(world, store)
  const days = daysOf(world, store, period, now)
  const [first] = days
  if (first === undefined) return []
  const none = () => ({ principal: 0, gift: 0, changes: 0, changePrincipal: 0, changeGift: 0 })
  const moved = days.map(none)
  const held = none()
  for (const { at, principal, gift } of flowsUntil(world, store, period.to, now)) {
    const day = at < first ? held : moved[dayAt(days, at)]!
    day.principal += principal
    day.gift += gift
    if (day === held || books.isCleared(at)) continue
    day.changes++
    day.changePrincipal += principal
    day.changeGift += gift
  }
  const rows = moved.flatMap((day, i): MemberWorthDay[] => {
    held.principal = roundToCent(held.principal + day.principal)
    held.gift = roundToCent(held.gift + day.gift)
    if (books.isCleared(days[i]!) && !day.changes) return []
    return [
      {
        date: dateOf(days[i]!),
        balance: roundToCent(held.principal + held.gift),
        principal: held.principal,
        giftMoney: held.gift,
        changePrincipal: roundToCent(day.changePrincipal),
        changeGiftMoney: roundToCent(day.changeGift),
      },
    ]
  })
  return rows.reverse()
}

/** The balance of all cards at the end of a period, and what was added and spent in it. */
export function cardSum(world: World, store: Store, period: Period, now: number): MemberCardSum {
  const all = flowsUntil(world, store, period.to, now)
  const recent = cardFlowsIn(world, store, period, now).filter(ofStoresCards(store))
  const of = (...kinds: number[]) => recent.filter(({ kind }) => kinds.includes(kind))
  const { opened, recharged, gift, consumed, imported } = moneyFlows
  const both = (flow: CardFlow) => flow.principal + flow.gift
  return {
    realMoney: total(all, (flow) => flow.principal),
    giveMoney: total(all, (flow) => flow.gift),
    importBalance: total(of(imported), both),
    rechargeMoney: total(of(opened, recharged), (flow) => flow.principal),
    rechargeGive: total(of(opened, recharged, gift), (flow) => flow.gift),
    consumptionMoney: total(of(consumed), (flow) => -both(flow)),
    cardCount: booksOf(world, store)
      .kept('cards')
      .filter(({ openedAt }) => within({ from: -Infinity, to: period.to }, openedAt)).length,
  }
}
