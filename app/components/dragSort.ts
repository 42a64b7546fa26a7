/** A grid of equal cells, filled row by row. A list is a grid with one column. */
export interface Cells {
  columns: number
  width: number
  height: number
  count: number
}

/** The cell that a thing belongs to when its upper left corner is at this point. */
export function cellAt(x: number, y: number, { columns, width, height, count }: Cells) {
  const column = Math.floor((x + width / 2) / width)
  const row = Math.floor((y + height / 2) / height)
  return Math.min(row * columns + column, count - 1)
}

export function moved<T>(list: T[], from: number, to: number): T[] {
  const rest = list.filter((_, index) => index !== from)
  return [...rest.slice(0, to), list[from]!, ...rest.slice(to)]
}
