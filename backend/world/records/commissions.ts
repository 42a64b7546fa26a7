import type { DisplayFlag, PayrollSet } from '@contract'

/** One step of a ladder: every unit beyond `from`, up to the next step, earns `rate`. */
export interface Step {
  from: number
  rate: number
}

/** What a store pays besides the share of each sale, and what its staff may see of their pay. */
export interface PayTerms {
  storeId: number
  /** Bonuses by the number of main services, and by the yuan of cards sold. */
  clockLadder: Step[]
  cardLadder: Step[]
  /** The store's template for what pay pages show. Without one, everybody chooses for themselves. */
  payroll?: PayrollSet
  /** Staff see only single days of the current month, not its sum. */
  withholdsMonth?: boolean
}

/** What a staff member has chosen to see. */
export interface PayView {
  id: number
  staffId: number
  on: DisplayFlag[]
}

export const commissionRecords = () => ({
  payTerms: [] as PayTerms[],
  payViews: [] as PayView[],
})
