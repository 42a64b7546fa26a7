/** A service that technicians perform. */
export interface Item {
  id: number
  storeId: number
  code: string
  name: string
  /** Its kind: foot massage, spa, ... */
  typeId: number
  price: number
  /** What the store spends on one, apart from commissions. */
  cost: number
  minutes: number
  plusPrice: number
  plusMinutes: number
  /** A small item beside a main one; it isn't counted as a clock. */
  small: boolean
  /** The service fee, as a fraction of the price. */
  feeRate?: number
  /** The same in every store of the company. */
  chain?: boolean
  /** Host and path. */
  picture?: string
}

export interface ItemType {
  id: number
  storeId: number
  name: string
}

export interface GoodsType {
  id: number
  storeId: number
  name: string
}

/** Drinks, snacks and other things that a store sells. */
export interface Goods {
  id: number
  storeId: number
  typeId: number
  code: string
  name: string
  price: number
  /** The price changes daily: the seller enters it, and `price` is only a suggestion. */
  dayPrice?: boolean
  /** The same in every store of the company. */
  chain?: boolean
  /** Kept in the warehouses and counted in stock takings. */
  stocked?: boolean
  /** Members can leave it in the store's care. */
  storable?: boolean
  offSale?: boolean
  /** No member card pays for it. */
  noCard?: boolean
  /** Host and path. */
  picture?: string
}

export const catalogueRecords = () => ({
  itemTypes: [] as ItemType[],
  items: [] as Item[],
  goodsTypes: [] as GoodsType[],
  goods: [] as Goods[],
})
