export type Cell = string | number | null | undefined

/** What a `GroupTable` draws. The first column names the rows. */
export interface Table {
  head: string[]
  /** A row with `children` opens to them. */
  rows: { cells: Cell[]; children?: Cell[][] }[]
  /** The cells that follow "合计". */
  total: Cell[]
}
