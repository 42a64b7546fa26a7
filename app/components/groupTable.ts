export type Cell = string | number | null | undefined

/** The content of a `GroupTable`. The first column names the rows. */
export interface Table {
  head: string[]
  /** A tap on a row with `children` or a `note` shows them, and opens the other rows of the same `group`, too. */
  rows: { cells: Cell[]; children?: Cell[][]; note?: string; group?: string }[]
  /** The cells after "合计". Without them there is no total. */
  total?: Cell[]
  totalNote?: string
}

/** The width that the names need, in Chinese characters. Names longer than six take two lines. */
export function nameWidth({ head, rows }: Table) {
  const widthOf = (name: Cell) =>
    [...String(name ?? '')].reduce((sum, letter) => sum + (letter > '\u2e80' ? 1 : 0.62), 0)
  // A row that opens has an arrow before its name; its children are indented by the same width.
  const ARROW = 1.2
  const needed = rows.flatMap(({ cells, children, note }) => [
    widthOf(cells[0]) + (children || note ? ARROW : 0),
    ...(children ?? []).map(([name]) => widthOf(name) + ARROW),
  ])
  return Math.min(6, Math.max(widthOf(head[0]), ...needed))
}
