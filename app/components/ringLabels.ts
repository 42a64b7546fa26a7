interface Point {
  x: number
  y: number
}

/**
 * Places the names of a ring's parts: beside the middle of each part, without overlapping. For each it returns a line
 * from the ring (`from`) to the start of the text (`to`). `line` is the height of a text.
 */
export function placeLabels(
  values: number[],
  { width, height, radius, line }: { width: number; height: number; radius: number; line: number },
): { index: number; from: Point; to: Point }[] {
  const sum = values.reduce((all, value) => all + Math.max(value, 0), 0)
  let before = 0
  const places = values.map((value, index) => {
    // Without any amount, the parts are spread evenly around the ring.
    const share = sum ? Math.max(value, 0) / sum : 1 / values.length
    const angle = 2 * Math.PI * (before + share / 2)
    before += share
    const at = (distance: number): Point => ({
      x: width / 2 + distance * Math.sin(angle),
      y: height / 2 - distance * Math.cos(angle),
    })
    const isRight = Math.sin(angle) >= 0
    const x = width / 2 + (isRight ? 1 : -1) * (radius + 8)
    return { index, isRight, from: at(radius), to: { x, y: at(radius + 8).y } }
  })
  for (const right of [true, false]) {
    const column = places.filter(({ isRight }) => isRight === right).sort((a, b) => a.to.y - b.to.y)
    // First, from the top down, each name keeps its distance from the one above. Then names below the edge are pushed
    // up again.
    let lowest = line / 2
    for (const { to } of column) {
      to.y = Math.max(to.y, lowest)
      lowest = to.y + line
    }
    let highest = height - line / 2
    for (const { to } of column.reverse()) {
      to.y = Math.min(to.y, highest)
      highest = to.y - line
    }
  }
  return places
}
