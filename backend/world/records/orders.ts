/** Goods, or a service without a clock, that guests have ordered. Only the books know whether it is paid. */
export interface Order {
  id: number
  storeId: number
  itemId?: number
  goodsId?: number
  number: number
  /** Price of one, before any discount. */
  price: number
  createdAt: number
  /** The order is on the bill of its tag or, without a tag, on that of its room. */
  roomId?: number
  handId?: number
  saleId?: number
  receptionId?: number
  enteredBy?: number
  /** For a service: who performs it, as on a clock. */
  staffId?: number
  clockType?: number
  overtime?: boolean
  /** When that bill ended. */
  closedAt?: number
}

export interface CallType {
  id: number
  storeId: number
  code: string
  name: string
}

/** A free service that guests can call for: something that is brought to the room, or done there. */
export interface CallService {
  id: number
  storeId: number
  typeId: number
  name: string
}

export const orderRecords = () => ({
  callTypes: [] as CallType[],
  callServices: [] as CallService[],
  orders: [] as Order[],
})
