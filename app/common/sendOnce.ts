import { errCodes, type ApiReply } from '@contract'
import { showModal, topPage } from '@/frame'
import { ownDoubts, type Doubt } from './doubts'
import { NoAnswer, NotSent, Refusal } from './request'

/**
 * Describes a request that mustn't be done twice, so that the app can check whether it arrived when its reply gets
 * lost.
 */
export interface Trail<Order, Seen> {
  /** What the request does, and to what: "dispatch 801". Two requests with the same key never run at the same time. */
  key: string
  /**
   * What the request orders, if the key doesn't say it all: plain data, without passwords and payment codes. An
   * earlier request counts as this one only if its order is equal.
   */
  order?: Order
  /**
   * Reads the present state to see whether the request arrived. Returns the evidence in the user's words
   * ("房间【801】已有技师08"), or `undefined` if there is none; rejects if the state can't be read. Use the order in `sent`,
   * not the form's: it may be an earlier one, from before the form was changed or the app was restarted.
   */
  trace: (sent: { order: Order; seen: Seen; sentAt: number }) => Promise<string | false | undefined>
  /**
   * Whether evidence from `trace` is proof, so that the user needn't be asked.
   * - `true`: always. The state is as ordered and can't come about twice: a returned tag, a closed store.
   * - `atFirst`: only right after sending. The evidence is a new row like the ordered one; at a later try that row
   *   may be a colleague's, so its text names its time and the user decides.
   */
  certain?: boolean | 'atFirst'
  /**
   * The request moves money or goods: a lost reply is followed up for a whole day, not just for some minutes, and by the
   * next person on this phone, too.
   */
  lasting?: boolean
}

/** Thrown by a `trace` that can't tell whether the request arrived. The user then decides whether to send it again. */
export class Untraceable extends Error {}

/** For a `trace` that compares with what `before` has read: whoever wasn't permitted to read it can't compare. */
export function seenBefore<Seen>(seen: Seen | undefined): Seen {
  if (seen === undefined) throw new Untraceable()
  return seen
}

/** A request that does harm if it is done twice: a payment, a dispatch, a clock, a call. */
export interface Unrepeatable<Reply, Order, Seen> extends Trail<Order, Seen> {
  /**
   * A last check before each sending, after any earlier request has been cleared up. `trace` gets what it returns,
   * which must be plain data. If it rejects, nothing is sent and `sendOnce` rejects with the same error.
   */
  before?: () => Promise<Seen>
  send: () => Promise<Reply>
}

/** Takes the place of a lost reply: the request succeeded, but only the evidence in `found` is known. */
export type Traced = ApiReply<undefined> & { found: string }
const traced = (found: string): Traced => ({ errCode: errCodes.success, errMsg: '', data: undefined, found })
/** The evidence that took the place of a lost reply; `undefined` if the reply came. */
export const foundIn = (reply: object) => ('found' in reply ? (reply as Traced).found : undefined)

type Ending = 'done' | 'refused' | 'lost'
/**
 * By key: the page that last sent this request, and how it ended. A retry from the same page counts as the same request,
 * however late it comes.
 */
const senders = new Map<string, { page?: number; ended: Promise<Ending> }>()
const REMEMBERED = 10 * 60_000
/**
 * By key: requests whose `before` is still running. The promise settles once the request is stored as unanswered, or
 * has failed.
 */
const starts = new Map<string, Promise<unknown>>()

/**
 * By key: requests that nobody could look up and the user didn't want to send again, each with the page that has asked.
 * That page still offers its button, so the next tap there has to ask once more.
 */
const declined = new Map<string, { page?: number; doubt: Doubt }>()

/**
 * An earlier request with the same key, but another order, has arrived. The user has been told, and this order wasn't
 * sent.
 */
export class OtherOrderSent extends NotSent {
  constructor() {
    super('本次内容未提交')
  }
}

const asText = (data: unknown) => JSON.stringify(data) ?? ''
/** Whether two orders are equal. The earlier one may have been stored on the phone. */
export const isSameOrder = (one: unknown, other: unknown) => asText(one) === asText(other)

