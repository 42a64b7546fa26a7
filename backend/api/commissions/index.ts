import {
  commissionKinds,
  displayFlags,
  isOn,
  pick,
  reportCodes,
  same,
  setTypes,
  type CommissionSet,
} from '@contract'
import { pageOf, wholeOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints, type EitherContext } from '../../endpoints'
import type { Commission } from '../../ledger/commissions'
import { ofStore, type Right } from '../../world'
import {
  allowedIn,
  askedIn,
  earnerOf,
  kindIn,
  payTermsOf,
  rowsFor,
  type Asked,
  type Earner,
  type Query,
} from './query'
import { cardRecord, dayGroups, lineRecord, oneGroup } from './records'
import { cardLadderPay, clockLadderPay, commissionSum, recordSum } from './sums'
import { breakdown, summary } from './tables'

const right: Right = { menu: '提成汇总' }
/** By the code of a staff ranking, the details that it leads to. Whoever may see the ranking may see these. */
const rankings = {
  codes: [
    reportCodes.commissionRanking,
    reportCodes.clockRanking,
    reportCodes.receptionRanking,
    reportCodes.salesRanking,
    reportCodes.cardSalesRanking,
  ],
}

function commissionSet(earner: Earner): CommissionSet {
  const { world, store, employee } = earner
  const { payroll = null } = payTermsOf(earner)
  const view = world.payViews.find(({ staffId }) => staffId === employee.id)
  const staffSet = view && {
    id: view.id,
    staffId: employee.id,
    storeId: store.id,
    companyId: store.companyId,
    ...Object.fromEntries(displayFlags.map((flag) => [flag, view.on.includes(flag) ? 1 : 0])),
  }
  return {
    setType: payroll ? setTypes.payroll : setTypes.own,
    payrollSet: payroll,
    staffSet: staffSet ?? null,
  }
}

/** A handler that turns the rows that its query asks for into a reply. */
const fromRows =
  <Reply>(shape: (asked: Asked, rows: Commission[], query: Query) => Reply) =>
  (query: Query, context: EitherContext) => {
    const asked = allowedIn(context, query)
    return shape(asked, rowsFor(asked, query), query)
  }

/** A ladder ignores the query's filters, and can be seen even if the store hides the month. */
function ladder(query: Query, context: EitherContext, payOf: typeof clockLadderPay) {
  const asked = askedIn(context, query)
  return payOf(asked, rowsFor(asked, {}))
}

/** One page of a list with rows of these kinds only. */
const paged = <Record>(kinds: number[], shape: (asked: Asked, row: Commission) => Record) =>
  fromRows((asked, rows, query) => {
    if (!kinds.some((kind) => same(kind, query.type))) refuse('提成类型有误')
    return { offset: wholeOf(query.offset), list: pageOf(rows, query).list.map((row) => shape(asked, row)) }
  })

const { clock, reception, sale, card } = commissionKinds
const named = pick('id', 'name')

export const commissionEndpoints = {
  ...endpoints(
    'either',
    {
      'GET /api/staffAppletCommission/getCommissionSet': ({ staffId }, context) =>
        commissionSet(earnerOf(context, staffId)),
      'POST /api/staffCommission/getCommissionDetailSum': fromRows(commissionSum),
      'POST /api/staffCommission/getCommissionDetailList': fromRows((asked, rows, query) =>
        kindIn(query) ? oneGroup(asked, rows) : dayGroups(asked, rows),
      ),
      'POST /api/staffCommission/getDetailRealAll': (query, context) => breakdown(allowedIn(context, query)),
      'POST /api/staffAppletCommission/calculateTieredCommissionHeader': (query, context) => ({
        clockStepCommission: ladder(query, context, clockLadderPay),
      }),
      'POST /api/staffAppletCommission/getStepDetailSum': (query, context) =>
        ladder(query, context, cardLadderPay),
    },
    right,
    rankings,
  ),

  ...endpoints(
    'staff',
    {
      'POST /api/staffAppletCommission/staffCommissionSet'(flags, { world, staff }) {
        const on = displayFlags.filter((flag) => isOn(flags[flag]))
        const view = world.payViews.find(({ staffId }) => staffId === staff.id)
        if (view) view.on = on
        else world.payViews.push({ id: world.newId(), staffId: staff.id, on })
      },
      'POST /api/staffAppletCommission/getDetailReal': (query, context) => summary(allowedIn(context, query)),
      'POST /api/staffAppletCommission/getDetailListPage': paged([clock, reception, sale], lineRecord),
      'POST /api/staffAppletCommission/getDetailList': paged([card], cardRecord),
      'POST /api/staffAppletCommission/getDetailListPageSum': fromRows(recordSum),
    },
    right,
  ),

  ...endpoints('staff', {
    'POST /api/staffAppletCommon/getGoodList': (_, { world, store }) =>
      ofStore(world.goods, store).map(named),
    'POST /api/staffAppletCommon/getItemList': (_, { world, store }) =>
      ofStore(world.items, store).map(named),
  }),
}
