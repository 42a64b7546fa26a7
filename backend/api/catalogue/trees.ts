import { isOn, type Catalogue, type CatalogueQuery, type GoodsEntry, type ItemEntry } from '@contract'
import type { Received } from '../../core/params'
import type { Place } from '../../rules/floor'
import { ofStore, type Goods, type Item } from '../../world'

const entryOf = ({ id, name, code, price, chain = false, picture = '' }: Item | Goods) => ({
  id,
  label: name,
  code,
  price,
  isChain: chain,
  mainPicture: picture,
})

const itemEntry = (item: Item): ItemEntry => ({
  ...entryOf(item),
  itemCode: item.code,
  round: item.minutes,
  plusPrice: item.plusPrice,
  plusRound: item.plusMinutes,
})

const goodsEntry = (goods: Goods): GoodsEntry => ({
  ...entryOf(goods),
  picture: goods.picture ?? '',
  isSeasonalGood: !!goods.dayPrice,
  stockStatus: goods.stocked ? 1 : 0,
})

const byType = <T extends { typeId: number }, Entry>(
  types: { id: number; name: string }[],
  records: T[],
  shape: (record: T) => Entry,
) =>
  types.map(({ id, name }) => ({
    id,
    label: name,
    children: records.filter(({ typeId }) => typeId === id).map(shape),
  }))

/** The services by category. All of them are on sale, and can be given as a gift. */
export const itemTree = ({ world, store }: Place): Catalogue<ItemEntry> => ({
  itemTreeByType: byType(ofStore(world.itemTypes, store), world.items, itemEntry),
})

/**
 * The goods by category. `storage` is the value of `enableStorage` that asks for storable goods: it differs by
 * endpoint.
 */
export function goodsTree(
  { world, store }: Place,
  { isOpen, isGive, enableStorage }: Received<CatalogueQuery & { enableStorage: unknown }>,
  storage?: 'stocked' | 'storable',
): Catalogue<GoodsEntry> {
  const only = isOn(enableStorage) ? storage : undefined
  const goods = world.goods
    .filter(({ offSale }) => !(offSale && isOn(isOpen)))
    // Goods with a daily price can't be given as a gift, because its worth must be known.
    .filter(({ dayPrice }) => !(dayPrice && isOn(isGive)))
    .filter((one) => !only || one[only])
  const tree = byType(ofStore(world.goodsTypes, store), goods, goodsEntry)
  return { itemTreeByType: only ? tree.filter(({ children }) => children.length) : tree }
}
