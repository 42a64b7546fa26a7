/*
 * Lets staff and owners list the requests that name them, open one, and give a verdict. Handlers
 * look a request up among those addressed to the signed-in person, so one meant for somebody else
 * appears not to exist. A bill's correction is decided as it was asked for, or with lines that
 * changeFrom first turns into a change. Other kinds go through decideOne, and approvePending
 * approves a whole list at once.
 */
import { auditStates, same, todoTypes, type CardBillDecision, type Verdict } from '@contract'
import type { Received } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints, findInOwnStores, storesOf, type EitherContext } from '../../endpoints'
import { approveAll, checkPending, decide, requestKinds } from '../../rules/approvals'
import { ofStore, type Approval, type Store } from '../../world'
import { changeFrom, headOf } from './change'
import { billCorrection, todoItem } from './shapes'

/**
 * The fields come from a phone, so they may be absent or of another type. That is why ids and
 * types are compared with same().
 */
type Sent<Field extends string> = Partial<Record<Field, unknown>>

const personIn = ({ staff, owner }: EitherContext) => (staff ?? owner)!
const typeOf = ({ kind }: Approval) => requestKinds[kind].type

/** Requests that name this person as an approver. No general right lets anybody approve. */
const addressedIn = (context: EitherContext, store: Store) =>
  ofStore(context.world.approvals, store).filter(({ approverIds }) =>
    approverIds.includes(personIn(context).id),
  )

/** The requests of one kind, or of all kinds for an empty text; the newest first. */
function requestsOf(context: EitherContext, kind: unknown) {
  // Lists a card bill's correction, type 4, under 3 like that of a bill, so one filter shows both.
  const listedAs = (request: Approval) => Math.min(typeOf(request), todoTypes.bill)
  return storesOf(context)
    .flatMap((store) => addressedIn(context, store))
    .filter((request) => kind === '' || same(kind, listedAs(request)))
    .sort((a, b) => b.filedAt - a.filedAt || b.id - a.id)
}

/** Somebody who works in several stores can open a push of one while signed in to another; refuse that with a hint. */
function checkLoginStore({ world, staff, store }: EitherContext, id: unknown) {
  const request = world.approvals.find((one) => same(one.id, id) && one.storeId !== store.id)
  // Compares phones because a person has a separate staff record, with its own id, in another
  // store.
  const isTheirs = world.staff.some(
    (one) => one.phone === staff?.phone && request?.approverIds.includes(one.id),
  )
  if (isTheirs) refuse(`请先切换到${world.storeOf(request!.storeId).name}`)
}

/** Finds a request that this person may decide, and returns it with the context of its store. */
function requestFor(context: EitherContext, id: unknown, types: unknown[]) {
  // This has to come before the search, which would only answer that the request doesn't exist.
  checkLoginStore(context, id)
  const isMeant = (request: Approval) => types.some((type) => same(type, typeOf(request)))
  return findInOwnStores(context, (store) => addressedIn(context, store).filter(isMeant), id, '申请')
}

function billRequestFor(context: EitherContext, id: unknown, types: unknown[]) {
  const [request, there] = requestFor(context, id, types)
  // Returns the context of the request's store as well, since an owner's request can belong to any
  // of several stores.
  return 'billId' in request ? ([request, there] as const) : refuse('申请不存在')
}

/**
 * Pending is a valid state but not a verdict, so it is refused here.
 */
const verdictOf = (sent: unknown): Verdict =>
  [auditStates.approved, auditStates.rejected].find((one) => same(one, sent)) ?? refuse('参数有误')

function list({ type, auditFlag }: Sent<'type' | 'auditFlag'>, context: EitherContext) {
  const pending = same(auditFlag, auditStates.pending)
  // Any flag other than pending lists all decided requests, approved and rejected alike.
  const requests = requestsOf(context, type).filter(({ decision }) => !decision === pending)
  return { list: requests.map((request) => todoItem(context, request)), total: requests.length }
}

const read = ({ id, type }: Sent<'id' | 'type'>, context: EitherContext) =>
  todoItem(context, requestFor(context, id, [type])[0])

function readBill({ id, statusType }: Sent<'id' | 'statusType'>, context: EitherContext) {
  const [request, there] = billRequestFor(context, id, [statusType])
  return billCorrection(there, request)
}

function decideOne({ id, type, auditFlag }: Sent<'id' | 'type' | 'auditFlag'>, context: EitherContext) {
  const [request] = requestFor(context, id, [type])
  // A correction has to go through the endpoints for bills, even if its type was sent correctly.
  if ('billId' in request) refuse('申请不存在')
  decide(context, request, verdictOf(auditFlag), personIn(context).id)
}

function decideAsAsked({ id, statusType }: Sent<'id' | 'statusType'>, context: EitherContext) {
  const [request] = billRequestFor(context, id, [todoTypes.bill, todoTypes.cardBill])
  // Without a change as the last argument, the wish in the request is what gets booked.
  decide(context, request, verdictOf(statusType), personIn(context).id)
}

/**
 * Makes the handler for one type of correction, so a card bill's request sent to the endpoint for
 * bills isn't found.
 */
const decideWithLines = (type: number) => (sent: Received<CardBillDecision>, context: EitherContext) => {
  const { id, statusType } = headOf(sent)
  const [request, there] = billRequestFor(context, id, [type])
  const verdict = verdictOf(statusType)
  // Check this before reading the lines: those of a bill that was corrected meanwhile would no longer match,
  // and give a misleading error.
  checkPending(request)
  // A rejection skips the lines, so faulty ones can't block it.
  const change = verdict === auditStates.approved ? changeFrom(there, request, sent) : undefined
  decide(context, request, verdict, personIn(context).id, change)
}

function approvePending({ type }: Sent<'type'>, context: EitherContext) {
  const pending = requestsOf(context, type).filter(({ decision }) => !decision)
  if (!pending.length) refuse('没有待审批的事项')
  // The list is newest first. Reversed, the oldest request gets a card's remaining money first,
  // and a later one is the one to fail.
  approveAll(context, pending.reverse(), personIn(context).id)
}

/**
 * Both roles share the handlers. What differs is the paths and the stores that the signed-in
 * person's context covers.
 */
export const approvalEndpoints = {
  ...endpoints('staff', {
    'POST /api/staffAppletUser/getUntreatedDetailList': list,
    'POST /api/staffAppletUser/getUntreatedDetail': read,
    'GET /api/staffApplet/room/getByStatusType': readBill,
    'POST /api/staffAppletUser/updateUntreatedDetail': decideOne,
    'GET /api/staffAppletUser/batchUpdateUntreatedDetail': approvePending,
    'GET /api/staffApplet/room/reverseReduceById': decideAsAsked,
    'POST /api/staffApplet/room/reverseReduce': decideWithLines(todoTypes.bill),
    'POST /api/staffApplet/room/mcReverseReduce': decideWithLines(todoTypes.cardBill),
  }),
  ...endpoints('owner', {
    'POST /api/homeAppletStoreManage/getUntreatedDetailList': list,
    'POST /api/homeAppletStoreManage/getUntreatedDetail': read,
    'GET /api/homeApplet/room/getByStatusType': readBill,
    'POST /api/homeAppletStoreManage/updateUntreatedDetail': decideOne,
    'GET /api/homeAppletStoreManage/batchUpdateUntreatedDetail': approvePending,
    'GET /api/homeApplet/room/reverseReduceById': decideAsAsked,
    'POST /api/homeApplet/room/reverseReduce': decideWithLines(todoTypes.bill),
    'POST /api/homeAppleMemberCard/reverseReduce': decideWithLines(todoTypes.cardBill),
  }),
}
