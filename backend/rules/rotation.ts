import { bookingStates, queuePlaces, same, techStates } from '@contract'
import { refuse } from '../core/refusal'
import type { ServiceClock } from '../world'
import { bookingOf, technicianState, turnOf } from '../world/derive'
import { endClock } from './clocks'
import type { Floor } from './floor'
import { groupsWith, moveSeat } from './queues'

/** Takes a free technician out of the rotation until they return. */
export function suspend({ world, time, changed }: Floor, staffId: number) {
  const turn = turnOf(world, staffId) ?? refuse('技师不在排钟分组中')
  const state = technicianState(world, staffId, time.now())
  if (state === techStates.suspended) refuse('技师已停牌')
  if (state !== techStates.free) refuse('技师不是空闲状态，不能停牌')
  turn.suspendedAt = time.now()
  changed.technicians.add(staffId)
}

export function endAndSuspend(floor: Floor, clock: ServiceClock) {
  endClock(floor, clock)
  const turn = turnOf(floor.world, clock.staffId)
  if (turn) turn.suspendedAt = floor.time.now()
}

interface Return {
  groupIds: unknown[]
  /** See `queuePlaces`. */
  position: number
  /** Rotations that have passed. */
  passed: number
}

/** A suspended technician returns to some or all of their queues. */
export function returnToQueue(floor: Floor, staffId: number, { groupIds, position, passed }: Return) {
  const turn = turnOf(floor.world, staffId)
  if (!turn?.suspendedAt) return refuse('技师没有停牌')
  const own = groupsWith(floor, staffId)
  const chosen = own.filter((group) => groupIds.some((id) => same(id, group.id)))
  if (!chosen.length || chosen.length !== groupIds.length) refuse('请选择技师的排钟分组')
  if (!Object.values<number>(queuePlaces).includes(position) || !(passed >= 0)) refuse('参数有误')
  turn.suspendedAt = undefined
  turn.passed += passed
  turn.awayFrom = own.filter((group) => !chosen.includes(group)).map(({ id }) => id)
  if (position !== queuePlaces.former)
    for (const group of chosen) moveSeat(floor, group, staffId, position === queuePlaces.head ? 0 : Infinity)
  floor.changed.technicians.add(staffId)
}

/** Takes a technician off the booking that holds them. A booking without any technician is cancelled. */
export function cancelBookingOf({ world, time, changed }: Floor, staffId: number) {
  const booking = bookingOf(world, staffId, time.now()) ?? refuse('技师没有预约')
  booking.staffIds = booking.staffIds.filter((id) => id !== staffId)
  if (!booking.staffIds.length) booking.status = bookingStates.cancelled
  changed.technicians.add(staffId)
}
