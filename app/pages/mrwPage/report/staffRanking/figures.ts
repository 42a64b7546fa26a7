import type { StaffFigure, StaffRankingRow } from '@contract'
import { toNumber, total } from '@/common/money'

/** A figure of the rows, or the requested, booked and added clocks together. */
export type Column = StaffFigure | 'chosenClocks'

/**
 * Job number and name, as the podium, the table and the statement show them. Those who sell cards have both under names of
 * their own; there, a `cardNo` could be a card's.
 */
export const personOf = ({ cardNo, staffNo, name, staffName }: StaffRankingRow) => ({
  cardNo: staffNo ?? cardNo ?? '',
  name: staffName ?? name ?? '',
})

const chosen = ['dianClock', 'yueClock', 'jiaClock'] as const
const sum = (rows: StaffRankingRow[], fields: readonly StaffFigure[]) =>
  total(rows.flatMap((row) => fields.map((field) => row[field])))

/** A row's figure as it came; undefined where the backend leaves it empty. */
export function figureOf(row: StaffRankingRow, column: Column) {
  const figure = column === 'chosenClocks' ? toNumber(sum([row], chosen)) : row[column]
  return figure === '' ? undefined : (figure ?? undefined)
}

const counts: Column[] = ['totalClock', 'zhuClock', 'chosenClocks', 'number']

/** The sum of a column: money with two decimals, a count as it is. */
export function totalOf(rows: StaffRankingRow[], column: Column) {
  const found = sum(rows, column === 'chosenClocks' ? chosen : [column])
  return counts.includes(column) ? toNumber(found) : found
}
