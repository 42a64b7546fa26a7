import { boardOperations, boardOps as op, storeModels, type BoardOp, type MenuNode } from '@contract'
import { includesRight } from '@/common/menu'
import type { BoardOperation } from '@/features/boards/operations'
import type { KnownRoom } from './operations'

/** Where the user asks for a room's operations: with a tap or a long press on its tile, or on the room's own page. */
export type Way = 'tap' | 'press' | 'page'

type Facts = Pick<KnownRoom, 'status' | 'isOpen' | 'guestRest'>

export const TO_FREE = 3330
/** Instead of "修改房态", the menu lists the new states themselves. `from` are the states that allow the change. */
export const stateChanges: (BoardOperation & { state: number; from: string[] })[] = [
  { id: TO_FREE, name: '改空闲房', state: 0, from: ['2', '3', '4'] },
  { id: 3332, name: '改为脏房', state: 2, from: ['0', '4'] },
  { id: 3334, name: '改维修房', state: 4, from: ['0', '2', '3'] },
]

/** The operations that fit a room's state, in the order of the menu. */
function fitting({ status, isOpen, guestRest }: Facts, storeModel: number, way: Way): BoardOp[] {
  const handTags = storeModel === storeModels.handTags
  if (status === '0')
    return handTags && way !== 'press'
      ? [op.openRoom, op.dispatch, op.bookRoom, op.changeState]
      : [op.openRoom, op.dispatch, op.consume, op.bookRoom, op.changeState]
  if (['2', '3', '4'].includes(status)) return [op.changeState]
  if (status === '5')
    return way !== 'tap'
      ? [op.openRoom, op.dispatch, op.cancelRoomBooking, op.changeRoomBooking]
      : [op.openRoom, op.dispatch, op.changeRoomBooking, op.cancelRoomBooking]
  if (!['1', '6'].includes(status)) return []
  if (isOpen !== '0') return handTags ? [op.unlockRoom, op.unlockTags] : [op.unlockRoom]
  const rest = guestRest === 0 ? op.rest : op.endRest
  const takesCards = status === '1' && storeModel === storeModels.roomCards
  const pagesOwn = takesCards ? [op.bindRoomCard, op.remark] : [op.remark]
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
    ...(way === 'page' ? pagesOwn : []),
  ]
}

/** The operations that fit a room's state and that the user may use. They differ slightly with `way`. */
export const roomMenu = (room: Facts, storeModel: number, rights: MenuNode[], way: Way) =>
  fitting(room, storeModel, way)
    .filter((id) => includesRight(rights, id))
    .flatMap((id): BoardOperation[] =>
      id === op.changeState
        ? stateChanges.filter(({ from }) => from.includes(room.status))
        : [{ id, name: boardOperations[id] }],
    )
