import {
  cardScopes,
  countFlows,
  type CardChangeSum,
  type CardOperationSum,
  type CouponChangeSum,
  type PointsSum,
} from '@contract'
import { total } from '../../core/amounts'
import { wholeOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { Accounts } from '../../ledger/accounts'
import { booksOf } from '../../ledger/books'
import { cardFlowsIn, isInScope, type Happened } from '../../ledger/cardFlows'
import { grouped } from '../../ledger/commissions'
import { companyOf, ofCompany } from '../../ledger/members'
import { businessDay, within, type Period } from '../../ledger/period'
import { find, ofStore, type Store, type World } from '../../world'

/** Changes of members' cards in a period, and whose: see `cardScopes`. */
export interface Asked {
  world: World
  store: Store
  period: Period
  now: number
  scope: number
}

/** Without a choice, all of the store's own cards count. */
export function scopeIn({ queryType }: { queryType?: unknown }): number {
  if (queryType === undefined) return cardScopes.own
  return Object.values(cardScopes).find((scope) => scope === wholeOf(queryType)) ?? refuse('查询类型有误')
}

/** Whether a change of a card in a store is asked for. */
function scopeOf({ world, store, scope }: Asked) {
  const homes = new Map(ofCompany(world, store, 'cards').map(({ id, storeId }) => [id, storeId]))
  return (cardId: number, storeId: number) => isInScope(store, scope, homes.get(cardId)!, storeId)
}

/** One entry for each kind of change; what left the cards is negative. */
export function cardChangeSums({ world, store, period, now, scope }: Asked): CardChangeSum[] {
  const flows = cardFlowsIn(world, store, period, now)
    .filter(({ principal, gift }) => principal || gift)
    .filter(({ card, storeId }) => isInScope(store, scope, card.storeId, storeId))
  return grouped(flows, ({ kind }) => kind)
    .sort(([a], [b]) => a - b)
    .map(([type, own]) => ({
      type,
      realMoney: total(own, ({ principal }) => principal),
      giveMoney: total(own, ({ gift }) => gift),
    }))
}

export function operationSums(asked: Asked): CardOperationSum[] {
  const isAsked = scopeOf(asked)
  const done = ofCompany(asked.world, asked.store, 'cardOperations').filter(
    ({ at, cardId, storeId }) => within(asked.period, at) && isAsked(cardId, storeId),
  )
  return grouped(done, ({ kind }) => kind)
    .sort(([a], [b]) => a - b)
    .map(([type, own]) => ({
      type,
      number: own.length,
      changeMoney: total(own, ({ principal = 0, gift = 0 }) => principal + gift),
    }))
}

export function pointsSums(asked: Asked): PointsSum {
  const { world, store, period } = asked
  const isAsked = scopeOf(asked)
  const changes = companyOf(world, store).flatMap((one) => {
    const books = booksOf(world, one)
    const given = books
      .all('bills')
      .flatMap(({ topUp, paidAt }) =>
        topUp && within(period, paidAt) ? [{ cardId: topUp.cardId, points: topUp.points }] : [],
      )
    const changed = [...books.all('points'), ...books.all('cardOperations')].filter(({ at }) =>
      within(period, at),
    )
    return [...given, ...changed].flatMap(({ cardId, points = 0 }) => (isAsked(cardId, one.id) ? points : []))
  })
  return {
    integralScore: total(changes, (points) => Math.max(points, 0)),
    integralScoreOffset: total(changes, (points) => Math.max(-points, 0)),
    integralScoreDel: 0,
  }
}

/** Gift money that was promised in the running business day and is still to come. */
export function pendingGifts(asked: Asked): number {
  const { world, store, now } = asked
  const isAsked = scopeOf(asked)
  const today = businessDay(now, store.setTime)
  const pending = companyOf(world, store).flatMap((one) =>
    booksOf(world, one)
      .all('bills')
      .flatMap(({ topUp, paidAt }) =>
        topUp && within(today, paidAt) && isAsked(topUp.cardId, one.id) ? topUp.gifts : [],
      ),
  )
  return total(pending, ({ money, from }) => (from > now ? money : 0))
}

interface CouponChange {
  kind: number
  number: number
  money: number
}

/** Uses of the vouchers on cards, each worth what it was given for. */
function voucherChanges(asked: Asked, accounts: Accounts): CouponChange[] {
  const { world, store, period } = asked
  const isAsked = scopeOf(asked)
  return ofCompany(world, store, 'vouchers').flatMap((voucher) =>
    accounts
      .countFlowsOf(voucher)
      .filter(({ at, storeId }) => within(period, at) && isAsked(voucher.cardId, storeId))
      .map(({ kind, number }) => ({ kind, number, money: number * voucher.price })),
  )
}

/**
 * Members' coupons, by the store that gave them. One that takes off a share of a price is worth nothing until a bill tells
 * how much that was.
 */
function couponChanges(asked: Asked, accounts: Accounts): CouponChange[] {
  const { world, store, period, now, scope } = asked
  return ofCompany(world, store, 'coupons').flatMap((coupon) => {
    const { storeId, givenAt, expiresAt, kindId } = coupon
    const worth = find(world.couponKinds, kindId, '优惠券').money ?? 0
    const use = accounts.useOf(coupon)
    const changes: (CouponChange & Happened)[] = [
      { kind: countFlows.gift, at: givenAt, storeId, number: 1, money: worth },
    ]
    if (use) changes.push({ ...use, kind: countFlows.consumed, number: -1, money: -use.money })
    else if (expiresAt <= now)
      changes.push({ kind: countFlows.expired, at: expiresAt, storeId, number: -1, money: -worth })
    return changes.filter((one) => within(period, one.at) && isInScope(store, scope, storeId, one.storeId))
  })
}

/** Coupons and vouchers together, one entry for each kind of change. */
export function couponSums(asked: Asked): CouponChangeSum[] {
  const accounts = new Accounts(asked.world, asked.store, asked.now)
  const changes = [...voucherChanges(asked, accounts), ...couponChanges(asked, accounts)]
  return grouped(changes, ({ kind }) => kind)
    .sort(([a], [b]) => a - b)
    .map(([sourceType, own]) => ({
      sourceType,
      number: total(own, ({ number }) => number),
      money: total(own, ({ money }) => money),
    }))
}

/** How many types of the store's cards are good in other stores, too. */
export const chainTypes = (world: World, store: Store) =>
  ofStore(world.cardTypes, store).filter(({ chain }) => chain).length
