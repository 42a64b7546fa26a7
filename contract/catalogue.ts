import { readOrEmpty, type Flag, type Id } from './base'

/** A service item or goods, as the catalogues list it. */
export interface CatalogueEntry {
  id: Id
  label: string
  code: string
  price: number
  /** Belongs to the whole chain of stores. */
  isChain: boolean
  /** Host and path without a scheme; empty when there is no picture. */
  mainPicture: string
}

export interface ItemEntry extends CatalogueEntry {
  itemCode: string
  /** Minutes. */
  round: number
  /** What an added clock costs and lasts. */
  plusPrice: number
  plusRound: number
}

export interface GoodsEntry extends CatalogueEntry {
  /** Priced when it is sold; `price` is only a suggestion, and may be 0. */
  isSeasonalGood: boolean
  /** The same as `mainPicture`. */
  picture: string
  /** Held in a warehouse. */
  stockStatus: Flag
}

/** A category and its entries, of which there may be none. */
export interface ItemTreeNode<Entry = CatalogueEntry> {
  id: Id
  label: string
  children: Entry[]
}

export interface Catalogue<Entry> {
  itemTreeByType: ItemTreeNode<Entry>[]
}

/** Without any of these, all that the store has. */
export interface CatalogueQuery {
  /** Only what is on sale. */
  isOpen?: boolean
  /** Only what can be given away. */
  isGive?: boolean
  /** Owners: the store. */
  storeId?: Id
}

export const catalogueApi = {
  'GET /api/staffAppletCommon/getTreeByType': readOrEmpty<CatalogueQuery, Catalogue<ItemEntry>>('FORM', {
    itemTreeByType: [{ children: [] }],
  }),
  'POST /api/item/getTree': readOrEmpty<CatalogueQuery, Catalogue<ItemEntry>>('JSON', {
    itemTreeByType: [{ children: [] }],
  }),
  'POST /api/goods/getTree': readOrEmpty<CatalogueQuery, Catalogue<GoodsEntry>>('JSON', {
    itemTreeByType: [{ children: [] }],
  }),
  /** `enableStorage`: only goods whose stock is counted, in the categories that have some. */
  'GET /api/staffApplet/room/getTreeByType': readOrEmpty<
    CatalogueQuery & { enableStorage?: Flag },
    Catalogue<GoodsEntry>
  >('FORM', { itemTreeByType: [{ children: [] }] }),
  /** `enableStorage`: only goods that members can deposit, in the categories that have some. */
  'POST /api/staffApplet/room/getTree': readOrEmpty<
    CatalogueQuery & { enableStorage?: Flag },
    Catalogue<GoodsEntry>
  >('JSON', { itemTreeByType: [{ children: [] }] }),
}
