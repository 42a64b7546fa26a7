import type { WineEntry } from './records/members'

/** How many bottles are stored under each card id; those left without a card are under `undefined`. */
type Bottles = Map<number | undefined, number>

/** A withdrawal takes from the card that it names, and then from the others. */
function take(bottles: Bottles, cardId: number | undefined, number: number) {
  let wanted = number
  for (const under of [cardId, ...bottles.keys()]) {
    const there = bottles.get(under) ?? 0
    const taken = Math.min(there, wanted)
    bottles.set(under, there - taken)
    wanted -= taken
  }
}

/**
 * How many bottles of each goods are left after one member's entries, by goods id. With `onlyCardId`, only those under
 * that card.
 */
export function bottlesAfter(entries: WineEntry[], onlyCardId?: number): Map<number, number> {
  const byGoods = new Map<number, Bottles>()
  for (const { goodsId, cardId, number } of entries) {
    const bottles: Bottles = byGoods.get(goodsId) ?? new Map()
    byGoods.set(goodsId, bottles)
    if (number > 0) bottles.set(cardId, (bottles.get(cardId) ?? 0) + number)
    else take(bottles, cardId, -number)
  }
  const count = (bottles: Bottles) =>
    onlyCardId ? (bottles.get(onlyCardId) ?? 0) : [...bottles.values()].reduce((sum, one) => sum + one, 0)
  return new Map([...byGoods].map(([goodsId, bottles]) => [goodsId, count(bottles)]))
}
