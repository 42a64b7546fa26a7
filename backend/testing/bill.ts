import { clockTypes } from '@contract'
import { ofStore, type World } from '../world'
import { tagsIn } from '../world/derive'

/** The name of a service or goods, or its name and how many. */
export type Had = string | [name: string, number: number]

/** Gives the guests of room 804, who have had nothing so far, these lines. Returns the bill as the till loads it. */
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
