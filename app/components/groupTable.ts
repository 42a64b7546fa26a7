export type Cell = string | number | null | undefined

/** What a `GroupTable` draws. The first column names the rows. */
export interface Table {
  head: string[]
  /** A row with `children` or a `note` opens to them. */
  rows: { cells: Cell[]; children?: Cell[][]; note?: string }[]
  /** The cells that follow "合计"; without them there is no such row. */
  total?: Cell[]
  totalNote?: string
}
