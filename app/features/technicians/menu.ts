import { same, techStates, workStates, type MenuNode, type TechQueueEntry } from '@contract'
import { permitted } from '@/features/boards/operations'

/** What fits a technician's state, in the order of the menu. */
function fitting(
  { status, isCompane, workStatus, companeRoom }: TechQueueEntry,
  handTags: boolean,
): number[] {
  const is = (state: number) => same(status, state)
  const changeRoom = handTags ? 40 : 43
  if (is(techStates.free)) {
    const away = same(workStatus, workStates.offDuty) || same(workStatus, workStates.onLeave)
    return away && !(isCompane && !same(isCompane, 0)) ? [30] : [30, 36]
  }
  if (is(techStates.booked)) return [37, 30]
  if (is(techStates.suspended)) return [35]
  if (!companeRoom) return []
  if (is(techStates.serving)) return [33, 34, 32, 30, 39, changeRoom, 41, 42]
  if (is(techStates.dispatched)) return [30, 32, 38, 39, 42, changeRoom]
  return []
}

/** The operations of a technician: what fits them and is permitted. */
export const techMenu = (tech: TechQueueEntry, handTags: boolean, rights: MenuNode[]) =>
  permitted(fitting(tech, handTags), rights)
