/*
 * Gives the store one call type for each key of a small table, and one call service for each name
 * in that key's list.
 */
import type { SeedContext } from './context'

const services = {
  茶水: ['加茶水', '温开水', '柠檬水', '冰块'],
  用品: ['热毛巾', '毛毯', '纸巾', '充电器'],
  服务: ['调空调', '换足浴水', '收拾桌面'],
}

/** What guests can have brought or done, free of charge. */
export function seedCallServices({ world, store: { id: storeId } }: SeedContext) {
  Object.entries(services).forEach(([name, names], i) => {
    // The type's id is drawn first because its services refer to it.
    const typeId = world.newId()
    world.callTypes.push({ id: typeId, storeId, code: `H${i + 1}`, name })
    for (const service of names)
      world.callServices.push({ id: world.newId(), storeId, typeId, name: service })
  })
}
