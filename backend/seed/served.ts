import { clockTypes, workStates } from '@contract'
import { MINUTE } from '../core/time'
import type { Line } from '../ledger/records'
import { find, ofStore, type Store, type World } from '../world'
import { groupOf } from '../world/derive'

/**
 * The performer and the times of a service that ended at this moment. It gets one of the technicians who are on leave
 * today: other past guests never get them, so nobody serves two at a time. `second` takes another one, if the first is
 * busy.
 */
export function servedBefore(world: World, store: Store, itemId: number, endedAt: number, second = false) {
  const seats = groupOf(world, itemId)!.seats
  const able = ofStore(world.staff, store).filter(
    ({ id, workStatus }) => workStatus === workStates.onLeave && seats.includes(id),
  )
  const startedAt = endedAt - find(world.items, itemId, '项目').minutes * MINUTE
  return {
    staffId: able.at(second ? -1 : 0)!.id,
    clockType: clockTypes.rotation,
    createdAt: startedAt,
    startedAt,
    endedAt,
    first: true,
  } satisfies Partial<Line>
}
