/** Goods, or a service without a clock, that guests have ordered. Whether it is paid, the books know. */
export interface Order {
  id: number
  storeId: number
  itemId?: number
  goodsId?: number
  number: number
  /** Price of one, before any discount. */
  price: number
  createdAt: number
  /** It stands on the bill of its tag, and without one on that of its room. */
  roomId?: number
  handId?: number
  saleId?: number
  receptionId?: number
  /** That bill ended then. */
  closedAt?: number
}

export const orderRecords = () => ({
  orders: [] as Order[],
})
