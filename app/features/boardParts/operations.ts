import { boardOperations, boardOps as op, type BoardOp, type MenuNode } from '@contract'
import { nodesFor } from '@/common/menu'
import type { OperationName } from '@/components/operationLooks'

export interface BoardOperation {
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

/** The operations that the user may use, in the given order. `rights` are the children of the menu "房态技师". */
export const permitted = (ids: BoardOp[], rights: MenuNode[]): BoardOperation[] =>
  ids.flatMap((id) => nodesFor(rights, id).map(() => ({ id, name: boardOperations[id] })))

/** The two sections of an operation menu, without empty ones. */
export const sections = (operations: BoardOperation[]) =>
  [
    { title: '常用', operations: operations.filter(({ id }) => frequent.includes(id)) },
    { title: '操作', operations: operations.filter(({ id }) => !frequent.includes(id)) },
  ].filter((section) => section.operations.length)
