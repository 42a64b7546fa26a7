/** A payment by the code on a guest's phone. */
export interface Scan {
  /** Also its trace, by which the phone asks for it. */
  id: number
  /** The stores whose bills it may pay. An owner's request doesn't say for which of their stores it is. */
  storeIds: number[]
  code: string
  money: number
  createdAt: number
  /** When the guest confirms it; some never do. */
  paidAt?: number
  /** Why it failed. */
  failure?: string
  /** The bill that it has paid. */
  billId?: number
}

export const scanRecords = () => ({
  scans: [] as Scan[],
})
