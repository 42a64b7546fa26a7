import type { DisplayFlag, PayrollSet } from '@contract'

/** One rung: what lies beyond `from`, up to the next rung, earns `rate` for each one of it. */
export interface Step {
  from: number
  rate: number
}

/** How a store pays beyond the shares, and what it lets its staff see of their pay. */
export interface PayTerms {
  storeId: number
  /** By clocks of main items, and by the yuan of cards sold. */
  clockLadder: Step[]
  cardLadder: Step[]
  /** Without a template everybody chooses what their pages show. */
  payroll?: PayrollSet
  /** Of the running month staff see only single days. */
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
