import { cardKinds } from '@contract'
import dayjs from 'dayjs'
import { find, type CardRule, type CardType, type Terms, type World } from '../world'
import type { Books } from './books'
import type { Card, CardOperation, MoneyGift, TopUp, Voucher } from './memberRecords'
import { recordOf, typeOf } from './members'
import { businessDay } from './period'
import type { Bill } from './records'

const YUAN_A_POINT = 10

/** A voucher that is to come with a card bill. */
export type GivenVoucher = Pick<Voucher, 'itemId' | 'goodsId' | 'number' | 'extra'> & { days?: number }

/** The sale or the recharge of a card. */
export interface CardSale extends Pick<TopUp, 'sellers'> {
  card: Card
  /** The rule by which it is sold; without one, the card type's own terms apply. */
  rule?: CardRule
  vouchers: GivenVoucher[]
  receipt: Omit<Bill, 'topUp'>
}

/** The service or the goods that a gift or a voucher is for. */
export const subjectOf = (world: World, { itemId, goodsId }: Pick<Voucher, 'itemId' | 'goodsId'>) =>
  itemId ? find(world.items, itemId, '项目') : find(world.goods, goodsId, '商品')

export const rulesOf = (world: World, type: CardType) =>
  world.cardRules.filter(({ typeId }) => typeId === type.id)

/** The end of a validity in days: the midnight that ends the last of them. */
export const endOfDays = (from: number, days: number) =>
  dayjs(from)
    .add(days + 1, 'day')
    .startOf('day')
    .valueOf()

export const expiryOf = ({ validDays, validUntil }: CardType, openedAt: number) =>
  validDays ? endOfDays(openedAt, validDays) : validUntil

/**
 * The gifts of a sale, with the moment from which each counts. A later one counts from the beginning of its business
 * day.
 */
function moneyGiftsOf({ gift, nextDay, months = [] }: Terms, paidAt: number, setTime: string): MoneyGift[] {
  const today = () => businessDay(paidAt, setTime)
  const instalments = months.map((money, i) => ({
    money,
    from: dayjs(today().from)
      .add(i + 1, 'month')
      .valueOf(),
    instalment: true,
  }))
  return [{ money: gift, from: nextDay ? today().to : paidAt }, ...instalments].filter(
    ({ money }) => money > 0,
  )
}

/** Writes the bill of a card sale or a recharge, and its vouchers. Nothing is checked here: see `rules/cardSales.ts`. */
export function bookCardSale(books: Books, newId: () => number, sale: CardSale): Bill {
  const { world, store } = books
  const { card, rule, sellers, receipt } = sale
  const { paidAt } = receipt
  const type = typeOf(world, card)
  const terms = rule ?? type
  const topUp: TopUp = {
    cardId: card.id,
    ruleId: rule?.id,
    gifts: moneyGiftsOf(terms, paidAt, store.setTime),
    points: type.kind === cardKinds.storedValue ? Math.floor(terms.price / YUAN_A_POINT) : 0,
    sellers,
  }
  const bill: Bill = { topUp, ...receipt }
  books.enter('bills', bill)
  for (const { itemId, goodsId, number, extra, days: own } of sale.vouchers) {
    const days = extra ? own : (terms.giftDays ?? own)
    books.enter('vouchers', {
      id: newId(),
      storeId: store.id,
      cardId: card.id,
      billId: bill.id,
      extra,
      itemId,
      goodsId,
      number,
      price: subjectOf(world, { itemId, goodsId }).price,
      givenAt: paidAt,
      from: paidAt,
      expiresAt: days === undefined ? undefined : endOfDays(paidAt, days),
    })
  }
  return bill
}

/** Books what staff did to a card. A card that was handed over has its new holder from then on. */
export function bookCardOperation(books: Books, operation: Omit<CardOperation, 'storeId' | 'memberId'>) {
  const { world, store } = books
  const card = recordOf(world, store, 'cards', operation.cardId)!
  books.enter('cardOperations', { ...operation, storeId: store.id, memberId: card.memberId })
  card.memberId = operation.toMemberId ?? card.memberId
}
