import {
  clockKinds,
  clockTypes,
  lineTypes,
  same,
  type ConsumptionLine,
  type GoodsEntry,
  type ItemEntry,
  type OrderPlace,
} from '@contract'
import { multiplied, total, twoPlaces } from '@/common/money'

/** A line before it is known whose bill it goes on. */
export type Line = Omit<ConsumptionLine, keyof OrderPlace>

const unchosen = {
  technicianId: null,
  technicianCode: null,
  saleId: null,
  serialCode: null,
  receptionId: null,
  receptionCode: null,
  receptionRoyalty: 0,
  discountId: null,
  discountRate: 0,
  isGive: false,
  isOvertime: false,
}

export const goodsLine = (goods: GoodsEntry): Line => ({
  ...unchosen,
  itemId: goods.id,
  itemCode: null,
  itemName: goods.label,
  itemType: lineTypes.goods,
  number: 0,
  price: goods.price,
  round: null,
  isSeasonalGood: goods.isSeasonalGood,
  isChain: goods.isChain,
  mainPicture: goods.picture || goods.mainPicture,
  clockType: null,
})

type Item = Pick<ItemEntry, 'id' | 'label' | 'itemCode' | 'price' | 'round'> & Partial<ItemEntry>

export const serviceLine = (item: Item): Line => ({
  ...unchosen,
  itemId: item.id,
  itemCode: item.itemCode,
  itemName: item.label,
  itemType: lineTypes.service,
  number: 1,
  price: item.price,
  round: item.round,
  plusPrice: item.plusPrice,
  plusRound: item.plusRound,
  isChain: item.isChain,
  mainPicture: item.mainPicture,
  clockType: clockTypes.rotation,
})

/** Goods at the price that was typed for them. */
export const dayPriceLine = (
  { itemId, itemName, mainPicture }: Line,
  number: number,
  price: string,
): Line => ({
  itemId,
  itemName,
  mainPicture,
  itemType: lineTypes.goods,
  number,
  price,
})

/** A typed price with two places; nothing for one that has a sign, more places, or is no number at all. */
export function typedPrice(typed: string) {
  const text = typed.trim()
  return /^(\d+\.?\d{0,2}|\.\d{1,2})$/.test(text) ? twoPlaces(text) : undefined
}

export const isService = ({ itemType }: Pick<Line, 'itemType'>) => same(itemType, lineTypes.service)

/** Goods and services are numbered apart. */
export const isSameEntry = (a: Pick<Line, 'itemId' | 'itemType'>, b: Pick<Line, 'itemId' | 'itemType'>) =>
  same(a.itemType, b.itemType) && same(a.itemId, b.itemId)

/** What lines cost by the catalogue, with two places. */
export const totalOf = (lines: Line[]) =>
  total(lines.map(({ number, price }) => multiplied(number, twoPlaces(price || 0))))

/** Who performs a chosen service: "(轮)#08". A booked clock has no letter. */
export function performerOf({ clockType, technicianCode }: Line) {
  if (!technicianCode) return ''
  const letter = !same(clockType, clockTypes.booked) && clockKinds[String(clockType)]?.letter
  return `${letter ? `(${letter})` : ''}#${technicianCode}`
}
