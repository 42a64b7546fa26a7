/** Something that another person must approve before it takes effect. */
interface Request {
  /** Unique among requests of all kinds. */
  id: number
  storeId: number
  filedAt: number
  /** A staff id. */
  filedBy: number
  /** Ids of staff and owners. Any one of them can decide. */
  approverIds: number[]
  remark: string
  pictures: string[]
  /** `verdict`: see `auditStates`. */
  decision?: { verdict: number; at: number; by: number }
}

/** A store's income or expense, somebody's reward or penalty. */
export interface MoneyRequest extends Request {
  kind: 'income' | 'expense' | 'reward' | 'punishment'
  /** What it is for ("迟到"), and the category of that ("考勤"). */
  name: string
  category?: string
  staffId: number
  money: number
}

/** A request to correct a settled bill: a consumption bill, or that of a card sale or recharge. */
export interface BillRequest extends Request {
  kind: 'bill' | 'cardBill'
  billId: number
  /** What the cashier asks for. The approver may book something else. */
  wish: BillChange
}

export type Approval = MoneyRequest | BillRequest

/** A bill as it is to become. */
export interface BillChange {
  /** The bill's payments in their order, then those that are added. */
  payments: { methodId: number; money: number }[]
  /** If absent, the bill keeps its remark. */
  remark?: string
  /** Only for the bill of a card sale or recharge. */
  topUp?: TopUpChange
}

export interface TopUpChange {
  /** The amount of each gift of money, in the bill's order. */
  gifts: number[]
  points: number
  /** The bill's vouchers by their ids, and added ones without an id. */
  vouchers: VoucherChange[]
  sellers: { staffId: number; money: number }[]
}

export interface VoucherChange {
  id?: number
  itemId?: number
  goodsId?: number
  extra?: boolean
  /** The total that is to have been given. */
  number: number
  expiresAt?: number
}

export const approvalRecords = () => ({
  approvals: [] as Approval[],
})
