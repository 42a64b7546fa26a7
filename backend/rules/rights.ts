import { boardOps, clockOps, handOps } from '@contract'
import { refuse } from '../core/refusal'
import type { Right, Staff, Store } from '../world'
import { menuFor, standsFor } from '../world/menu'
import { isTile, offersFor } from '../world/workbench'

/** The right to one of `handOps`. */
export const tagRight = (operation: number): Right => ({ menu: '手牌管理', child: operation })
/** Tags are moved from the room board as well as from their own pages. */
export const enteringRooms = [boardOps.tagsIn, tagRight(handOps.enterRoom)]
export const leavingRooms = [boardOps.tagsOut, tagRight(handOps.leaveRoom)]

/** The right to one of `clockOps`. It covers only the person's own clock. */
export const ownClockRight = (operation: number): Right => ({ menu: '排钟信息', child: operation })
/** By an operation of the boards, the one of a person's own clock that does the same. */
const onOwnClock = new Map<Right, number>([
  [boardOps.backClock, clockOps.giveBack],
  [boardOps.endClock, clockOps.end],
  [boardOps.endAndSuspend, clockOps.endAndSuspend],
  [boardOps.endSuspension, clockOps.endSuspension],
  [boardOps.suspend, clockOps.suspend],
  [boardOps.cancelBooking, clockOps.cancelBooking],
  [boardOps.reportClock, clockOps.report],
  [boardOps.replaceTechnician, clockOps.replaceTechnician],
  [boardOps.moveTag, clockOps.moveTag],
  [boardOps.addClock, clockOps.add],
  [boardOps.changeItem, clockOps.changeItem],
  [boardOps.moveTechnician, clockOps.moveTechnician],
])

/** Who makes the request. Without `staff` it is an owner, who may do everything in their stores. */
interface Asking {
  staff?: Staff
  store: Store
}

/** True if somebody has any of these rights. */
export function may({ staff, store }: Asking, ...rights: Right[]): boolean {
  if (!staff) return true
  const menu = menuFor(staff, store)
  const tiles = offersFor(staff, store).groups.flatMap((group) => group.tiles)
  return rights.some(
    (right) =>
      tiles.some(({ id }) => isTile(right, id)) ||
      menu.some((top) => standsFor(right, top) || top.children?.some((node) => standsFor(right, top, node))),
  )
}

/**
 * Refuses the request if the person has none of these rights. If it is about a technician's own clock or place in the
 * queue, the rights of the own clock's menu are enough for them.
 */
export function requireRight(asking: Asking, rights: Right | Right[], technicianId?: number) {
  const named = [rights].flat()
  const own = technicianId === asking.staff?.id ? named.flatMap((right) => onOwnClock.get(right) ?? []) : []
  if (!may(asking, ...named, ...own.map(ownClockRight))) refuse('没有权限')
}
