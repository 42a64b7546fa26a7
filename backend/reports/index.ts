import { same } from '@contract'
import { salesRankPage } from '../business/rankings'
import { pageOf } from '../core/params'
import { refuse } from '../core/refusal'
import { dateOf } from '../core/time'
import { endpoints, type EitherContext } from '../endpoints'
import { periodOf, type Period } from '../ledger/period'
import type { Store, World } from '../world'
import { cardSaleBills, cardSaleSummary } from './cardSales'
import { itemClockRows, itemClockTotals, staffClockRows, staffClockTotals } from './clocks'
import { dayRows } from './days'
import { businessDetail, staffCommissions } from './detail'
import { groupBuyTypes, hourlyGuests } from './guests'
import { salesTables } from './sales'

type Query = Parameters<typeof periodOf>[0] & { storeId?: unknown }

/** An owner has to name the store: figures of the default one would stand under another's name. */
function requireStore({ owner }: EitherContext, { storeId }: Query) {
  if (owner && !storeId) refuse('请选择门店')
}

/** A handler that makes something of the period that its query names, cut by the business day of the store itself. */
const ofPeriod =
  <Asked extends Query, Reply>(
    shape: (world: World, store: Store, period: Period, query: Asked, context: EitherContext) => Reply,
  ) =>
  (query: Asked, context: EitherContext) => {
    requireStore(context, query)
    const { world, store } = context
    return shape(world, store, periodOf(query, store.setTime), query, context)
  }

/** A period as a phone shows it. */
const spanOf = ({ time }: EitherContext, { from, to }: Period) =>
  `${time.text(from).slice(0, 16)}至${time.text(to - 1).slice(0, 16)}`

/** `wordState` 0 leaves out staff who have left. */
const withLeavers = ({ wordState }: { wordState?: unknown }) => !same(wordState, 0)

export const reportEndpoints = [
  ...endpoints('owner', {
    'POST /api/homeAppleBusinessStatistics/getDetail': ofPeriod((world, store, period, _, context) =>
      businessDetail(world, store, period, context.time.now(), spanOf(context, period)),
    ),
    'POST /api/commissionDaily/getPageSumNew': ofPeriod(staffCommissions),
    'POST /api/homeAppleBusinessStatistics/getCardCheckoutSum': ofPeriod(cardSaleSummary),
    'POST /api/reportForm/getCardCheckoutList': ofPeriod((world, store, period, query, { time }) =>
      cardSaleBills(world, store, period, query, time.text),
    ),

    'POST /api/homeAppleBusinessStatistics/getPage': ofPeriod((world, store, period, _, { time }) => {
      const list = dayRows(world, store, period, time.now(), dateOf)
      return { list, total: list.length }
    }),

    'POST /api/homeAppleBusinessStatistics/salesStatisticsCombine': ofPeriod(
      (world, store, period, _, context) => ({
        statisticalTime: spanOf(context, period),
        ...salesTables(world, store, period),
      }),
    ),

    'POST /api/homeAppletStaffStatistics/getPage': ofPeriod((world, store, period, query) =>
      pageOf(staffClockRows(world, store, period, withLeavers(query)), query),
    ),
    'POST /api/homeAppletStaffStatistics/getStaffCountInfo': ofPeriod((world, store, period, query) =>
      staffClockTotals(world, store, period, withLeavers(query)),
    ),
    'POST /api/homeAppleBusinessStatistics/getItemPage': ofPeriod((world, store, period, query) =>
      pageOf(itemClockRows(world, store, period), query),
    ),
    'POST /api/homeAppleBusinessStatistics/getItemPageSum': ofPeriod(itemClockTotals),

    'POST /api/homeAppletCommission/getPage': ofPeriod((world, store, period, query) =>
      salesRankPage(world, store, period, query),
    ),
  }),

  // The cards of the guests' flow lead here, those of the staff too.
  ...endpoints(
    'either',
    {
      'POST /api/homeAppleBusinessStatistics/getIntervalFlow': ofPeriod(hourlyGuests),
      'GET /api/homeAppleBusinessStatistics/getGroupTypeList'(query, context) {
        requireStore(context, query)
        return groupBuyTypes()
      },
    },
    { menu: '实时数据' },
  ),
]
