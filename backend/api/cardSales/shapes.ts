import {
  cardKinds,
  expiryTypes,
  giftChoices,
  giftTimings,
  instalmentKinds,
  type CardTerms,
  type CardTypeNode,
  type CardTypeTree,
  type IncludedEntry,
  type MemberCardType,
  type RechargeRule,
} from '@contract'
import { total } from '../../core/amounts'
import type { Context } from '../../endpoints'
import { subjectOf } from '../../ledger/cardBills'
import { companyOf } from '../../ledger/members'
import type { CardRule, CardType, Included, IncludedGift, Terms, World } from '../../world'

export function timingOf({ months, nextDay }: Terms) {
  if (months) return giftTimings.monthly
  return nextDay ? giftTimings.nextDay : giftTimings.atOnce
}

export const wholeGiftOf = ({ gift, months = [] }: Terms) => total([gift, ...months], (money) => money)

const choiceOf = (included?: Included) => (included?.choose ? giftChoices.some : giftChoices.all)

function includedEntry(world: World, gift: IncludedGift): IncludedEntry {
  const subject = subjectOf(world, gift)
  return {
    id: gift.id,
    itemName: subject.name,
    number: gift.number,
    price: subject.price,
    ...('minutes' in subject && { round: subject.minutes }),
    mainPicture: subject.picture ?? null,
    validityDay: gift.days ?? null,
  }
}

function cardTerms(world: World, type: CardType, terms: CardType | CardRule): CardTerms {
  const { months = [], items, goods } = terms
  const home = world.storeOf(type.storeId)
  const entries = (included?: Included) => included?.gifts.map((gift) => includedEntry(world, gift)) ?? []
  const layout = new Set(months).size > 1 ? instalmentKinds.perMonth : instalmentKinds.even
  return {
    id: terms.id,
    totalGiveMoney: wholeGiftOf(terms),
    accountType: timingOf(terms),
    firstAccountMoney: months.length ? terms.gift : 0,
    periodizationType: months.length ? layout : 0,
    periodizationCount: months.length,
    periodizationMoney: months.join(','),
    giveItemsType: choiceOf(items),
    giveItemsNum: items?.choose ?? 0,
    items: entries(items),
    giveGoodsType: choiceOf(goods),
    giveGoodsNum: goods?.choose ?? 0,
    goods: entries(goods),
    goodItemExpiryDay: terms.giftDays ?? 0,
    storeList: (type.chain ? companyOf(world, home) : [home]).map(({ id }) => id),
    chain: type.chain,
  }
}

export const memberCardType = (world: World, type: CardType): MemberCardType => ({
  ...cardTerms(world, type, type),
  type: type.kind,
  cardName: type.name,
  cardMoney: type.price,
})

export const rechargeRule = (world: World, type: CardType, rule: CardRule): RechargeRule => ({
  ...cardTerms(world, type, rule),
  rechargeName: rule.name,
  rechargeMoney: rule.price,
  isOpen: type.onSale ? 1 : 0,
})

function expiryTypeOf({ validDays, validUntil }: CardType) {
  if (validDays) return expiryTypes.afterIssue
  return validUntil ? expiryTypes.onDate : expiryTypes.never
}

function cardTypeNode({ time }: Context, type: CardType): CardTypeNode {
  const { validDays, validUntil, items, goods } = type
  const counted = ({ gifts, choose }: Included = { gifts: [] }) =>
    choose ? gifts.length : total(gifts, ({ number }) => number)
  return {
    id: type.id,
    label: type.name,
    isChain: type.chain,
    cardMoney: type.price,
    totalGiveMoney: wholeGiftOf(type),
    expiryType: expiryTypeOf(type),
    expiryDay: validDays ?? null,
    immobilizationTime: validUntil ? time.text(validUntil - 1) : null,
    giveItemsType: choiceOf(items),
    itemsTypeCount: items?.gifts.length ?? 0,
    giveItemsCount: counted(items),
    giveItemsNum: items?.choose ?? 0,
    giveGoodsType: choiceOf(goods),
    goodsTypeCount: goods?.gifts.length ?? 0,
    giveGoodsCount: counted(goods),
    giveGoodsNum: goods?.choose ?? 0,
  }
}

export const cardTypeTree = (context: Context, types: CardType[]): CardTypeTree => ({
  cardTypeTree: [
    { id: cardKinds.storedValue, label: '储值卡' },
    { id: cardKinds.count, label: '次卡' },
  ].map((root) => ({
    ...root,
    children: types.filter(({ kind }) => kind === root.id).map((type) => cardTypeNode(context, type)),
  })),
})
