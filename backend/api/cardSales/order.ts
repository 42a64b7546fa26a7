import {
  giftKinds,
  giftSources,
  giftTimings,
  instalmentKinds,
  same,
  type GiftLine,
  type MemberCardDTO,
} from '@contract'
import { recordsOf, textOf, wholeOf, type Received } from '../../core/params'
import { refuse } from '../../core/refusal'
import type { EitherContext } from '../../endpoints'
import { rulesOf, subjectOf, type GivenVoucher } from '../../ledger/cardBills'
import type { Purchase } from '../../rules/cardSales'
import { amountOf, paymentsFrom } from '../../rules/payments'
import { findIn, ofStore, type CardType, type Included, type IncludedGift, type Terms } from '../../world'
import { timingOf, wholeGiftOf } from './shapes'

/*
 * Finds out what an order buys. It doesn't name a rule but spells out its terms, in fields whose meaning differs
 * between a card sale and a recharge.
 */

export type Order = Received<MemberCardDTO>
type Kind = 'card' | 'recharge'

const MOST_EXTRAS = 999
const LONGEST_DAYS = 36_500

export const orderIn = (sent: unknown): Order =>
  sent && typeof sent === 'object' && !Array.isArray(sent) ? sent : refuse('参数有误')

const isAmount = (value: unknown, money: number) => textOf(value) !== '' && Number(value) === money

function hasAmountsOf(terms: Terms, order: Order, kind: Kind) {
  if (!isAmount(order.realMoney, terms.price) || !same(order.giveType, timingOf(terms))) return false
  const inMonths = timingOf(terms) === giftTimings.monthly
  const whole = kind === 'card' && inMonths ? order.monthGiveTotal : order.giveMoney
  if (!isAmount(whole, wholeGiftOf(terms))) return false
  if (!inMonths) return true
  const hasLeadingZero = kind === 'recharge' && same(order.periodizationType, instalmentKinds.perMonth)
  const months = textOf(order.periodizationMoney)
    .split(',')
    .slice(hasLeadingZero ? 1 : 0)
  return isAmount(order.firstAccountMoney, terms.gift) && months.map(Number).join() === terms.months?.join()
}

const linesOf = (order: Order, source: number) =>
  recordsOf(order.itemList as GiftLine[]).filter(({ sourceType }) => same(sourceType, source))

/** The gifts that an order's lines stand for. Undefined unless they are exactly what these terms allow. */
function includedBy({ items, goods }: Terms, order: Order): IncludedGift[] | undefined {
  const lines = linesOf(order, giftSources.included)
  const isTaken = ({ id }: IncludedGift) => lines.some((line) => same(line.id, id))
  const isMet = ({ gifts, choose = gifts.length }: Included) => gifts.filter(isTaken).length === choose
  const offered = [items, goods].filter((included) => !!included)
  const taken = offered.flatMap(({ gifts }) => gifts.filter(isTaken))
  return offered.every(isMet) && taken.length === lines.length ? taken : undefined
}

/**
 * The voucher for an included gift. A chain card's gifts are services and goods of the store that defined it; find
 * those of this store, which have the same codes.
 */
function includedVoucher({ world, store }: EitherContext, gift: IncludedGift): GivenVoucher {
  const { code, name } = subjectOf(world, gift)
  const catalogue = gift.itemId ? ofStore(world.items, store) : ofStore(world.goods, store)
  const { id } = catalogue.find((one) => one.code === code) ?? refuse(`本店没有${name}`)
  return { ...gift, [gift.itemId ? 'itemId' : 'goodsId']: id }
}

function extraVoucher({ world, store }: EitherContext, line: GiftLine): GivenVoucher {
  const [number, days] = [wholeOf(line.number), wholeOf(line.validityDay)]
  if (!(number > 0 && number <= MOST_EXTRAS)) refuse('赠送数量有误')
  if (!(Math.abs(days) <= LONGEST_DAYS)) refuse('赠送有效天数有误')
  if (!same(line.type, giftKinds.goods))
    return { itemId: findIn(world.items, store, line.id, '赠送项目').id, number, days, extra: true }
  const goods = findIn(world.goods, store, line.id, '赠送商品')
  if (goods.offSale || goods.dayPrice) refuse(`${goods.name}不能赠送`)
  return { goodsId: goods.id, number, days, extra: true }
}

const sellersOf = ({ world, store }: EitherContext, { saleList }: Order) =>
  recordsOf(saleList as MemberCardDTO['saleList'])
    // Owners aren't staff, so an order of theirs may have a seller without an id.
    .filter(({ staffId }) => textOf(staffId))
    .map(({ staffId, billMoney }) => ({
      staffId: findIn(world.staff, store, staffId, '销售员工').id,
      money: amountOf(billMoney),
    }))

/** What an order buys, by the card type or rule whose terms match it. */
export function purchaseOf(
  context: EitherContext,
  kind: Kind,
  type: CardType,
  order: Order,
  cashierCreateList: unknown,
): Purchase {
  const rules = rulesOf(context.world, type)
  const terms =
    [...(kind === 'card' ? [type] : []), ...rules].find(
      (one) => hasAmountsOf(one, order, kind) && includedBy(one, order),
    ) ?? refuse(`${kind === 'card' ? '办卡' : '充值'}规则已变更，请重新选择`)
  const extras = linesOf(order, giftSources.extra).map((line) => extraVoucher(context, line))
  return {
    rule: rules.find((rule) => rule === terms),
    vouchers: [...includedBy(terms, order)!.map((gift) => includedVoucher(context, gift)), ...extras],
    sellers: sellersOf(context, order),
    payments: paymentsFrom(context, cashierCreateList),
    cashierId: (context.staff ?? context.owner)!.id,
    remark: textOf(order.checkoutRemark) || undefined,
  }
}
