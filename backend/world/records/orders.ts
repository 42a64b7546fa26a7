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
  enteredBy?: number
  /** Of a service: who performs it, as on a clock. */
  staffId?: number
  clockType?: number
  overtime?: boolean
  /** That bill ended then. */
  closedAt?: number
}

export interface CallType {
  id: number
  storeId: number
  code: string
  name: string
}

/** Something that is brought to a room, or done there, free of charge. */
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
