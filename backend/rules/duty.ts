import { workStates } from '@contract'
import { refuse } from '../core/refusal'
import { ofStore, type Staff, type Stay, type WorkShift } from '../world'
import { momentIn, presentShift, presentStay, shiftOf, workDateOf } from '../world/attendance'
import { clockOf, turnOf } from '../world/derive'
import type { Floor } from './floor'
import { groupsWith, moveSeat } from './queues'

const { onDuty, offDuty, onLeave, onBreak } = workStates

/** These rules are about the staff member they are given, not about whoever makes the request. */
type DutyFloor = Omit<Floor, 'staff'>

/** Returns the stay of somebody who has punched in and not yet out. */
function openStay({ world, time }: DutyFloor, staff: Staff) {
  const stay = presentStay(world, staff, time.now())
  return stay?.endedAt ? undefined : stay
}

/** Puts a technician into the rotation, at the tail of all their queues. */
function joinQueues(floor: DutyFloor, stay: Stay) {
  stay.queuesAt = undefined
  Object.assign(turnOf(floor.world, stay.staffId)!, { inRotation: true, awayFrom: [] })
  for (const group of groupsWith(floor, stay.staffId)) moveSeat(floor, group, stay.staffId, Infinity)
}

/** Begins work. A technician joins the queue at `queuesAt`, or at once if that has passed. */
function startWork(floor: DutyFloor, staff: Staff, stay: Stay, queuesAt: number) {
  staff.workStatus = onDuty
  if (!turnOf(floor.world, staff.id)) return
  floor.changed.technicians.add(staff.id)
  if (queuesAt > floor.time.now()) stay.queuesAt = queuesAt
  else joinQueues(floor, stay)
}

/** Stops work for a break or for the day. Refuses it while the person has a clock. */
function stopWork({ world, changed }: DutyFloor, staff: Staff, stay: Stay, workStatus: number) {
  if (clockOf(world, staff.id)) refuse('还在钟上，请先下钟')
  staff.workStatus = workStatus
  stay.queuesAt = undefined
  const turn = turnOf(world, staff.id)
  if (!turn) return
  turn.inRotation = false
  if (workStatus === offDuty) turn.suspendedAt = undefined
  changed.technicians.add(staff.id)
}

/** Somebody comes to work. If they had already left, another stay in the same shift begins. */
export function punchIn(floor: DutyFloor, staff: Staff): Stay {
  const { world } = floor
  const now = floor.time.now()
  if (openStay(floor, staff)) refuse(staff.workStatus === onBreak ? '正在中休' : '已在上班中')
  if (staff.workStatus === onLeave && now < (staff.leaveUntil ?? Infinity)) refuse('请假中，不能打卡')
  const { date, shift = refuse('今日无班次') } = presentShift(world, staff, now)
  const turn = turnOf(world, staff.id)
  // A suspension ends with the stay in which it began.
  if (turn) turn.suspendedAt = undefined
  const stay: Stay = { staffId: staff.id, shiftId: shift.id, date, starts: [now] }
  world.stays.push(stay)
  Object.assign(staff, { shift: shift.name, workStatusType: undefined, leaveUntil: undefined })
  startWork(floor, staff, stay, shift.queuesOnPunch ? now : momentIn(shift, date, shift.onTime))
  return stay
}

export function punchOut(floor: DutyFloor, staff: Staff): Stay {
  const stay = openStay(floor, staff) ?? refuse('不在上班中')
  stopWork(floor, staff, stay, offDuty)
  stay.endedAt = floor.time.now()
  return stay
}

/** True while the shift's break lasts. */
const isBreakTime = (shift: WorkShift, { date }: Stay, now: number) =>
  !!shift.rest && now >= momentIn(shift, date, shift.rest.from) && now < momentIn(shift, date, shift.rest.to)

/**
 * Does the next step of a person's own day: punch in, begin the break once its time has come, return from it. At any
 * other time the punch is added as one more start time.
 */
export function punchNext(floor: DutyFloor, staff: Staff) {
  const stay = openStay(floor, staff)
  if (!stay) return void punchIn(floor, staff)
  const now = floor.time.now()
  const shift = shiftOf(floor.world, stay)
  const { rest } = shift
  if (rest && staff.workStatus === onBreak) {
    stay.restTo = now
    startWork(floor, staff, stay, rest.queuesOnPunch ? now : momentIn(shift, stay.date, rest.to))
  } else if (rest && !stay.restFrom && isBreakTime(shift, stay, now)) {
    stopWork(floor, staff, stay, onBreak)
    stay.restFrom = now
  } else stay.starts.push(now)
}

/**
 * Ends the stays of people who forgot to punch out last night; when they left isn't known. Somebody who still has a
 * clock stays.
 */
export function endForgottenStays(floor: DutyFloor) {
  const { world, store, time, changed } = floor
  const today = workDateOf(time.now())
  for (const staff of ofStore(world.staff, store)) {
    const stay = world.stays.findLast((one) => one.staffId === staff.id)
    if (!stay || stay.endedAt || stay.isForgotten || stay.date >= today || clockOf(world, staff.id)) continue
    Object.assign(stay, { isForgotten: true, queuesAt: undefined })
    staff.workStatus = offDuty
    const turn = turnOf(world, staff.id)
    if (!turn) continue
    Object.assign(turn, { inRotation: false, suspendedAt: undefined })
    changed.technicians.add(staff.id)
  }
}

/**
 * Technicians who were waiting for their shift to begin or their break to end join the queue, in the order of their
 * punches.
 */
export function queueWhoIsDue(floor: DutyFloor) {
  const { world, store, time } = floor
  const own = new Set(ofStore(world.staff, store).map(({ id }) => id))
  const punchedAt = (stay: Stay) => stay.restTo ?? stay.starts[0]!
  const due = world.stays.filter(
    ({ staffId, queuesAt }) => queuesAt && queuesAt <= time.now() && own.has(staffId),
  )
  for (const stay of due.sort((a, b) => punchedAt(a) - punchedAt(b))) joinQueues(floor, stay)
}
