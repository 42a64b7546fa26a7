import { isTechnician, isWorking } from '../world/derive'
import type { SeedContext } from './context'

/** The rotation queues, and the technicians in them. */
export function seedQueues({ world, store: { id: storeId } }: SeedContext) {
  const id = (i: number) => storeId * 1000 + i
  const technicians = world.staff.filter((staff) => staff.storeId === storeId && isTechnician(staff))
  const groups: [string, number[], (at: number) => boolean][] = [
    ['足疗组', [1, 2, 3], () => true],
    ['SPA组', [4, 5], (at) => at % 2 === 0],
    ['采耳组', [6, 7], (at) => at % 4 === 1],
  ]
  groups.forEach(([name, kinds, member], i) =>
    world.queueGroups.push({
      id: id(900 + i + 1),
      storeId,
      name,
      itemIds: kinds.map((kind) => id(800 + kind)),
      seats: technicians.filter((_, at) => member(at)).map((staff) => staff.id),
    }),
  )
  for (const staff of technicians)
    world.turns.push({
      staffId: staff.id,
      inRotation: isWorking(staff),
      awayFrom: [],
      passed: 0,
    })
}
