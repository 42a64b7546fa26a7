import type { StaffFigure, StaffRankingRow } from '@contract'
import { toNumber, total } from '@/common/money'

/** A figure of the rows, or the requested, booked and added clocks together. */
export type Column = StaffFigure | 'chosenClocks'

/**
 * A person's job number and name. The ranking of card sellers has them in `staffNo` and `staffName`; there, a `cardNo`
 * could be that of a card.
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
