import {
  boardOperations,
  boardOps as op,
  hasGuests,
  roomStates,
  same,
  storeModels,
  type BoardOp,
  type MenuNode,
} from '@contract'
import { includesRight } from '@/common/menu'
import type { MenuOperation } from '@/features/boardParts/operations'
import type { KnownRoom } from './operations'

/** Where the user asks for a room's operations: with a tap or a long press on its tile, or on the room's own page. */
export type Way = 'tap' | 'press' | 'page'

type Facts = Pick<KnownRoom, 'status' | 'isOpen' | 'guestRest'>

const { free, occupied, toClean, cleaning, repair, reserved } = roomStates
const isIn = ({ status }: Facts, ...states: number[]) => states.some((state) => same(status, state))

export const TO_FREE = 3330
/** Instead of "修改房态", the menu lists the new states themselves. `from` are the states that allow the change. */
export const stateChanges: (MenuOperation & { state: number; from: number[] })[] = [
  { id: TO_FREE, name: '改空闲房', state: free, from: [toClean, cleaning, repair] },
  { id: 3332, name: '改为脏房', state: toClean, from: [free, repair] },
  { id: 3334, name: '改维修房', state: repair, from: [free, toClean, cleaning] },
]

/** The operations that fit a room's state, in the order of the menu. */
function fitting(room: Facts, storeModel: number, way: Way): BoardOp[] {
  const handTags = storeModel === storeModels.handTags
  if (isIn(room, free))
    return handTags && way !== 'press'
      ? [op.openRoom, op.dispatch, op.bookRoom, op.changeState]
      : [op.openRoom, op.dispatch, op.consume, op.bookRoom, op.changeState]
  if (isIn(room, toClean, cleaning, repair)) return [op.changeState]
  if (isIn(room, reserved))
    return way !== 'tap'
      ? [op.openRoom, op.dispatch, op.cancelRoomBooking, op.changeRoomBooking]
      : [op.openRoom, op.dispatch, op.changeRoomBooking, op.cancelRoomBooking]
  if (!hasGuests(room)) return []
  if (room.isOpen !== '0') return handTags ? [op.unlockRoom, op.unlockTags] : [op.unlockRoom]
  // Only a 0 says that the guests aren't resting.
  const rest = same(room.guestRest, 0) ? op.rest : op.endRest
  const takesCards = isIn(room, occupied) && storeModel === storeModels.roomCards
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
    .flatMap((id): MenuOperation[] =>
      id === op.changeState
        ? stateChanges.filter(({ from }) => isIn(room, ...from))
        : [{ id, name: boardOperations[id] }],
    )
