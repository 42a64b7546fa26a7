import type { Call, Id } from './base'

/** A warehouse in which the signed-in staff member has stock taking to do. */
export interface StockTakeWarehouse {
  id: Id
  name: string
  /** The open orders, first one first. */
  takeOrderIds: Id[]
}

/** How goods are packed and marked. Texts are empty where there is none. */
export interface GoodsConfig {
  /** The smallest unit in which it is sold. */
  basicUnit: string
  /** The unopened case. */
  auxiliaryUnit: string
  /** Basic units in one case. */
  unitConversion?: number | null
  /** Printed on the basic unit. */
  barcode: string
  /** Printed on the case. */
  auxiliaryBarcode: string
}

/** One goods of a stock taking. It goes back whole, with whatever else the backend has put into it. */
export interface StockTakeLine extends GoodsConfig {
  /** The task, which isn't the order of the notice: this is the id that is handed in. */
  stockTakeId: Id
  goodsCode: string
  goodsName: string
  /** Host and path without a scheme; empty when there is no picture. */
  mainPicture?: string | null
  /** See `fillInStates`. */
  fillInStatus: Id
  /** 1: whoever counts is shown `goodsNum`. */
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
  /** Both together, in basic units. */
  stockTakeNum?: number | null
}

export const fillInStates = { counted: 1, uncounted: 2 } as const
export const unitTypes = { basic: 1, auxiliary: 2 } as const
/** The most cases, loose pieces, or pieces to a case. */
export const LARGEST_COUNT = 9999

/** An empty text narrows nothing. */
export interface StockTakeQuery {
  warehouseId: Id
  /** The order; without it, the asking person's first open one in the warehouse. */
  serialCode?: Id
  /** Finds sales barcodes and case barcodes. */
  barcode?: string
  /** In name or code. */
  searchStr: string
  itemTypeId: Id
  fillInStatus: Id
  stockTakeId: ''
  /** The page, from 1. */
  offset: number
  size: number
}

/** How far the asking person's task in a warehouse has come. */
export interface StaffCount {
  /** Lines still to count. */
  cnt: Id
  /** 1: the task is open. */
  checkStatus: Id
  stockTakeId: Id
}

export interface StockApi {
  'GET /api/stockTakeOrder/getTaskWarehouseList': Call<object, StockTakeWarehouse[]>
  'POST /api/stockTakeOrder/detailPage': Call<StockTakeQuery, { list?: StockTakeLine[] }>
  'GET /api/stockTakeOrder/getStaffCount': Call<{ warehouseId: Id }, StaffCount | null>
  /** Takes the line's two counts and its remark; answers how many lines are still to count. */
  'POST /api/stockTakeOrder/singFillIn': Call<StockTakeLine, Id>
  /** Takes the line's `GoodsConfig`. */
  'POST /api/stockTakeOrder/updateGoodsConfig': Call<StockTakeLine, null>
  /** See `unitTypes`. */
  'GET /api/stockTakeOrder/getUnitList': Call<{ type: number }, { unitName: string }[]>
  /** Hands in the task with this id. */
  'POST /api/stockTakeOrder/commit': Call<{ id: Id }, null>
}
