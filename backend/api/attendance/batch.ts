import { punchJobCodes, punchOutcomes, punchTypes, same, type ClockInResult } from '@contract'
import { Refusal, refuse } from '../../core/refusal'
import type { StaffContext } from '../../endpoints'
import { punchIn, punchOut } from '../../rules/duty'
import type { Floor } from '../../rules/floor'
import { findIn, type Staff } from '../../world'

/** How long a job takes until it has reported all of its punches. */
const JOB_TAKES = 2000

/** Punches for one person. A refusal becomes their outcome, so that the others go on. */
function punchFor(floor: Floor, staff: Staff, type: number): ClockInResult['list'][number] {
  const outcome = (state: number, desc = '') => ({ state, staffNo: staff.cardNo, desc })
  try {
    const { queuesAt } = type === punchTypes.in ? punchIn(floor, staff) : punchOut(floor, staff)
    if (!queuesAt) return outcome(punchOutcomes.done)
    return outcome(punchOutcomes.noted, `已上班，${floor.time.text(queuesAt).slice(11, 16)}开始排钟`)
  } catch (error) {
    if (error instanceof Refusal) return outcome(punchOutcomes.refused, error.message)
    throw error
  }
}

/**
 * Punches others in or out. It never begins or ends a break, so that a batch that is sent twice does no harm. Returns
 * the key by which its progress can be asked for.
 */
export function startBatch(floor: Floor, staffIds: string[], type: number) {
  const { world, store, time } = floor
  if (!staffIds.length) refuse('请选择员工')
  const chosen = staffIds.map((id) => findIn(world.staff, store, id, '员工'))
  const outcomes = chosen.map((staff) => punchFor(floor, staff, type))
  const id = world.newId()
  world.punchJobs.push({ id, staffId: floor.staff.id, startedAt: time.now(), outcomes })
  return String(id)
}

export function batchProgress({ world, time, staff }: StaffContext, key: unknown): ClockInResult {
  const { startedAt, outcomes } =
    world.punchJobs.find((job) => same(job.id, key) && job.staffId === staff.id) ??
    refuse('任务已结束', punchJobCodes.ended)
  const share = Math.min(1, (time.now() - startedAt) / JOB_TAKES)
  const reported = Math.floor(share * outcomes.length)
  return {
    percent: Math.floor(share * 100),
    list: outcomes.map((one, i) => (i < reported ? one : { ...one, state: punchOutcomes.notDone, desc: '' })),
  }
}