const endingOf = (sent: Promise<unknown>): Promise<Ending> =>
  sent.then(
    (reply) => (isRefused(reply) ? 'refused' : 'done'),
    (error: unknown) => (error instanceof NoAnswer ? 'lost' : 'refused'),
  )
/** A reply with a code that the request client hands on is a refusal, too. */
const isRefused = (reply: unknown) => ((reply as ApiReply | undefined)?.errCode ?? 0) !== errCodes.success

/** What became of an earlier request: the words for the user, and the evidence if it is known to have arrived. */
interface Fate {
  words: string
  found?: string
}

/** Returns nothing if the earlier request hasn't been done, or doesn't count any more. */
async function fateOf<Order, Seen>(
  { key, trace, lasting }: Trail<Order, Seen>,
  doubt: Doubt<Order, Seen>,
): Promise<Fate | undefined> {
  const page = topPage()?.key
  const sender = senders.get(key)
  const isOld = Date.now() - doubt.sentAt >= REMEMBERED
  if (isOld && !lasting && sender?.page !== page) return undefined
  // The earlier request may still be running: the page that locked its button meanwhile may have closed.
  const ending = (await sender?.ended) ?? 'lost'
  if (ending === 'refused') return undefined
  let isUnreadable = false
  const found = await trace(doubt).catch((error: unknown) => {
    isUnreadable = error instanceof Refusal || error instanceof Untraceable
    if (!isUnreadable) throw error
  })
  if (topPage()?.key !== page) throw new NoAnswer('未提交，请重新操作')
  if (ending === 'done' || found) return { words: wordsFor(found || '', ending), found: found || '' }
  // Users who may not look it up have to decide without knowing.
  return isUnreadable ? { words: '上次提交没有收到答复，也无法查询是否成功。' } : undefined
}

/**
 * Checks whether an earlier request with this key arrived although its reply got lost, and tells the user. Returns it
 * if it did and the user doesn't want to send again. Rejects if the state can't be read, and with `OtherOrderSent`.
 *
 * `sendOnce` does this by itself. Call it directly if the user must know earlier, as before a guest is asked for
 * money.
 */
export async function findSent<Order, Seen>(request: Trail<Order, Seen>): Promise<Traced | undefined> {
  const { key, order, certain, lasting } = request
  const doubts = ownDoubts(lasting)
  const page = topPage()?.key
  const left = declined.get(key)
  const declinedHere = left?.page === page ? left?.doubt : undefined
  const doubt = (doubts.find(key) ?? declinedHere) as Doubt<Order, Seen> | undefined
  const fate = doubt && (await fateOf(request, doubt))
  declined.delete(key)
  if (!fate) return undefined

  const { words, found } = fate
  const hasArrived = found !== undefined
  const isOther = !isSameOrder(doubt.order, order)
  if (hasArrived && isOther) {
    await tellOfOther(words)
    doubts.forget(key)
    throw new OtherOrderSent()
  }
  const told = isOther ? `${words}\n本次的内容与上次不同。` : words
  const again = await wantedAgain(told, hasArrived && certain === true)
  doubts.forget(key)
  if (again) return undefined
  if (hasArrived) return traced(found)
  declined.set(key, { page, doubt })
  throw new NotSent('本次内容未提交')
}

/**
 * For a `trace` that looks for new rows in a list: returns the rows that weren't in `former`. Most lists have no ids,
 * so rows are compared by their whole content and equal ones are counted; with ids, `markOf` returns the id.
 */
export function newRows<Known, Row extends Known>(
  now: Row[],
  former: Known[],
  markOf: (row: Known) => unknown = asText,
): Row[] {
  const known = former.map((row) => String(markOf(row)))
  return now.filter((row) => {
    const at = known.indexOf(String(markOf(row)))
    if (at >= 0) known.splice(at, 1)
    return at < 0
  })
}

