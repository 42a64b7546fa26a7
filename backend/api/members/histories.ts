import {
  moneyFlows,
  same,
  type CardFlowEntry,
  type CountFlowEntry,
  type FlowTotals,
  type Holder,
  type PointsEntry,
  type WineStockLine,
} from '@contract'
import { total } from '../../core/amounts'
import { listOf, textOf, type Received } from '../../core/params'
import type { EitherContext } from '../../endpoints'
import type { MoneyFlow } from '../../ledger/accounts'
import { booksOf } from '../../ledger/books'
import { subjectOf } from '../../ledger/cardBills'
import { accountsOf } from '../../rules/cards'
import { find } from '../../world'
import { bottlesAfter } from '../../world/wine'
import { cardsOf, isInSight, memberFor } from './visibility'

type Asked = Received<Holder & { type: unknown; excludeTypes: unknown }>

const cardsFor = (context: EitherContext, { userId, cardId }: Asked) =>
  cardsOf(context, memberFor(context, userId), cardId)

/**
 * Leaves out days that an owner has had cleared from the members' histories. What is left on the cards doesn't change
 * by that.
 */
const isListed =
  ({ world }: EitherContext) =>
  ({ storeId, at }: { storeId: number; at: number }) =>
    !booksOf(world, world.storeOf(storeId)).isForgotten(at)

/** The newest first. Of two at the same moment, the one that was booked later comes first. */
const newestFirst = <T extends { at: number }>(list: T[]) => list.sort((a, b) => a.at - b.at).reverse()

const isWanted = ({ type, excludeTypes }: Asked, kind: number) =>
  (!textOf(type) || same(type, kind)) && !listOf(excludeTypes).includes(String(kind))

/** The sale of a count card moves no money: the history of its uses tells of it. An exchange of points is told here. */
const isMoney = ({ kind, principal, gift }: MoneyFlow) =>
  !!(principal || gift) || kind === moneyFlows.pointsExchanged

export function moneyHistory(context: EitherContext, asked: Asked): CardFlowEntry[] {
  const cards = cardsFor(context, asked)
  const accounts = accountsOf(context)
  const flows = cards.flatMap((card) => accounts.moneyFlowsOf(card).map((flow) => ({ ...flow, card })))
  return newestFirst(flows.filter(isListed(context)))
    .filter((flow) => isMoney(flow) && isWanted(asked, flow.kind))
    .map((flow) => ({
      id: flow.id,
      type: flow.kind,
      changeRealMoney: flow.principal,
      changeGiveMoney: flow.gift,
      finalTotalMoney: flow.balance,
      createTime: context.time.text(flow.at),
      cardStoreId: flow.card.storeId,
      storeId: flow.storeId,
    }))
}

/** The kinds of changes that bring new money onto a card. A transfer only moves it. */
const filling: number[] = [moneyFlows.imported, moneyFlows.opened, moneyFlows.recharged, moneyFlows.gift]

export function moneyTotals(context: EitherContext, asked: Asked): FlowTotals {
  const cards = cardsFor(context, asked)
  const accounts = accountsOf(context)
  const flows = cards.flatMap((card) => accounts.moneyFlowsOf(card))
  const listed = flows.filter(isListed(context))
  const spent = listed.filter(({ kind }) => kind === moneyFlows.consumed)
  const added = listed.filter(({ kind }) => filling.includes(kind))
  const points = cards.flatMap((card) => accounts.pointsOf(card))
  return {
    balance: total(flows, ({ principal, gift }) => principal + gift),
    recharge: total(added, ({ principal }) => principal),
    give: total(added, ({ gift }) => gift),
    consumption: total(spent, ({ principal, gift }) => -principal - gift),
    integral: total(points, (change) => change.points),
  }
}

export function countHistory(context: EitherContext, asked: Asked): CountFlowEntry[] {
  const cards = cardsFor(context, asked)
  const accounts = accountsOf(context)
  const flows = cards.flatMap((card) =>
    accounts
      .vouchersOf(card)
      .flatMap((voucher) => accounts.countFlowsOf(voucher).map((flow) => ({ ...flow, card, voucher }))),
  )
  return newestFirst(flows.filter(isListed(context)))
    .filter(({ kind }) => isWanted(asked, kind))
    .map((flow) => ({
      sourceType: flow.kind,
      consumeTimes: flow.number,
      itemName: subjectOf(context.world, flow.voucher).name,
      createTime: context.time.text(flow.at),
      cardStoreId: flow.card.storeId,
      storeId: flow.storeId,
    }))
}

export function pointsHistory(context: EitherContext, asked: Asked): PointsEntry[] {
  const cards = cardsFor(context, asked)
  const accounts = accountsOf(context)
  const changes = cards.flatMap((card) => accounts.pointsOf(card)).filter(isListed(context))
  return newestFirst(changes).map(({ points, name, at }) => ({
    changeIntegral: points,
    commodityName: name,
    createTime: context.time.text(at),
  }))
}

/** The bottles that are stored for a member; with a card, only those under it. */
export function wineStock(context: EitherContext, { userId, cardId }: Asked): WineStockLine[] {
  const { world } = context
  const member = memberFor(context, userId)
  const [card] = textOf(cardId) ? cardsOf(context, member, cardId) : []
  const entries = world.wineEntries.filter(
    (entry) => entry.memberId === member.id && isInSight(context, entry),
  )
  return [...bottlesAfter(entries, card?.id)]
    .map(([goodsId, number]) => {
      const { name, stocked, picture } = find(world.goods, goodsId, '商品')
      return { goodsId, goodsName: name, number, stockStatus: stocked ? 1 : 0, mainPicture: picture ?? null }
    })
    .filter(({ number }) => number > 0)
}
