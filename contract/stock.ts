import { read, readOrEmpty, write, type Flag, type Id } from './base'

/** A warehouse in which the signed-in staff member has stock taking to do. */
export interface StockTakeWarehouse {
  id: Id
  name: string
  /** The ids of the open orders. The app opens the first one. */
  takeOrderIds: Id[]
}

/** How goods are packed, and their barcodes. A text is empty if the goods have no such unit or barcode. */
export interface GoodsConfig {
  /** The smallest unit in which the goods are sold. */
  basicUnit: string
  /** The unit of an unopened case. */
  auxiliaryUnit: string
  /** The number of basic units in one case. */
  unitConversion?: number | null
  /** Printed on the basic unit. */
  barcode: string
  /** Printed on the case. */
  auxiliaryBarcode: string
}

/** One line of a stock taking. The app sends it back whole, with all fields that the backend has put into it. */
export interface StockTakeLine extends GoodsConfig {
  /** The id of the task, with which it is handed in. The workbench's notice names the order instead. */
  stockTakeId: Id
  goodsCode: string
  goodsName: string
  /** Host and path without a scheme; empty when there is no picture. */
  mainPicture?: string | null
  /** See `fillInStates`. */
  fillInStatus: Id
  /** 1 if `goodsNum` is shown to the person who counts, 2 if not. */
  checkType: Id
  /** The stock on the books. */
  goodsNum?: number | null
  /** "1箱=24瓶" */
  goodsSpec: string
  /** Counted cases. */
  auxiliaryNumber1?: number | null
  /** Counted loose pieces. */
  auxiliaryNumber2?: number | null
  remark?: string | null
  /** The whole count in basic units. */
  stockTakeNum?: number | null
}

export const fillInStates = { counted: 1, uncounted: 2 } as const
export const unitTypes = { basic: 1, auxiliary: 2 } as const
/** The largest number of cases, of loose pieces, and of pieces in a case. */
export const LARGEST_COUNT = 9999

/** An empty text doesn't filter. */
export interface StockTakeQuery {
  warehouseId: Id
  /** The order. Without it and `stockTakeId`, the backend takes the person's first open one in the warehouse. */
  serialCode?: Id
  /** A sales barcode or a case barcode. */
  barcode?: string
  /** A part of the goods' name or code. */
  searchStr: string
  itemTypeId: Id
  fillInStatus: Id
  /** The task of a line. */
  stockTakeId: Id
  /** The page, from 1. */
  offset: number
  size: number
}

/** How far the person's task in a warehouse has come. */
export interface StaffCount {
  /** The number of lines that aren't counted yet. */
  cnt: Id
  /** Set while the task is open. */
  checkStatus: Flag
  stockTakeId: Id
}

export const stockApi = {
  'GET /api/stockTakeOrder/getTaskWarehouseList': read<object, StockTakeWarehouse[]>('JSON', [
    { takeOrderIds: [] },
  ]),
  'POST /api/stockTakeOrder/detailPage': readOrEmpty<StockTakeQuery, { list: StockTakeLine[] }>('JSON', {
    list: [],
  }),
  'GET /api/stockTakeOrder/getStaffCount': read<{ warehouseId: Id }, StaffCount | null>('JSON'),
  /** Saves the line's two counts and its remark. Returns how many lines aren't counted yet. */
  'POST /api/stockTakeOrder/singFillIn': write<'record', StockTakeLine, Id>('JSON'),
  /** Saves the line's `GoodsConfig`. */
  'POST /api/stockTakeOrder/updateGoodsConfig': write<'record', StockTakeLine, null>('JSON'),
  /** For `type` see `unitTypes`. */
  'GET /api/stockTakeOrder/getUnitList': read<{ type: number }, { unitName: string }[]>('JSON', []),
  /** Hands in the task with this id. */
  'POST /api/stockTakeOrder/commit': write<'nothing', { id: Id }, null>('JSON QUERY'),
}
