/*
 * Gives a store its three service types and the seven services that belong to them.
 */
import type { SeedContext } from './context'

/** The services that a store offers. */
export function seedItems({ world, store: { id: storeId } }: SeedContext) {
  // Offsets stay below 1000, so ids of different stores can't meet: store 11 gets types from 11701
  // and services from 11801.
  const id = (i: number) => storeId * 1000 + i
  ;['足疗', 'SPA', '采耳修脚'].forEach((name, i) =>
    world.itemTypes.push({ id: id(700 + i + 1), storeId, name }),
  )
  // The kind is the one-based place of the type in the list above: 2 becomes the id ending in 702.
  const items: [name: string, kind: number, price: number, minutes: number, small?: true][] = [
    ['经典足疗', 1, 198, 60],
    ['草本足疗', 1, 258, 80],
    ['中式推拿', 1, 228, 60],
    ['精油SPA', 2, 398, 90],
    ['热石SPA', 2, 498, 100],
    ['采耳', 3, 88, 30, true],
    ['修脚', 3, 98, 30, true],
  ]
  items.forEach(([name, kind, price, minutes, small = false], i) =>
    world.items.push({
      id: id(800 + i + 1),
      storeId,
      code: `X${String(i + 1).padStart(2, '0')}`,
      name,
      typeId: id(700 + kind),
      price,
      cost: Math.round(price * 0.08),
      minutes,
      plusPrice: Math.round(price * 0.6),
      plusMinutes: Math.round(minutes / 2),
      small,
      chain: name === '热石SPA',
      feeRate: name === '热石SPA' ? 0.05 : undefined,
    }),
  )
}
