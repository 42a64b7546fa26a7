import { commissionKinds, errCodes, payStates, same, timeBases, type CommissionQuery } from '@contract'
import { matchesSearch, listOf, textOf, wholeOf, type Received } from '../../core/params'
import { refuse } from '../../core/refusal'
import { contextWith, findInOwnStores, type EitherContext } from '../../endpoints'
import { booksOf } from '../../ledger/books'
import { commissionsIn, countsAs, type Commission } from '../../ledger/commissions'
import { recordOf } from '../../ledger/members'
import { businessDay, businessMonth, periodOf, type Period } from '../../ledger/period'
import { find, ofStore, type Staff, type Store, type World } from '../../world'

export type Query = Received<CommissionQuery>
export type Kind = Commission['kind']

/** The person whose commissions are asked for, with their store. */
export type Earner = EitherContext & { employee: Staff }
/** The same with the period, and the time by which things are counted. */
export type Asked = Earner & { period: Period; basis: number }

export const payTermsOf = ({ world, store }: { world: World; store: Store }) =>
  ofStore(world.payTerms, store)[0]!

/**
 * For staff, always the person who asks, whatever the request names. An owner can name anybody who works or has worked
 * in one of their stores.
 */
export function earnerOf(context: EitherContext, staffId: unknown): Earner {
  const { world, staff } = context
  const everybody = (store: Store) => [
    ...ofStore(world.staff, store),
    ...booksOf(world, store).all('formerStaff'),
  ]
  const [employee, there] = staff ? [staff, context] : findInOwnStores(context, everybody, staffId, '员工')
  return contextWith(there, { employee })
}

/**
 * Which moment decides the day that something counts for: as the request says, or by default as the store has set it.
 */
export const basisOf = ({ settings }: Store, timeType: unknown): number =>
  Object.values(timeBases).find((one) => same(one, timeType)) ?? Number(settings.statisticsType)

export function askedIn(context: EitherContext, query: Query): Asked {
  const earner = earnerOf(context, query.staffId)
  const { store } = earner
  return Object.assign(earner, {
    period: periodOf(query, store.setTime),
    basis: basisOf(store, query.timeType),
  })
}

/** Refuses a period that the store hides from its staff: several days that reach into the current month. */
export function checkNotWithheld(context: EitherContext, period: Period) {
  const { staff, store, time } = context
  const month = businessMonth(time.now(), store.setTime)
  const isSeveralDays = period.to > businessDay(period.from, store.setTime).to
  const isRunning = period.to > month.from && period.from < month.to
  if (staff && payTermsOf(context).withholdsMonth && isSeveralDays && isRunning)
    refuse('本月提成只能按日查看', errCodes.monthWithheld)
}

export function allowedIn(context: EitherContext, query: Query): Asked {
  const asked = askedIn(context, query)
  checkNotWithheld(asked, asked.period)
  return asked
}

/** The only kind that the query asks for; undefined for all. */
export function kindIn({ type }: Query): Kind | undefined {
  const names = Object.keys(commissionKinds) as (keyof typeof commissionKinds)[]
  const kind = names.find((name) => same(commissionKinds[name], textOf(type) || 0)) ?? refuse('提成类型有误')
  return kind === 'all' ? undefined : kind
}

/** The card that was sold or recharged. */
export const cardOf = ({ world, store }: Asked, { bill }: Commission) =>
  recordOf(world, store, 'cards', bill?.topUp?.cardId)

/** A search with fewer digits looks only for rooms: every tenth bill number would contain them, too. */
const SHORTEST_NUMBER = 4

function isFound(asked: Asked, row: Commission, search: string) {
  const { kind, line, bill, task } = row
  const roomId = (line ?? task)?.roomId
  const texts = roomId ? [find(asked.world.rooms, roomId, '房间').code] : []
  if (kind === 'reward' || kind === 'punishment') texts.push(task!.name ?? '', task!.remark ?? '')
  if (search.length >= SHORTEST_NUMBER) texts.push(textOf(bill?.id), cardOf(asked, row)?.no ?? '')
  return matchesSearch(search, ...texts)
}

/**
 * The rows that a query asks for. If it asks for a single kind, only the filters of that kind apply, because a phone
 * still sends those of the kind that it showed before.
 */
export function rowsFor(asked: Asked, query: Query): Commission[] {
  const { world, store, period, basis, employee } = asked
  const kind = kindIn(query)
  const ofLines = !kind || kind === 'clock' || kind === 'sale' || kind === 'reception'
  const { payStatus, itemId, clockType } = ofLines ? query : ({} as Query)
  const cardTypeId = !kind || kind === 'card' ? query.cardTypeId : undefined
  const search = textOf(query.searchName).trim()
  const states = listOf(payStatus).map((state) =>
    same(state, payStates.alsoUnpaid) ? payStates.unpaid : wholeOf(state),
  )
  const counting = { basis, staffId: employee.id, states: states.length ? states : undefined }

  return commissionsIn(world, store, period, counting)
    .filter((row) => !kind || row.kind === kind)
    .filter(({ line }) => !textOf(itemId) || same(itemId, line?.itemId ?? line?.goodsId))
    .filter(({ line }) => !wholeOf(clockType) || (line?.clockType && same(clockType, countsAs(line))))
    .filter((row) => !textOf(cardTypeId) || same(cardTypeId, cardOf(asked, row)?.typeId))
    .filter((row) => !search || isFound(asked, row, search))
}

/** Phones show this text before "结账的数据" (data of checkouts), so it stays empty if the time of entry counts. */
export function statisticalTime({ period, basis, time }: Asked) {
  const minute = (at: number) => time.text(at).slice(0, 16)
  return basis === timeBases.checkout ? `${minute(period.from)}至${minute(period.to - 1)}` : ''
}
