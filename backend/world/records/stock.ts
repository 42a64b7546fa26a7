import type { GoodsConfig } from '@contract'

export interface Warehouse {
  id: number
  storeId: number
  name: string
}

/** What a warehouse holds of one goods by its books, in basic units. Only a stock taking changes it. */
export interface Stock {
  warehouseId: number
  goodsId: number
  number: number
}

/** Units and barcodes of goods that are counted; the same in all of a store's warehouses. */
export interface Packing extends GoodsConfig {
  storeId: number
  goodsId: number
}

export interface CountLine {
  id: number
  goodsId: number
  /** Absent until somebody has counted. */
  count?: { cases: number; pieces: number; remark: string }
}

/** An order to count the stock of a warehouse, and the one task that it gives to a staff member. */
export interface StockTake {
  id: number
  taskId: number
  warehouseId: number
  staffId: number
  /** The person who counts isn't shown the booked number. */
  blind?: boolean
  lines: CountLine[]
  doneAt?: number
}

export const stockRecords = () => ({
  warehouses: [] as Warehouse[],
  stocks: [] as Stock[],
  packings: [] as Packing[],
  /** What goods can be counted in. */
  units: {
    basic: ['个', '包', '袋', '盒', '罐', '瓶', '条', '套', '双', '支'],
    auxiliary: ['件', '提', '箱', '捆', '打', '桶', '大包'],
  },
  stockTakes: [] as StockTake[],
})
