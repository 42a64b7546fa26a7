import { reportCodes, same, type ReportCode } from '@contract'
import { salesRankPage } from '../business/rankings'
import { pageOf } from '../../core/params'
import { endpoints, type EitherContext } from '../../endpoints'
import { periodOf, type Period } from '../../ledger/period'
import type { Store, World } from '../../world'
import {
  cardChangeSums,
  chainTypes,
  couponSums,
  operationSums,
  pendingGifts,
  pointsSums,
  scopeIn,
  type Asked,
} from './cardChanges'
import { cardSaleBills, cardSaleSummary } from './cardSales'
import { itemClockRows, itemClockTotals, staffClockRows, staffClockTotals } from './clocks'
import { dayRows } from './days'
import { businessDetail, staffCommissions } from './detail'
import { groupBuyTypes, hourlyGuests } from './guests'
import { salesTables } from './sales'
import { crossStoreSum } from './settlement'

type Query = Parameters<typeof periodOf>[0]

/** A handler that gets the period of its query, cut by the store's own business day. */
const ofPeriod =
  <Asked extends Query, Reply>(
    shape: (world: World, store: Store, period: Period, query: Asked, context: EitherContext) => Reply,
  ) =>
  (query: Asked, context: EitherContext) =>
    shape(context.world, context.store, periodOf(query, context.store.setTime), query, context)

/** A period as a phone shows it. */
const spanOf = ({ time }: EitherContext, { from, to }: Period) =>
  `${time.text(from).slice(0, 16)}至${time.text(to - 1).slice(0, 16)}`

/** Like `ofPeriod`, for reports about changes of members' cards. */
const ofCards = <Reply>(shape: (asked: Asked) => Reply) =>
  ofPeriod((world, store, period, query: Query & { queryType?: unknown }, { time }) =>
    shape({ world, store, period, now: time.now(), scope: scopeIn(query) }),
  )

/** False if `wordState` is 0, which leaves out former staff. */
const withLeavers = ({ wordState }: { wordState?: unknown }) => !same(wordState, 0)

/**
 * The terms of a report. The request must name its store: otherwise the figures of the owner's default store could
 * appear under another store's name. The owner needs one of these codes there.
 */
const forReport = (...codes: ReportCode[]) => ({ codes, mustNameStore: true })

export const reportEndpoints = {
  ...endpoints(
    'owner',
    {
      'POST /api/homeAppleBusinessStatistics/getDetail': ofPeriod((world, store, period, _, context) =>
        businessDetail(world, store, period, context.time.now(), spanOf(context, period)),
      ),
      'POST /api/commissionDaily/getPageSumNew': ofPeriod(staffCommissions),
      'POST /api/homeAppleBusinessStatistics/getCardCheckoutSum': ofPeriod(cardSaleSummary),
      'POST /api/reportForm/getCardCheckoutList': ofPeriod((world, store, period, query, { time }) =>
        cardSaleBills(world, store, period, query, time.text),
      ),

      'GET /api/homeAppleMemberCard/getChain': (_, { world, store }) => chainTypes(world, store),
      'POST /api/homeAppleMemberCard/getUserSumByType': ofCards(cardChangeSums),
      'POST /api/homeAppleMemberCard/getCrossStorePage': ofCards(({ world, store, period, now }) => [
        crossStoreSum(world, store, period, now),
      ]),
      'POST /api/homeAppleMemberCard/getByType': ofCards(operationSums),
      'POST /api/homeAppleMemberCard/getIntegralSumByType': ofCards(pointsSums),
      'POST /api/homeAppleMemberCard/getTimerMoney': ofCards((asked) => ({
        timerMoney: pendingGifts(asked),
      })),
      'POST /api/homeAppleMemberCard/getQuanSumByType': ofCards(couponSums),
    },
    forReport(reportCodes.businessStatistics),
  ),

  ...endpoints(
    'owner',
    {
      'POST /api/homeAppleBusinessStatistics/getPage': ofPeriod((world, store, period, _, { time }) => {
        const list = dayRows(world, store, period, time.now())
        return { list, total: list.length }
      }),
    },
    forReport(reportCodes.dailySummary),
  ),

  ...endpoints(
    'owner',
    {
      'POST /api/homeAppleBusinessStatistics/salesStatisticsCombine': ofPeriod(
        (world, store, period, _, context) => ({
          statisticalTime: spanOf(context, period),
          ...salesTables(world, store, period),
        }),
      ),
    },
    forReport(reportCodes.salesTable),
  ),

  ...endpoints(
    'owner',
    {
      'POST /api/homeAppletStaffStatistics/getPage': ofPeriod((world, store, period, query) =>
        pageOf(staffClockRows(world, store, period, withLeavers(query)), query),
      ),
      'POST /api/homeAppletStaffStatistics/getStaffCountInfo': ofPeriod((world, store, period, query) =>
        staffClockTotals(world, store, period, withLeavers(query)),
      ),
    },
    forReport(reportCodes.clocksOfStaff),
  ),

  ...endpoints(
    'owner',
    {
      'POST /api/homeAppleBusinessStatistics/getItemPage': ofPeriod((world, store, period, query) =>
        pageOf(itemClockRows(world, store, period), query),
      ),
      'POST /api/homeAppleBusinessStatistics/getItemPageSum': ofPeriod(itemClockTotals),
    },
    forReport(reportCodes.clocksOfItems),
  ),

  // These need no report code: the rankings of the day, and the hours at which guests come.
  ...endpoints(
    'owner',
    {
      'POST /api/homeAppletCommission/getPage': ofPeriod((world, store, period, query) =>
        salesRankPage(world, store, period, query),
      ),
    },
    { mustNameStore: true },
  ),
  ...endpoints(
    'either',
    {
      'POST /api/homeAppleBusinessStatistics/getIntervalFlow': ofPeriod(hourlyGuests),
      'GET /api/homeAppleBusinessStatistics/getGroupTypeList': groupBuyTypes,
    },
    { menu: '实时数据' },
    { mustNameStore: true },
  ),
}
