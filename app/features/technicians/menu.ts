import {
  boardOps as op,
  same,
  techStates,
  workStates,
  type BoardOp,
  type MenuNode,
  type TechQueueEntry,
} from '@contract'
import { permitted } from '@/features/boardParts/operations'

/** What fits a technician's state, in the order of the menu. */
function fitting(
  { status, isCompane, workStatus, companeRoom }: TechQueueEntry,
  handTags: boolean,
): BoardOp[] {
  const is = (state: number) => same(status, state)
  const changeRoom = handTags ? op.moveTag : op.moveTechnician
  if (is(techStates.free)) {
    const away = same(workStatus, workStates.offDuty) || same(workStatus, workStates.onLeave)
    return away && !(isCompane && !same(isCompane, 0)) ? [op.bookTechnician] : [op.bookTechnician, op.suspend]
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

/** The operations of a technician: what fits them and is permitted. */
export const techMenu = (tech: TechQueueEntry, handTags: boolean, rights: MenuNode[]) =>
  permitted(fitting(tech, handTags), rights)
