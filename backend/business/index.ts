/*
 * Answers requests for a store's figures and staff rankings. Most handlers turn the parameters
 * into a period with `periodOf`, which also takes the store's `setTime`, and pass it to the
 * calculations; today's sum takes its business day from the backend's clock instead.
 * `salesRankPage` cuts its own page, while `clockRanking` returns the whole list, which is paged
 * here.
 */
import { same } from '@contract'
import { pageOf } from '../core/params'
import { refuse } from '../core/refusal'
import { endpoints } from '../endpoints'
import { businessDay, periodOf } from '../ledger/period'
import { businessStatement, detailCombine, handSum } from './figures'
import { clockRanking, salesRankPage } from './rankings'

/** Owners see the books of their stores, of the staff those who may open the real-time figures. */
export const businessEndpoints = endpoints(
  'either',
  {
    'POST /api/reportForm/getBusinessStatement': (params, { world, time, store }) =>
      businessStatement(world, store, periodOf(params, store.setTime), time.now()),
    'POST /api/businessStatistics/getDetailCombine': (params, { world, store }) =>
      detailCombine(world, store, periodOf(params, store.setTime)),
    'GET /api/staffApplet/hand/getTodayHandSum': (_, { world, time, store }) =>
      handSum(world, store, businessDay(time.now(), store.setTime)),
    'GET /api/cicCompany/getByConfig'({ companyId }, { world, store }) {
      // Both must match: naming another existing company is refused just like an unknown one.
      const company = world.companies.find(({ id }) => id === store.companyId && same(id, companyId))
      const { roomFlow, handFlow, settlement } = company ?? refuse('没有该企业的权限')
      // The settlement fields lie flat beside the two flows, not nested.
      return { roomFlow, handFlow, ...settlement }
    },
    'POST /api/staffCommission/getPage': (params, { world, store }) =>
      salesRankPage(world, store, periodOf(params, store.setTime), params),
    'POST /api/homeAppletCommission/getPageStaffStatistics': (params, { world, store }) =>
      pageOf(clockRanking(world, store, periodOf(params, store.setTime)), params),
  },
  { menu: '实时数据' },
)