/**
 * Sends a request that must not be done twice. If no reply comes, it checks whether the request arrived: at once, and
 * again before the next try. As long as that can't be checked, nothing is sent. If the request did arrive, the user
 * is told and decides whether to send again. Resolves and rejects like the request itself; one that turned out to
 * have arrived counts as a success.
 *
 * A refusal is looked into where a second try would do harm: a browser may have sent the request twice by itself, and what
 * comes back is then the refusal of the second one.
 */
export async function sendOnce<Reply, Order = undefined, Seen = undefined>(
  request: Unrepeatable<Reply, Order, Seen>,
): Promise<Reply | Traced> {
  const { key, certain, lasting } = request
  const doubts = ownDoubts(lasting)
  const page = topPage()?.key
  const stillHere = () => topPage()?.key === page

  async function start() {
    const seen = (await request.before?.()) as Seen
    const doubt = { key, order: request.order as Order, seen, sentAt: Date.now() }
    // Stored before it is sent, because the app may be closed before the reply comes.
    doubts.keep(doubt)
    const sent = request.send()
    senders.set(key, { page, ended: endingOf(sent) })
    return { sent, doubt }
  }
  function settle() {
    doubts.forget(key)
    senders.delete(key)
  }

  /**
   * After a refusal: returns the evidence if the request has been done all the same. With `certain: true` nothing is
   * looked up, because then a colleague was usually faster, and a second try does no harm. If it can't be looked up
   * because of the network, the reply counts as lost.
   */
  async function isDone(doubt: Doubt<Order, Seen>, reason: string) {
    if (certain === true) return undefined
    const found = await request.trace(doubt).catch((error: unknown) => {
      if (!(error instanceof NoAnswer)) return undefined
      senders.delete(key)
      throw new NoAnswer(reason)
    })
    if (!found) return undefined
    const content = `提交被拒绝：${reason}\n但经查询：\n${found}\n这是否就是本次提交？`
    const isThis =
      stillHere() && (await showModal({ title: '提示', content, confirmText: '是', cancelText: '不是' }))
    return isThis && found
  }

  if (starts.has(key)) await starts.get(key)?.catch(() => {})
  const arrived = await findSent(request)
  if (arrived) return arrived

  for (;;) {
    const started = start()
    starts.set(key, started)
    const { sent, doubt } = await started.finally(() => starts.delete(key))
    try {
      const reply = await sent
      const found = isRefused(reply) && (await isDone(doubt, (reply as ApiReply).errMsg))
      settle()
      return found ? traced(found) : reply
    } catch (error) {
      if (!(error instanceof NoAnswer)) {
        const found = error instanceof Refusal && (await isDone(doubt, error.message))
        settle()
        if (found) return traced(found)
        throw error
      }
      // No evidence yet proves nothing: the request may still be on its way.
      const found = await request.trace(doubt).catch(() => undefined)
      if (!found || !(certain || stillHere())) throw error
      if (certain || !(await wantedAgain(wordsFor(found), false))) {
        settle()
        return traced(found)
      }
    }
  }
}

const wordsFor = (found: string, ending: Ending = 'lost') =>
  (ending === 'done' ? '上次提交已经成功' : '上次提交没有收到答复，经查询') + (found && `：\n${found}`)

/**
 * Tells the user what became of the earlier request. Unless that settles it, asks whether to send again; returns true if
 * so.
 */
async function wantedAgain(content: string, settled: boolean) {
  const modal = settled
    ? { content, confirmText: '知道了', showCancel: false }
    : { content: `${content}\n是否仍要再提交一次？`, nevertheless: '再次提交', cancelText: '不用了' }
  return (await showModal({ title: '提示', ...modal })) && !settled
}

/** For a form that was changed after the reply got lost: the earlier order arrived, but not what the form says now. */
const tellOfOther = (words: string) =>
  showModal({
    title: '提示',
    content: `${words}\n本次的内容与上次不同，尚未提交。如仍需要，请再次提交。`,
    confirmText: '知道了',
    showCancel: false,
  })
