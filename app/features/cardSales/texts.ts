import {
  expiryTypes,
  giftChoices,
  giftTimings,
  instalmentKinds,
  same,
  type CardTypeNode,
  type MemberCardType,
} from '@contract'
import { getTime } from '@/common/formats'
import { monthsOf, type Terms } from './order'

/** A card type's own terms stand among its rules under this name. */
export const ownTermsName = ({ cardMoney, totalGiveMoney }: MemberCardType) =>
  `充${cardMoney}送${totalGiveMoney}`

/** What a gift would cost. Only a service has minutes. */
export const worthText = (price?: number, round?: number) => `￥${price}${round ? `/${round}分钟` : ''}`

/** What is paid and what is given when, in one line or two. */
export function termsText(terms: Terms): string {
  const { accountType, totalGiveMoney, firstAccountMoney, periodizationType, periodizationCount } = terms
  const paid = `充${terms.rechargeMoney}`
  if (same(accountType, giftTimings.atOnce)) return `${paid}一次性赠送${totalGiveMoney}`
  if (same(accountType, giftTimings.nextDay)) return `${paid}隔日赠送${totalGiveMoney}`
  if (!same(accountType, giftTimings.monthly)) return ''

  const months = monthsOf(terms)
  const start = `${paid}${Number(firstAccountMoney) ? `当日赠送${firstAccountMoney}` : ''}，后续分${periodizationCount}期`
  if (same(periodizationType, instalmentKinds.even)) return `${start}每月赠送${months[0] ?? ''}`
  const each = months.map((money, i) => `第${i + 1}个月送${money}`).join('，')
  return `${start}累计赠送${totalGiveMoney}${same(periodizationType, instalmentKinds.perMonth) ? `\n（${each}）` : ''}`
}

export function validityText({
  expiryType,
  expiryDay,
  immobilizationTime,
}: CardTypeNode): string | undefined {
  const texts: Record<number, string> = {
    [expiryTypes.never]: '永久有效',
    [expiryTypes.afterIssue]: `发卡日期起${expiryDay}天`,
    [expiryTypes.afterFirstUse]: `首次消费起${expiryDay}天`,
    [expiryTypes.onDate]: `到${getTime(immobilizationTime)}有效`,
  }
  return texts[expiryType]
}

/** The services and the goods that a card type includes, in a few words each. */
export function giftTexts(type: CardTypeNode): string[] {
  const { giveItemsType, itemsTypeCount, giveItemsCount, giveItemsNum } = type
  const { giveGoodsType, goodsTypeCount, giveGoodsCount, giveGoodsNum } = type
  const { all, some } = giftChoices
  const parts = [
    [giveItemsType, all, itemsTypeCount, `种项目共${giveItemsCount}次`],
    [giveGoodsType, all, goodsTypeCount, `种产品共${giveGoodsCount}次`],
    [giveItemsType, some, giveItemsCount, `种项目选${giveItemsNum}种`],
    [giveGoodsType, some, giveGoodsCount, `种商品选${giveGoodsNum}种`],
  ] as const
  return parts
    .filter(([choice, wanted, kinds]) => same(choice, wanted) && Number(kinds))
    .map(([, , kinds, words]) => kinds + words)
}
