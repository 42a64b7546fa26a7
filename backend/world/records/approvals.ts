/** Something that needs another's word before it counts. */
interface Request {
  /** No two requests have the same, whatever their kinds. */
  id: number
  storeId: number
  filedAt: number
  /** One of the staff. */
  filedBy: number
  /** Staff and owners: the word of any one of them settles it. */
  approverIds: number[]
  remark: string
  pictures: string[]
  /** `verdict`: see `auditStates`. */
  decision?: { verdict: number; at: number; by: number }
}

/** A store's income or expense, somebody's reward or penalty. */
export interface MoneyRequest extends Request {
  kind: 'income' | 'expense' | 'reward' | 'punishment'
  /** What it is ("迟到"), and the category of that ("考勤"). */
  name: string
  category?: string
  staffId: number
  money: number
}

/** A settled bill is to be corrected: one of guests, or that of a card's sale or recharge. */
export interface BillRequest extends Request {
  kind: 'bill' | 'cardBill'
  billId: number
  /** What the cashier asks for. The approver may book something else. */
  wish: BillChange
}

export type Approval = MoneyRequest | BillRequest

/** How a bill is to be. */
export interface BillChange {
  /** One for each of its payments, in their order, and then those that are added. */
  payments: { methodId: number; money: number }[]
  /** Without one, the bill keeps its own. */
  remark?: string
  /** Of a card's bill. */
  topUp?: TopUpChange
}

export interface TopUpChange {
  /** One amount for each of its gifts of money, in their order. */
  gifts: number[]
  points: number
  /** Each of its vouchers by its id, and those that are added without one. */
  vouchers: VoucherChange[]
  sellers: { staffId: number; money: number }[]
}

export interface VoucherChange {
  id?: number
  itemId?: number
  goodsId?: number
  extra?: boolean
  /** As many as are to have been given. */
  number: number
  expiresAt?: number
}

export const approvalRecords = () => ({
  approvals: [] as Approval[],
})
