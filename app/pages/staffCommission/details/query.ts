import { commissionKinds, type CommissionQuery, type Id } from '@contract'
import { presets, type Period } from '@/common/period'
import { statusOf } from '@/features/commissions/filters'
import { queryFor } from '@/features/commissions/requests'

/** What the drawer sets. */
export interface Filter {
  /** See `commissionKinds`. */
  type: number
  timeType: number
  /** See `statusCodes`. */
  status?: number
  clockType: string
  itemId: Id
  cardTypeId: Id
}

/** All that the list and its summary depend on. */
export type Question = Filter & { period: Period; searchName: string }

export const queryOf = ({ period, timeType, status, ...filters }: Question): CommissionQuery => ({
  ...queryFor(period, timeType),
  offset: 0,
  size: 10,
  payStatus: statusOf(status).payStatus,
  ...filters,
})

const { clock, reception, sale } = commissionKinds
/** The kinds that are earned on what guests consume: they can be unsettled, and have a time of entry. */
export const isOfLines = (type: number) => type === clock || type === reception || type === sale

export function labelOf({ preset, first, last }: Period) {
  if (preset === presets.lastMonth || preset === presets.thisMonth) return first.slice(0, 7)
  return first === last ? first : `${first}至${last}`
}
