/*
 * Holds the requests with which an owner administers stores: reading unusual operations, sharing
 * data, closing a store, clearing its data and switching its mode. They are grouped by the report
 * code they need, and each group has that code checked before its handlers run. Clearing, and
 * working a data share into the past, go through a job whose id the owner then uses to follow the
 * progress.
 */
import { CLEAR_MEMBER_FLOWS, reportCodes, same, storeModes, type Id } from '@contract'
import { listOf, textOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints, requireReportCode, type OwnerContext } from '../../endpoints'
import { showTechniciansAnew } from '../changes'
import { clearDays, daysToClear } from '../../rules/storeAdmin'
import { abnormalRecords } from './abnormal'
import { historyProgress, rolesOf, saveShare, shareOf } from './dataShare'
import { jobFor, progressOf, startJob } from './jobs'

/** Checks that a request names exactly one store, because what it does can't be undone. */
function checkOneStore({ storeId }: { storeId?: unknown }, { store }: OwnerContext) {
  // A list such as "11,12" equals no single id and is refused here.
  if (!same(storeId, store.id)) refuse('请选择一家门店')
}

const { closeStore, clearData, sensitiveLog, dataShare } = reportCodes
const forStoreWith = (code: (typeof reportCodes)[keyof typeof reportCodes]) => ({
  codes: [code],
  mustNameStore: true,
})

export const storeAdminEndpoints = {
  ...endpoints(
    'owner',
    {
      'POST /api/homeAppleMemberCard/pageRecord': (params, context) => abnormalRecords(context, params),
    },
    forStoreWith(sensitiveLog),
  ),

  ...endpoints(
    'owner',
    {
      'GET /api/homeAppletUser/getDataRatio': (_, context) => shareOf(context),
      'GET /api/homeAppletUser/getStoreRoleAccess': (_, context) => rolesOf(context),
      'POST /api/homeAppletUser/updateDataRatio'(params, context) {
        checkOneStore(params, context)
        return saveShare(context, params)
      },
    },
    forStoreWith(dataShare),
  ),

  ...endpoints(
    'owner',
    {
      'POST /api/homeAppletStoreManage/closeStore'(params, context) {
        checkOneStore(params, context)
        if (!same(params.type, 0)) refuse('参数有误')
        // Every later request of its staff is refused for this reason, which also ends their login.
        context.store.isOpen = false
        context.live.cut(context.store.id)
      },
    },
    forStoreWith(closeStore),
  ),

  ...endpoints(
    'owner',
    {
      'POST /api/homeAppletStoreManage/clearStoreData'(params, context) {
        checkOneStore(params, context)
        const { billData, startTime, endTime } = params
        // The days are worked out before the job starts, so wrong dates are refused without
        // leaving a job behind.
        const days = daysToClear(context.store, startTime, endTime)
        const histories = same(billData, CLEAR_MEMBER_FLOWS)
        // Leaving `billData` out is valid and keeps the members' histories. Any value other than
        // the one constant is refused, not ignored.
        if (!histories && billData != null) refuse('参数有误')
        // `startJob` runs this function at once, unless the job is set to fail; the progress is
        // merely reckoned from the clock. The technicians are shown anew after the clearing, so
        // that they reflect what is left.
        return startJob(context, 'clearing', () => {
          clearDays(context, days, histories)
          showTechniciansAnew(context, context.store)
        })
      },
    },
    forStoreWith(clearData),
  ),

  // These requests don't name their store as `storeId`, so each handler checks the code itself.
  ...endpoints('owner', {
    'GET /api/homeAppletUser/getProgressBar/:subject': ({ subject }, context) =>
      historyProgress(context, subject),
    'GET /api/saas/store/getClearLog/:jobId': ({ jobId }, context) => ({
      schedule: progressOf(context, jobFor(context, 'clearing', textOf(jobId))),
    }),
    'POST /api/homeAppletStoreManage/storeToDemo'({ storeId, flag }, context) {
      const mode = Object.values(storeModes).find((one) => same(one, flag)) ?? refuse('参数有误')
      // The empty list asks for no particular code, only for access to each store.
      const stores = listOf(storeId).map((id: Id) => requireReportCode(context, id, []))
      if (!stores.length) refuse('请选择门店')
      // All stores are checked before the first one is changed, so one refusal leaves every mode
      // as it was.
      for (const { name, isSync } of stores) if (!isSync) refuse(`${name}不能切换版本`)
      for (const store of stores) store.mode = mode
    },
  }),
}
