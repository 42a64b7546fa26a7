import type { StaffType, SubRight, TopRight } from '@contract'

type Rights = 'all' | 'technician' | 'none'

/**
 * One thing that a store can grant: an operation of the boards (`boardOps`); a top node of the permission menu, or its
 * child of this name or number; a tile of the workbench.
 */
export type Right = number | { menu: TopRight; child?: SubRight | number } | { tile: number }

/** A staff member of one store. Somebody who works in two stores has two records with one phone number. */
export interface Staff {
  id: number
  storeId: number
  phone: string
  name: string
  /** Job number. */
  cardNo: string
  /** See `sexes`. */
  sex: number
  staffType: StaffType
  /** A second type, whose work this person also does. */
  standsInFor?: StaffType
  deptName: string
  /** The address of their picture. */
  portrait?: string
  entryTime: string
  salary: number
  /** 1: wants no push messages. */
  msgSwitch: number
  /** What the store's permission menu grants them. */
  rights: Rights
  /** Those of these rights that this person doesn't get. */
  withheld?: Right[]
  /** Duty, see `workStates`. */
  workStatus: number
  /** Kind of leave: 1 rest, 2 personal, 3 sick, 4 temporary. */
  workStatusType?: number
  /** When the leave ends. */
  leaveUntil?: number
  grade?: string
  /** Name of the shift. */
  shift: string
}

/** How a staff member has arranged their workbench. Where a field is missing, the defaults apply. */
export interface Workbench {
  staffId: number
  /** Operations and cards in display order. */
  tiles?: number[]
  cards?: number[]
  /** The cards' own settings by card id. */
  settings: Record<number, object>
}

export const staffRecords = () => ({
  staff: [] as Staff[],
  workbenches: [] as Workbench[],
})
