import { same, type HomeElement, type WorkbenchOperation } from '@contract'

/** The backend calls these operations alike for rooms and for hand tags, so the app names them by their ids. */
const labels: Record<string, WorkbenchOperation> = {
  45: '手牌消费',
  46: '手牌结账',
  55: '房间结账',
  59: '房间消费',
}
const labelled = (tile: HomeElement) => ({ ...tile, elementName: labels[tile.id] ?? tile.elementName })

const grid = (layout: HomeElement[]) => layout.find((element) => same(element.id, 2))?.subList ?? []
/** The operations that the user has chosen. */
export const tilesOf = (layout: HomeElement[]) => grid(layout).map(labelled)
/** All operations that the user may choose, in their groups. `elements` comes from `loadElements`. */
export const groupsOf = (elements: HomeElement[]) =>
  grid(elements).map((group) => ({ ...group, subList: (group.subList ?? []).map(labelled) }))

/** The cards of a layout. They come after its first two elements, the search field and the grid. */
export const cardsOf = (layout: HomeElement[]) => layout.slice(2)

const PAGE = 15

/** Spreads the tiles of the grid over its pages. `all` is true for the page that ends with the tile "全部". */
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
