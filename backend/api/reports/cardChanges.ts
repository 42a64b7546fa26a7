import {
  cardScopes,
  countFlows,
  type CardChangeSum,
  type CardOperationSum,
  type CouponChangeSum,
  type PointsSum,
} from '@contract'
import { total } from '../../core/amounts'
import { grouped } from '../../core/grouped'
import { wholeOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { Accounts } from '../../ledger/accounts'
import { booksOf } from '../../ledger/books'
import { cardFlowsIn, isInScope, type Happened } from '../../ledger/cardFlows'
import { companyOf, ofCompany } from '../../ledger/members'
import { businessDay, within, type Period } from '../../ledger/period'
import { find, ofStore, type Store, type World } from '../../world'

/** A query for changes of members' cards in a period. `scope` says which cards and stores count: see `cardScopes`. */
export interface Asked {
  world: World
  store: Store
  period: Period
  now: number
  scope: number
}

/** The scope that a query asks for; by default all of the store's own cards. */
export function scopeIn({ queryType }: { queryType?: unknown }): number {
  if (queryType === undefined) return cardScopes.own
  return Object.values(cardScopes).find((scope) => scope === wholeOf(queryType)) ?? refuse('查询类型有误')
}

/** Returns a check whether a card's change is within the scope. */
function scopeOf({ world, store, scope }: Asked) {
  const homes = new Map(ofCompany(world, store, 'cards').map(({ id, storeId }) => [id, storeId]))
  return (cardId: number, storeId: number) => isInScope(store, scope, homes.get(cardId)!, storeId)
}

/** The changes of money on cards, one entry for each kind; what left the cards is negative. */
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

/** Gift money that was promised in the current business day and isn't credited yet. */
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

/** Changes of the vouchers on cards. A use is worth the price at which it was given. */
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
 * Changes of members' coupons, by the store that gave them. A coupon that takes off a percentage has no worth until a
 * bill shows how much that was.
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

/** Changes of coupons and vouchers together, one entry for each kind. */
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

/** How many of the store's card types can be used in other stores, too. */
export const chainTypes = (world: World, store: Store) =>
  ofStore(world.cardTypes, store).filter(({ chain }) => chain).length
