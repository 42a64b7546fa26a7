import type { World } from '../world'

/** Each store's warehouses; the manager of the first has one to count. */
export function seedStockTakes(world: World) {
  for (const { id: storeId } of world.stores)
    ['前台仓', '酒水仓'].forEach((name, i) =>
      world.warehouses.push({ id: storeId * 100 + 81 + i, storeId, name }),
    )
  world.stockTakes.push({
    id: world.newId(),
    warehouseId: world.warehouses[0]!.id,
    staffId: world.staff[0]!.id,
  })
}
