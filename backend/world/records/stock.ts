export interface Warehouse {
  id: number
  storeId: number
  name: string
}

/** A staff member's task to count the stock of a warehouse. */
export interface StockTake {
  id: number
  warehouseId: number
  staffId: number
  doneAt?: number
}

export const stockRecords = () => ({
  warehouses: [] as Warehouse[],
  stockTakes: [] as StockTake[],
})
