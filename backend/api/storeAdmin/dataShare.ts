import {
  reportCodes,
  same,
  staffTypes,
  type DataRatioSetting,
  type DataRatioUser,
  type HistoryProgress,
  type RoleAccess,
} from '@contract'
import { recordsOf, textOf, wholeOf, type Received } from '../../core/params'
import { refuse } from '../../core/refusal'
import { requireReportCode, type OwnerContext } from '../../endpoints'
import { findIn, ofStore, type Staff, type StoreJob } from '../../world'
import { checkNoJob, jobFor, latestJob, progressOf, startJob } from './jobs'

/* The demo keeps a store's data share and returns it. It hides no bill. */

const roles = [
  { roleId: String(staffTypes.manager), roleName: '店长' },
  { roleId: String(staffTypes.technician), roleName: '技师' },
  { roleId: String(staffTypes.waiter), roleName: '服务员' },
  { roleId: String(staffTypes.cashier), roleName: '收银员' },
]

/** The roles of a store with the people in them. Somebody who stands in for another role is in both. */
export const rolesOf = ({ world, store }: OwnerContext): RoleAccess[] =>
  roles.map(({ roleId, roleName }) => ({
    roleId,
    roleName,
    userList: ofStore(world.staff, store)
      .filter(({ staffType, standsInFor }) => same(staffType, roleId) || same(standsInFor, roleId))
      .map(({ id, name, phone }) => ({ userId: id, userName: name, loginMobile: phone || null })),
  }))

const accountOf = ({ id, name, phone }: Staff): DataRatioUser => ({
  userId: id,
  userName: name,
  userPhone: phone,
})

export function shareOf({ world, store }: OwnerContext): DataRatioSetting | null {
  const share = world.dataShares.find(({ storeId }) => storeId === store.id)
  if (!share) return null
  const people = ofStore(world.staff, store).filter(({ id }) => share.staffIds.includes(id))
  return { ratio: share.ratio, dataRatioUserList: people.map(accountOf) }
}

type Sent = Received<{ ratio: number; dataRatioUserList: DataRatioUser[]; handleHistory: boolean }>

/** Saves the share. Returns the id of the job that applies it to the past, if that was asked for. */
export function saveShare(context: OwnerContext, sent: Sent): string | null {
  const { world, store } = context
  checkNoJob(context, 'history')
  const ratio = wholeOf(sent.ratio)
  if (!(ratio >= 1 && ratio <= 100)) refuse('数据占比应为1到100')
  const people = recordsOf(sent.dataRatioUserList as { userId?: unknown }[] | undefined)
  const staffIds = people.map(({ userId }) => findIn(world.staff, store, userId, '授权账号').id)

  function save() {
    const others = world.dataShares.filter(({ storeId }) => storeId !== store.id)
    world.dataShares = [...others, { storeId: store.id, ratio, staffIds }]
  }
  if (sent.handleHistory === true) return startJob(context, 'history', save)
  save()
  return null
}

function progress(context: OwnerContext, job: StoreJob): HistoryProgress {
  const { world, time } = context
  return {
    storeId: job.storeId,
    storeName: world.storeOf(job.storeId).name,
    date: time.text(job.startedAt).slice(0, 16),
    schedule: progressOf(context, job),
    logNo: job.id,
  }
}

/**
 * Returns a job's progress. The path ends in a job's id, or in a store's id, perhaps followed by "read": see the
 * contract.
 */
export function historyProgress(context: OwnerContext, sent: unknown): HistoryProgress | null {
  const [, digits, read] = /^(\d+)(read)?$/.exec(textOf(sent)) ?? []
  if (!digits) return progress(context, jobFor(context, 'history', textOf(sent)))
  const { id } = requireReportCode(context, digits, [reportCodes.dataShare])
  const job = latestJob(context, 'history', id)
  if (!job) return null
  const state = progress(context, job)
  if (!read) return state
  if (!same(state.schedule, 100)) refuse('历史数据还在处理中')
  job.read = true
  return null
}
