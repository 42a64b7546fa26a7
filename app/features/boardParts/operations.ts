import { boardOps as op, type MenuNode } from '@contract'
import { nodesFor } from '@/common/menu'
import type { OperationName } from '@/components/operationLooks'

/** An operation as menus offer it. */
export interface MenuOperation {
  id: number
  name: OperationName
}

/** The operations listed under "常用"; the others are listed under "操作". */
const frequent: number[] = [
  op.openRoom,
  op.dispatch,
  op.checkOut,
  op.vacate,
  op.consume,
  op.roomDetail,
  op.callWaiter,
  op.createCall,
  op.backClock,
  op.endClock,
  op.cancelBooking,
  op.reportClock,
  op.replaceTechnician,
  op.addClock,
  op.changeItem,
  op.bookRoom,
  op.changeRoomBooking,
  op.cancelRoomBooking,
  op.bindRoomCard,
]

/**
 * The operations that the user may use, in the given order. `rights` are the children of one top node of the permission
 * menu. It can hold a right twice: its operation then comes twice.
 */
export const permitted = <Op extends number>(
  ids: Op[],
  rights: MenuNode[],
  nameOf: (id: Op) => OperationName,
): MenuOperation[] => ids.flatMap((id) => nodesFor(rights, id).map(() => ({ id, name: nameOf(id) })))

/** The two sections of an operation menu, without empty ones. */
export const sections = (operations: MenuOperation[]) =>
  [
    { title: '常用', operations: operations.filter(({ id }) => frequent.includes(id)) },
    { title: '操作', operations: operations.filter(({ id }) => !frequent.includes(id)) },
  ].filter((section) => section.operations.length)
