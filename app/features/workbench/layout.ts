import { same, type HomeElement, type WorkbenchOperation } from '@contract'

/** Operations whose own name doesn't say what they are for. */
const labels: Record<string, WorkbenchOperation> = {
  45: '手牌消费',
  46: '手牌结账',
  55: '房间结账',
  59: '房间消费',
}
const labelled = (tile: HomeElement) => ({ ...tile, elementName: labels[tile.id] ?? tile.elementName })

const grid = (layout: HomeElement[]) => layout.find((element) => same(element.id, 2))?.subList ?? []
/** The chosen operations, named by their labels. */
export const tilesOf = (layout: HomeElement[]) => grid(layout).map(labelled)
/** All operations in their groups, where the elements are those that may be placed. */
export const groupsOf = (elements: HomeElement[]) =>
  grid(elements).map((group) => ({ ...group, subList: (group.subList ?? []).map(labelled) }))

/** Search and grid come first. */
export const cardsOf = (layout: HomeElement[]) => layout.slice(2)

const PAGE = 15

/** How the grid spreads over its pages, and on which of them the way to all operations follows the tiles. */
export function gridPages<T>(tiles: T[]): { tiles: T[]; all: boolean }[] {
  if (tiles.length < PAGE) return [{ tiles, all: true }]
  const full = tiles.length >= 2 * PAGE
  return [
    { tiles: tiles.slice(0, PAGE), all: false },
    { tiles: tiles.slice(PAGE, 2 * PAGE), all: !full },
    ...(full ? [{ tiles: tiles.slice(2 * PAGE, 43), all: true }] : []),
  ]
}

/** A card's own settings; nothing where it has none. */
export function settingsOf({ extData }: HomeElement): object | undefined {
  try {
    const settings: unknown = JSON.parse(extData || 'null')
    return settings && typeof settings === 'object' ? settings : undefined
  } catch {
    return undefined
  }
}
