import { reportCodes, type ReportCode } from '@contract'
import { pageOf } from '../../core/params'
import { endpoints } from '../../endpoints'
import { periodOf } from '../../ledger/period'
import { operationRecords } from './operations'
import { rankedMembers } from './ranking'
import { cardSum, worthDays } from './worth'

const forReport = (...codes: ReportCode[]) => ({ codes, mustNameStore: true })

export const memberReportEndpoints = {
  ...endpoints(
    'owner',
    {
      'POST /api/homeAppleMemberWorth/getMemberWorthList': (query, { world, store, time }) =>
        pageOf(worthDays(world, store, periodOf(query, store.setTime), time.now()), query),
    },
    forReport(reportCodes.cardNetWorth, reportCodes.cardNetWorthTrend),
  ),
  ...endpoints(
    'owner',
    {
      'POST /api/homeAppleMemberCard/pageSum': (query, { world, store, time }) =>
        cardSum(world, store, periodOf(query, store.setTime), time.now()),
    },
    forReport(reportCodes.cardNetWorth),
  ),
  ...endpoints(
    'owner',
    {
      'POST /api/homeAppleMemberUser/getAnalysisPage'(query, context) {
        const { startConsumptionTime: startTime, endConsumptionTime: endTime } = query
        const period = periodOf({ startTime, endTime }, context.store.setTime)
        return pageOf(rankedMembers(context, period, query.orderName), query)
      },
    },
    forReport(reportCodes.memberRanking),
  ),
  ...endpoints(
    'owner',
    {
      'POST /api/homeAppleMemberCard/memberChangePage': (query, context) =>
        pageOf(operationRecords(context, periodOf(query, context.store.setTime), query), query),
    },
    forReport(reportCodes.businessStatistics),
  ),
}
