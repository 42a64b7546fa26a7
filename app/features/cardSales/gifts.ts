import {
  giftChoices,
  same,
  type CardTerms,
  type CatalogueEntry,
  type GiftKind,
  type IncludedEntry,
} from '@contract'
import dayjs, { type ConfigType } from 'dayjs'
import { formatDate } from '@/common/formats'

export type ByKind<T> = Record<GiftKind, T>

export const kinds = ['item', 'goods'] as const
export const kindNames: ByKind<string> = { item: '项目', goods: '商品' }

/** Something of the catalogue that the seller gives on top of the terms. */
export interface ExtraLine extends CatalogueEntry {
  /** Minutes of a service. */
  round?: number
  number: number
  /** Counted from today: 0 ends tonight, -1 has ended. */
  validityDay: number
}

export const dateIn = (days: number, now: ConfigType) => formatDate(dayjs(now).add(days, 'day'))
export const daysUntil = (date: string, now: ConfigType) => dayjs(date).diff(dayjs(now).startOf('day'), 'day')

/** The services or the goods that terms include. */
export interface Offer {
  entries: IncludedEntry[]
  /** The buyer gets all of them. */
  all: boolean
  /** The buyer chooses exactly so many. Without `all` and `choose` they take what they like. */
  choose?: number
}

export function offerOf(terms: CardTerms, kind: GiftKind): Offer {
  const [entries, choice, number] =
    kind === 'item'
      ? [terms.items, terms.giveItemsType, terms.giveItemsNum]
      : [terms.goods, terms.giveGoodsType, terms.giveGoodsNum]
  return {
    entries: entries ?? [],
    all: same(choice, giftChoices.all),
    choose: same(choice, giftChoices.some) ? Number(number) : undefined,
  }
}

/** The text for a buyer who hasn't chosen as many gifts as the terms demand. */
export function missingGifts(terms: CardTerms, included: ByKind<IncludedEntry[]>) {
  for (const kind of ['goods', 'item'] as const) {
    const { choose } = offerOf(terms, kind)
    if (choose !== undefined && included[kind].length !== choose) return `请选择${choose}个${kindNames[kind]}`
  }
  return undefined
}
