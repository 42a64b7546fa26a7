import { JOB_FAILED, reportCodes, type ReportCode } from '@contract'
import { refuse } from '../../core/refusal'
import { requireReportCode, type Command, type OwnerContext } from '../../endpoints'
import type { StoreJob } from '../../world'

const DURATION = 5000
const FAILS_AT = 60

/**
 * By a job's kind, the report code that both starting and following it needs, the first letter of its ids, and its
 * messages.
 */
const kinds: Record<StoreJob['kind'], { code: ReportCode; letter: string; busy: string; failed: string }> = {
  clearing: {
    code: reportCodes.clearData,
    letter: 'C',
    busy: '该门店正在清除数据，请稍后再试',
    failed: '清除数据失败，数据没有变化',
  },
  history: {
    code: reportCodes.dataShare,
    letter: 'H',
    busy: '该门店正在处理历史数据，请稍后再试',
    failed: '历史数据处理失败，设置没有变化',
  },
}

/** How much of a job is done, in per cent. */
function doneOf({ startedAt, fails }: StoreJob, now: number) {
  const done = Math.min(100, Math.floor(((now - startedAt) / DURATION) * 100))
  return fails ? Math.min(done, FAILS_AT) : done
}

const isRunning = (job: StoreJob, now: number) => doneOf(job, now) < (job.fails ? FAILS_AT : 100)

/** Refuses a second job of the same kind while one is running in the store. */
export function checkNoJob({ world, time, store }: OwnerContext, kind: StoreJob['kind']) {
  const isBusy = (job: StoreJob) =>
    job.storeId === store.id && job.kind === kind && isRunning(job, time.now())
  if (world.storeJobs.some(isBusy)) refuse(kinds[kind].busy)
}

/** Starts a job and returns its id. The id begins with a letter, so that it can't be taken for a store's. */
export function startJob(context: OwnerContext, kind: StoreJob['kind'], work: () => void): string {
  const { world, time, store } = context
  checkNoJob(context, kind)
  const id = `${kinds[kind].letter}${world.newId()}`
  const fails = world.nextJobFails
  world.nextJobFails = false
  if (!fails) work()
  world.storeJobs.push({ id, storeId: store.id, kind, startedAt: time.now(), fails, read: false })
  return id
}

/** A job's progress in per cent. Refuses with an error code of its own if the job has failed. */
export function progressOf({ time }: OwnerContext, job: StoreJob): number {
  if (job.fails && !isRunning(job, time.now())) refuse(kinds[job.kind].failed, JOB_FAILED)
  return doneOf(job, time.now())
}

export function jobFor(context: OwnerContext, kind: StoreJob['kind'], id: string): StoreJob {
  const job =
    context.world.storeJobs.find((one) => one.kind === kind && one.id === id) ?? refuse('任务不存在')
  requireReportCode(context, job.storeId, [kinds[kind].code])
  return job
}

/** The latest job of a store, unless it has failed or its owner has already seen that it is done. */
export function latestJob({ world, time }: OwnerContext, kind: StoreJob['kind'], storeId: number) {
  const job = world.storeJobs.findLast((one) => one.kind === kind && one.storeId === storeId)
  return job && !job.read && (!job.fails || isRunning(job, time.now())) ? job : undefined
}

export const jobCommand: Command = {
  usage: 'fail  让下一次清除数据或历史数据处理失败',
  run({ world }, [word]) {
    if (word !== 'fail') refuse('例如 job fail')
    world.nextJobFails = true
  },
}
