import { total } from '../core/amounts'
import { ofStore, type Room, type Store, type World } from '../world'
import { consumedBy, type Payers } from '../world/derive'
import { booksOf } from './books'
import { costOf, type Line } from './records'

/**
 * The bill of rooms or tags since their guests came, settled lines included. It doesn't need the generated past, so
 * every tile of a board can ask for it.
 */
export function billLines(world: World, store: Store, payers: Payers): Line[] {
  const { clocks, orders } = consumedBy(world, payers)
  return booksOf(world, store).linesOf(clocks, orders)
}

/** The lines of all guests who are in a store now. */
export const presentLines = (world: World, store: Store) =>
  billLines(world, store, { rooms: ofStore(world.rooms, store), tags: ofStore(world.handTags, store) })

/** The sum of a bill before reductions, and the part of it that is still to be paid. */
export function sumsOf(lines: Line[]) {
  const unpaid = lines.filter(({ bill }) => !bill)
  return { total: total(lines, costOf), due: total(unpaid, costOf) }
}

export const roomBill = (world: World, room: Room) =>
  sumsOf(billLines(world, world.storeOf(room.storeId), { rooms: [room] }))
export const roomDue = (world: World, room: Room) => roomBill(world, room).due
