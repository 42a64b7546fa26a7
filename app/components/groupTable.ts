export type Cell = string | number | null | undefined

/** What a `GroupTable` draws. The first column names the rows. */
export interface Table {
  head: string[]
  /** A row with `children` or a `note` opens to them, together with those of the same `group`. */
  rows: { cells: Cell[]; children?: Cell[][]; note?: string; group?: string }[]
  /** The cells that follow "合计"; without them there is no such row. */
  total?: Cell[]
  totalNote?: string
}

/** The room that a table's names need, in Chinese letters. Those longer than six take two lines. */
export function nameWidth({ head, rows }: Table) {
  const widthOf = (name: Cell) =>
    [...String(name ?? '')].reduce((sum, letter) => sum + (letter > '\u2e80' ? 1 : 0.62), 0)
  // An opening row has its arrow before the name, and what it opens to is indented as far.
  const ARROW = 1.2
  const needed = rows.flatMap(({ cells, children, note }) => [
    widthOf(cells[0]) + (children || note ? ARROW : 0),
    ...(children ?? []).map(([name]) => widthOf(name) + ARROW),
  ])
  return Math.min(6, Math.max(widthOf(head[0]), ...needed))
}
