import { clockTypes } from '@contract'
import { ofStore, type World } from '../world'
import { tagsIn } from '../world/derive'

/** Its name, or its name and how many. */
export type Had = string | [name: string, number: number]

/** For tests: the guests of room 804, who have had nothing so far, have had these. Answers what the till takes. */
export function billOf(world: World, storeId: number, now: number, had: Had[]) {
  const store = world.storeOf(storeId)
  const room = ofStore(world.rooms, store).find(({ code }) => code === '804')!
  const tags = tagsIn(world, room)
  const technician = ofStore(world.staff, store).find(({ cardNo }) => cardNo === '08')!
  for (const [name, number] of had.map((one) => (typeof one === 'string' ? ([one, 1] as const) : one))) {
    const item = ofStore(world.items, store).find((one) => one.name === name)
    const { id, price } = item ?? ofStore(world.goods, store).find((one) => one.name === name)!
    const sold = item
      ? { itemId: id, staffId: technician.id, clockType: clockTypes.rotation }
      : { goodsId: id }
    const place = { storeId, roomId: room.id, handId: tags[0]?.id }
    world.orders.push({ id: world.newId(), ...place, ...sold, number, price, createdAt: now })
  }
  return {
    roomIds: [room.id],
    roomCodes: [room.code],
    ...(tags.length > 0 && { handCodes: tags.map(({ code }) => code), handIds: tags.map(({ id }) => id) }),
  }
}
