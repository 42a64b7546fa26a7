import {
  giftKinds,
  giftSources,
  giftTimings,
  instalmentKinds,
  same,
  type CardTerms,
  type GiftKind,
  type GiftLine,
  type Id,
  type IncludedEntry,
  type MemberCard,
  type MemberCardDTO,
  type MemberCardType,
  type MemberUser,
  type RechargeRule,
} from '@contract'
import { toArray } from '@/common/formats'
import { memberLabel } from '@/features/members/texts'
import { dateIn, kinds, offerOf, type ByKind, type ExtraLine } from './gifts'

/** The terms that a card type has itself, besides those of its recharge rules. */
export interface TypeTerms extends MemberCardType {
  isType: true
  /** Equals `cardMoney`. It is here so that both kinds of terms have this field. */
  rechargeMoney: number
}
export type Terms = (RechargeRule & { isType?: undefined }) | TypeTerms

/** What the user has chosen in either form: for a new card, or for a recharge. */
export interface Sale {
  terms: Terms
  included: ByKind<IncludedEntry[]>
  extras: ByKind<ExtraLine[]>
  staffId: Id
  isCardSms: number
  now: number
}

/** What a new card costs. A recharge costs its `rechargeMoney`, whatever else the rule says. */
export const openingPriceOf = ({ cardMoney, rechargeMoney }: Terms) =>
  Number(cardMoney) ? cardMoney! : rechargeMoney

export const monthsOf = ({ periodizationMoney: months }: CardTerms) =>
  Array.isArray(months) ? months : toArray(months).map(Number)

/** What terms cost and give, as a text to compare. */
export const valueOf = (terms: Terms) =>
  JSON.stringify([
    terms.cardMoney,
    terms.rechargeMoney,
    terms.totalGiveMoney,
    terms.accountType,
    terms.firstAccountMoney,
    monthsOf(terms),
    terms.goodItemExpiryDay,
    kinds.map((kind) => {
      const { entries, all, choose } = offerOf(terms, kind)
      return [all, choose, entries.map(({ id, number, validityDay }) => [id, number, validityDay])]
    }),
  ])

const isMonthly = ({ accountType }: CardTerms) => same(accountType, giftTimings.monthly)

/** The backend wants these, though no form changes them. */
const fixed = {
  password: '',
  monthGiveMoney: 0,
  showMonthInput: true,
  itemExpiryType: '2',
  itemExpiryDay: 30,
  giveItemsType: '1',
  giveItemsNum: 1,
  items: [],
  giveGoodsType: '1',
  giveGoodsNum: 1,
  goods: [],
  saleId: '',
}

const byPlace = (amounts: (number | '')[]) =>
  Object.fromEntries(amounts.map((amount, place) => [`monthGive${place}`, amount]))

/** Gifts that are paid out by the month. If each month has its own amount, those of `ahead` come before the first. */
function monthFields(terms: CardTerms, ahead: number[]) {
  const { periodizationType, periodizationCount } = terms
  const perMonth = same(periodizationType, instalmentKinds.perMonth)
  const amounts = perMonth ? [...ahead, ...monthsOf(terms)] : monthsOf(terms)
  return {
    periodizationType,
    periodizationCount,
    periodizationMoney: amounts.join(','),
    monthGive: same(periodizationType, instalmentKinds.even) ? (amounts[0] ?? 0) : 0,
    ...byPlace(['', ...Array<number>(12).fill(0)]),
    ...(perMonth && byPlace(amounts)),
  }
}

const includedLines = ({ terms, included }: Sale, kind: GiftKind): GiftLine[] =>
  included[kind].map((entry) => ({
    ...entry,
    checked: true,
    validityDay: Number(terms.goodItemExpiryDay) ? terms.goodItemExpiryDay : entry.validityDay,
    sourceType: giftSources.included,
    type: giftKinds[kind],
  }))

const extraLines = ({ extras, now }: Sale, kind: GiftKind): GiftLine[] =>
  extras[kind].map((line) => ({
    ...line,
    checked: true,
    validityDate: dateIn(line.validityDay, now),
    itemId: line.id,
    itemCode: line.code,
    itemName: line.label,
    sourceType: giftSources.extra,
    type: giftKinds[kind],
  }))

function commonFields({ terms, staffId, isCardSms }: Sale, realMoney: number) {
  return {
    ...fixed,
    realMoney,
    giveType: terms.accountType,
    firstAccountMoney: isMonthly(terms) ? terms.firstAccountMoney : 0,
    staffId,
    saleList: [{ staffId, billMoney: realMoney }],
    isCardSms,
    checkoutRemark: '',
  }
}

export interface NewCard extends Pick<MemberCardDTO, 'cardNo' | 'cardCode' | 'remark'> {
  cardType: Pick<MemberCardType, 'id' | 'type' | 'cardName' | 'chain' | 'storeList'>
  member: Pick<MemberUser, 'id' | 'name' | 'phone'>
}

export function openingOrder(sale: Sale, { cardType, member, ...typed }: NewCard): MemberCardDTO {
  const { terms } = sale
  const { id: typeId, type, cardName, chain, storeList } = cardType
  return {
    ...commonFields(sale, openingPriceOf(terms)),
    ...monthFields(terms, []),
    ...typed,
    typeId,
    type,
    cardType: type,
    cardName,
    chain,
    storeList,
    userId: member.id,
    name: memberLabel(member.name, member.phone),
    giveMoney: isMonthly(terms) ? terms.firstAccountMoney : terms.totalGiveMoney,
    monthGiveTotal: isMonthly(terms) ? terms.totalGiveMoney : 0,
    itemList: [
      ...extraLines(sale, 'goods'),
      ...includedLines(sale, 'goods'),
      ...extraLines(sale, 'item'),
      ...includedLines(sale, 'item'),
    ],
  }
}

export type RechargedCard = Pick<
  MemberCard,
  'id' | 'cardNo' | 'typeId' | 'typeName' | 'type' | 'userId' | 'userName' | 'phone'
>

/** Without `cardType`, which may still be loading, the card's own fields say what kind of card it is. */
export function rechargeOrder(sale: Sale, card: RechargedCard, cardType?: MemberCardType): MemberCardDTO {
  const { rechargeMoney, totalGiveMoney, chain, storeList } = sale.terms
  const { id, cardNo, typeId, typeName, userId } = card
  return {
    ...commonFields(sale, rechargeMoney),
    ...monthFields(sale.terms, [0]),
    id,
    cardNo,
    typeId,
    typeName,
    userId,
    chain,
    storeList,
    cardCode: '',
    remark: '',
    type: cardType?.type ?? card.type,
    cardName: cardType?.cardName ?? typeName,
    name: memberLabel(card.userName, card.phone),
    totalGiveMoney,
    giveMoney: totalGiveMoney,
    monthGiveTotal: totalGiveMoney,
    itemList: [
      ...extraLines(sale, 'goods'),
      ...extraLines(sale, 'item'),
      ...includedLines(sale, 'item'),
      ...includedLines(sale, 'goods'),
    ],
  }
}
