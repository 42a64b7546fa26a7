import type { Sowing } from './sowing'

/** Each store's warehouses; the manager of the first has one to count. */
export function seedStock({ world, store }: Sowing) {
  const storeId = store.id
  const warehouses = ['前台仓', '酒水仓'].map((name, i) => ({ id: storeId * 100 + 81 + i, storeId, name }))
  world.warehouses.push(...warehouses)
  if (store === world.stores[0])
    world.stockTakes.push({ id: world.newId(), warehouseId: warehouses[0]!.id, staffId: world.staff[0]!.id })
}
