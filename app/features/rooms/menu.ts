import { boardOperations, boardOps as op, storeModels, type MenuNode, type RoomTile } from '@contract'
import { hasRight } from '@/common/menu'
import type { BoardOperation } from '@/features/boards/operations'

/** The menu offers the new states themselves in the place of "修改房态". */
export const stateChanges = [
  { id: 3330, name: '改空闲房', state: 0, from: ['2', '3', '4'] },
  { id: 3332, name: '改为脏房', state: 2, from: ['0', '4'] },
  { id: 3334, name: '改维修房', state: 4, from: ['0', '2', '3'] },
]

/** What fits a room's state, in the order of the menu. */
function fitting({ status, isOpen, guestRest }: RoomTile, storeModel: number, longPress: boolean): number[] {
  const handTags = storeModel === storeModels.handTags
  if (status === '0')
    return handTags && !longPress
      ? [op.openRoom, op.dispatch, op.bookRoom, op.changeState]
      : [op.openRoom, op.dispatch, op.consume, op.bookRoom, op.changeState]
  if (['2', '3', '4'].includes(status)) return [op.changeState]
  if (status === '5')
    return longPress
      ? [op.openRoom, op.dispatch, op.cancelRoomBooking, op.changeRoomBooking]
      : [op.openRoom, op.dispatch, op.changeRoomBooking, op.cancelRoomBooking]
  if (!['1', '6'].includes(status)) return []
  if (isOpen !== '0') return handTags ? [op.unlockRoom, op.unlockTags] : [op.unlockRoom]
  const rest = guestRest === 0 ? op.rest : op.endRest
  return [
    op.dispatch,
    op.consume,
    op.callWaiter,
    op.createCall,
    op.handleCalls,
    op.roomDetail,
    op.checkOut,
    op.vacate,
    op.changeRoom,
    rest,
    ...(handTags ? [op.tagsIn, op.tagsOut, op.unlockTags] : []),
  ]
}

/** The operations of a room: what fits it and is permitted. A tap and a long press differ a little. */
export const roomMenu = (room: RoomTile, storeModel: number, rights: MenuNode[], longPress: boolean) =>
  fitting(room, storeModel, longPress)
    .filter((id) => hasRight(rights, id))
    .flatMap((id): BoardOperation[] =>
      id === op.changeState
        ? stateChanges.filter(({ from }) => from.includes(room.status))
        : [{ id, name: boardOperations[id]! }],
    )
