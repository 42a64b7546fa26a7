import { same } from '@contract'
import { pageOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints, storesOf } from '../../endpoints'
import { businessDay, periodOf } from '../../ledger/period'
import { find } from '../../world'
import { businessStatement, detailCombine, handSum } from './figures'
import { clockRanking, salesRankPage } from './rankings'

/** Owners see the figures of their stores. Staff need the right to the real-time figures. */
export const businessEndpoints = endpoints(
  'either',
  {
    'POST /api/reportForm/getBusinessStatement': (params, { world, time, store }) =>
      businessStatement(world, store, periodOf(params, store.setTime), time.now()),
    'POST /api/businessStatistics/getDetailCombine': (params, { world, store }) =>
      detailCombine(world, store, periodOf(params, store.setTime)),
    'GET /api/staffApplet/hand/getTodayHandSum': (_, { world, time, store }) =>
      handSum(world, store, businessDay(time.now(), store.setTime)),
    'GET /api/cicCompany/getByConfig'({ companyId }, context) {
      const [own = refuse('没有该企业的权限')] = storesOf(context).filter((one) =>
        same(one.companyId, companyId),
      )
      const { roomFlow, handFlow, settlement } = find(context.world.companies, own.companyId, '企业')
      return { roomFlow, handFlow, ...settlement }
    },
    'POST /api/staffCommission/getPage': (params, { world, store }) =>
      salesRankPage(world, store, periodOf(params, store.setTime), params),
    'POST /api/homeAppletCommission/getPageStaffStatistics': (params, { world, store }) =>
      pageOf(clockRanking(world, store, periodOf(params, store.setTime)), params),
  },
  { menu: '实时数据' },
)
