import { errCodes, type ApiReply } from '@contract'
import { showModal, topPage } from '@/frame'
import { ownDoubts, type Doubt } from './doubts'
import { NoAnswer, NotSent } from './request'

/** What is known of a request that mustn't be done twice, so that it can be looked for when its reply gets lost. */
export interface Trail<Order, Seen> {
  /** What is done, and to what: "dispatch 801". Two requests with one key are never under way together. */
  key: string
  /**
   * What is ordered, where the key doesn't say it all: plain data, without passwords and payment codes. What is found
   * stands only for an equal order.
   */
  order?: Order
  /**
   * Reads the state anew. Returns what shows that the request has arrived, in the user's words ("房间【801】已有技师08"), or
   * nothing when there is no sign of it; rejects when the state can't be read. It must go by the order that it is given:
   * that may be a former one, sent before the form was changed or the app was restarted.
   */
  trace: (sent: { order: Order; seen: Seen; sentAt: number }) => Promise<string | false | undefined>
  /**
   * Whether the trace proves that the request has arrived, so that the user isn't asked.
   * - `true`: what was ordered is so now, and can't come about twice: a returned tag, a closed store.
   * - `atFirst`: a new row like the one that was ordered. Right after the request it is taken for its own; at a later try
   *   it may be a colleague's, so its text names its time, and the user decides.
   */
  certain?: boolean | 'atFirst'
  /** It moves money or goods: it is looked for all day long, and not just for some minutes. */
  lasting?: boolean
}

/** A request that does harm when it is done twice: a payment, a dispatch, a clock, a call. */
export interface Unrepeatable<Reply, Order, Seen> extends Trail<Order, Seen> {
  /**
   * A last look before each sending, once no former request stands in doubt. `trace` gets what it returns, which must be
   * plain data. When it rejects nothing is sent, and its error is that of the request.
   */
  before?: () => Promise<Seen>
  send: () => Promise<Reply>
}

/** Stands for the reply that got lost: a success, of which nothing is known but its trace. */
export type Traced = ApiReply<undefined> & { found: string }
const traced = (found: string): Traced => ({ errCode: errCodes.success, errMsg: '', data: undefined, found })

/** The page from which a request was last sent, and its end. Whoever is still on that page means the same again. */
const senders = new Map<string, { page?: number; ended: Promise<unknown> }>()
const REMEMBERED = 10 * 60_000
/** Requests that are at their last look. Each ends once its request stands among the doubts, or has been given up. */
const starts = new Map<string, Promise<unknown>>()

/** Something else had been ordered, and has arrived. The user has been told, and this order wasn't sent. */
export class OtherOrderSent extends NotSent {
  constructor() {
    super('本次内容未提交')
  }
}

const asText = (data: unknown) => JSON.stringify(data) ?? ''

/**
 * Looks for a former request with this key whose reply got lost, and tells the user what it finds. Returns it when it has
 * arrived and isn't wanted again. Rejects when the state can't be read, and with `OtherOrderSent`. `sendOnce` does all
 * this by itself; this is for whoever must know before they get that far, as before a guest is asked for money.
 */
export async function findSent<Order, Seen>(request: Trail<Order, Seen>): Promise<Traced | undefined> {
  const { key, order, certain, lasting } = request
  const page = topPage()?.key
  const doubts = ownDoubts()
  const doubt = doubts.find(key) as Doubt<Order, Seen> | undefined
  if (!doubt) return undefined
  const sender = senders.get(key)
  if (!lasting && sender?.page !== page && Date.now() - doubt.sentAt >= REMEMBERED) return undefined
  // It may still be under way: a page's own guard against repeats has ended with that page.
  await sender?.ended
  const found = await request.trace(doubt)
  if (topPage()?.key !== page) throw new NoAnswer('未提交，请重新操作')
  if (!found) return undefined

  const isOther = asText(doubt.order) !== asText(order)
  const again = isOther ? await tellOfOther(found) : await wantedAgain(found, certain === true)
  doubts.forget(key)
  if (isOther) throw new OtherOrderSent()
  return again ? undefined : traced(found)
}

/**
 * For a request whose trace is new rows of a list: those that have come since `former` was read. Rows are known by all
 * that they hold, and equal ones are counted, as most lists have no ids; where they have, `markOf` names it.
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
 * Sends what must not be done twice. When no answer comes it looks for the request's trace, at once and again before the
 * next try, and sends nothing while it can't look. What it finds it tells the user, who decides whether to send again.
 * Resolves and rejects like the request itself; one that was found to have arrived counts as a success.
 */
export async function sendOnce<Reply, Order = undefined, Seen = undefined>(
  request: Unrepeatable<Reply, Order, Seen>,
): Promise<Reply | Traced> {
  const { key, certain } = request
  const doubts = ownDoubts()
  const page = topPage()?.key
  const stillHere = () => topPage()?.key === page

  async function start() {
    const seen = (await request.before?.()) as Seen
    const doubt = { key, order: request.order as Order, seen, sentAt: Date.now() }
    // It is kept before it is sent: the app may not live to see the reply.
    doubts.keep(doubt)
    const sent = request.send()
    senders.set(key, { page, ended: sent.catch(() => {}) })
    return { sent, doubt }
  }
  function settle() {
    doubts.forget(key)
    senders.delete(key)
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
      settle()
      return reply
    } catch (error) {
      if (!(error instanceof NoAnswer)) {
        settle()
        throw error
      }
      // No trace yet settles nothing: the request may still be on its way.
      const found = await request.trace(doubt).catch(() => undefined)
      if (!found || !(certain || stillHere())) throw error
      if (certain || !(await wantedAgain(found, false))) {
        settle()
        return traced(found)
      }
    }
  }
}

const foundText = (found: string) => `上次提交没有收到答复，经查询：\n${found}`

/** Tells what was found; where that doesn't settle it, the user does. */
async function wantedAgain(found: string, settled: boolean) {
  const content = foundText(found)
  const modal = settled
    ? { content, confirmText: '知道了', showCancel: false }
    : { content: `${content}\n是否仍要再提交一次？`, confirmText: '再次提交', cancelText: '不用了' }
  return (await showModal({ title: '提示', ...modal })) && !settled
}

/** The form was changed after the reply got lost: what was found is no success of what it says now. */
const tellOfOther = (found: string) =>
  showModal({
    title: '提示',
    content: `${foundText(found)}\n本次的内容与上次不同，尚未提交。如仍需要，请再次提交。`,
    confirmText: '知道了',
    showCancel: false,
  })
