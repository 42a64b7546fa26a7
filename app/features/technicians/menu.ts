import {
  boardOperations,
  boardOps as op,
  same,
  techStates,
  workStates,
  type BoardOp,
  type MenuNode,
  type TechQueueEntry,
} from '@contract'
import { permitted } from '@/features/boardParts/operations'

/** The operations that fit a technician's state, in the order of the menu. */
function operationsThatFit(
  { status, isCompane, workStatus, companeRoom }: TechQueueEntry,
  handTags: boolean,
): BoardOp[] {
  const is = (state: number) => same(status, state)
  const changeRoom = handTags ? op.moveTag : op.moveTechnician
  if (is(techStates.free)) {
    const isAway = same(workStatus, workStates.offDuty) || same(workStatus, workStates.onLeave)
    const isInRotation = !!isCompane && !same(isCompane, 0)
    return isAway && !isInRotation ? [op.bookTechnician] : [op.bookTechnician, op.suspend]
  }
  if (is(techStates.booked)) return [op.cancelBooking, op.bookTechnician]
  if (is(techStates.suspended)) return [op.endSuspension]
  if (!companeRoom) return []
  if (is(techStates.serving))
    return [
      op.endClock,
      op.endAndSuspend,
      op.backClock,
      op.bookTechnician,
      op.replaceTechnician,
      changeRoom,
      op.addClock,
      op.changeItem,
    ]
  if (is(techStates.dispatched))
    return [op.bookTechnician, op.backClock, op.reportClock, op.replaceTechnician, op.changeItem, changeRoom]
  return []
}

/** Of the operations that fit a technician's state, those that the user may use. */
export const techMenu = (tech: TechQueueEntry, handTags: boolean, rights: MenuNode[]) =>
  permitted(operationsThatFit(tech, handTags), rights, (id) => boardOperations[id])
