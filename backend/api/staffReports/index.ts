import { reportCodes, type ReportCode } from '@contract'
import { listPageOf } from '../../core/params'
import { endpoints, type OwnerContext, type ParamsOf } from '../../endpoints'
import {
  byCardSales,
  byClocks,
  byCommission,
  byReception,
  bySales,
  rankedStaff,
  type Ranking,
} from './rankings'

type Query = ParamsOf<'POST /api/homeAppletCommission/commissionSummaryPage'>

/** Each ranking has its own report code. The owner needs it in the store that the request names. */
const forReport = (code: ReportCode) => ({ codes: [code], mustNameStore: true })

const pageBy =
  (ranking: Ranking) =>
  (query: Query, { world, store }: OwnerContext) =>
    listPageOf(rankedStaff(world, store, ranking, query), query)

export const staffReportEndpoints = {
  ...endpoints(
    'owner',
    { 'POST /api/homeAppletCommission/commissionSummaryPage': pageBy(byCommission) },
    forReport(reportCodes.commissionRanking),
  ),
  ...endpoints(
    'owner',
    { 'POST /api/homeAppletCommission/staffClockCommissionPage': pageBy(byClocks) },
    forReport(reportCodes.clockRanking),
  ),
  ...endpoints(
    'owner',
    { 'POST /api/homeAppletCommission/staffReceptionPage': pageBy(byReception) },
    forReport(reportCodes.receptionRanking),
  ),
  ...endpoints(
    'owner',
    { 'POST /api/homeAppletCommission/staffSalePage': pageBy(bySales) },
    forReport(reportCodes.salesRanking),
  ),
  ...endpoints(
    'owner',
    { 'POST /api/homeAppletCommission/pushCardPage': pageBy(byCardSales) },
    forReport(reportCodes.cardSalesRanking),
  ),
}
