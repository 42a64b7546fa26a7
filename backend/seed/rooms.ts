/*
 * Gives a store four room types, two areas and as many free rooms as asked for. Rooms refer to
 * types and areas by repeating their id formulas, so change both sides together.
 */
import { roomStates } from '@contract'
import { MINUTE } from '../core/time'
import type { SeedContext } from './context'

export function seedRooms({ world, time, store: { id: storeId }, random, rooms: count }: SeedContext) {
  const typeNames = ['单人间', '双人间', '三人间', '贵宾间']
  typeNames.forEach((name, i) => world.roomTypes.push({ id: storeId * 100 + i + 1, storeId, name }))
  ;['东区', '西区'].forEach((name, i) => world.roomAreas.push({ id: storeId * 100 + 51 + i, storeId, name }))
  // At least 12 rooms share a floor, and there are never more than four floors. 20 rooms fill
  // floor 8 with 12 and floor 9 with 8; 60 rooms take 15 on each of the floors 8 to 11.
  const perFloor = Math.max(12, Math.ceil(count / 4))
  for (let i = 0; i < count; i++) {
    const floor = 8 + Math.floor(i / perFloor)
    const code = `${floor}${String((i % perFloor) + 1).padStart(2, '0')}`
    const kind = i % typeNames.length
    world.rooms.push({
      id: storeId * 1000 + i + 1,
      storeId,
      code,
      name: `${random.pick(['听', '望', '云', '松', '竹', '梅', '兰', '溪'])}${random.pick(['雨', '月', '风', '涛', '影', '香', '泉', '山'])}${code}`,
      typeId: storeId * 100 + kind + 1,
      areaId: storeId * 100 + 51 + (i % 2),
      floor: String(floor),
      beds: [1, 2, 3, 4][kind]!,
      status: roomStates.free,
      since: time.now() - random.int(5, 240) * MINUTE,
      guests: 0,
      remark: '',
      cards: [],
    })
  }
}
