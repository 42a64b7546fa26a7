import { errCodes, same, type ApiReply, type Id } from '@contract'
import { msg, showModal, topPage } from '@/frame'
import { useSession } from '@/store/session'
import { attempt, NoAnswer, reasonOf, type FailureTexts } from './request'

/* What the user is told of an operation: it stays a little longer than other toasts. */

const TOAST = 2000
export const say = (text: string) => msg(text, TOAST)
/** For `catch`: tells the reason of a failure, and answers with nothing. */
export const sayWhy = (error: unknown) => void say(reasonOf(error))
/** A request behind a tap; see `attempt`. */
export const ask = <Reply extends ApiReply>(
  call: Promise<Reply>,
  texts: FailureTexts & { duration?: number } = {},
) => attempt(call, { duration: TOAST, ...texts })
/** The same text for every failure. */
export const always = (text: FailureTexts['refused']): FailureTexts => ({ refused: text, thrown: text })
/** The reason of every failure, behind these words. */
export const prefixed = (words: string) => always((reason) => words + reason)
/** A refusal's reason stands behind these words. A request without a result is told by them alone, or by `thrown`. */
export const failing = (words: string, thrown: FailureTexts['thrown'] = words): FailureTexts => ({
  refused: (reason) => words + reason,
  thrown,
})
/** Like `prefixed`, with a colon before the reason of a request that brought no result. */
export const withReason = (words: string) => failing(words, (reason) => `${words}：${reason}`)
/** Does what a tap asked for, and says so; `true` when it is done. */
export async function perform(call: Promise<ApiReply>, done: string, texts?: FailureTexts) {
  const reply = await ask(call, texts)
  if (reply) say(done)
  return !!reply
}

/** A request that does harm when it is done twice: a payment, a dispatch, a clock, a call. */
export interface Unrepeatable<Reply> {
  /** What is done, and to what: "dispatch 801". */
  key: string
  /**
   * A last look before each sending, once no former request stands in doubt. When it rejects nothing is sent, and its
   * error is that of the request.
   */
  before?: () => Promise<unknown>
  send: () => Promise<Reply>
  /**
   * Reads the state anew. Answers what shows that this request has arrived, in the user's words ("房间【801】已有技师08"),
   * or nothing when there is no sign of it; rejects when the state can't be read.
   */
  trace: () => Promise<string | false | undefined>
  /** Nothing else leaves such a trace, so the user isn't asked whether to send it again. */
  certain?: boolean
}

/** Stands for the reply that got lost: a success, of which nothing is known but its trace. */
export type Traced = ApiReply<undefined> & { found: string }
const traced = (found: string): Traced => ({ errCode: errCodes.success, errMsg: '', data: undefined, found })

/** Requests without an answer, so far. They outlive their page for a while: whoever comes back may mean the same again. */
const doubts = new Map<
  string,
  Pick<Unrepeatable<unknown>, 'trace' | 'certain'> & { page?: number; at: number; ended: Promise<unknown> }
>()
const REMEMBERED = 10 * 60_000
/** Requests that are at their last look. Each ends once its request stands among the doubts, or has been given up. */
const starts = new Map<string, Promise<unknown>>()

const doubtKey = (key: string) => `${useSession().token} ${key}`

/**
 * Looks for a former request with this key whose reply got lost, and tells the user what it finds. Answers with it when
 * it has arrived and isn't wanted again; rejects when the state can't be read. `sendOnce` does this by itself: it is for
 * whoever must know before they get that far, as before a guest is asked for money.
 */
export async function findSent(key: string): Promise<Traced | undefined> {
  const known = doubtKey(key)
  const page = topPage()?.key
  const doubt = doubts.get(known)
  if (!doubt || (doubt.page !== page && Date.now() - doubt.at >= REMEMBERED)) return undefined
  // It may still be under way: a page's own guard against repeats has ended with that page.
  await doubt.ended
  const found = await doubt.trace()
  if (topPage()?.key !== page) throw new NoAnswer('未提交，请重新操作')
  if (!found) return undefined
  const again = await wantedAgain(found, !!doubt.certain && doubt.page === page)
  doubts.delete(known)
  return again ? undefined : traced(found)
}

/** For a request whose trace is a new row of a list: `before` is its last look, `since` reads what has come after it. */
export function newTraces<Row extends { id: Id }>(read: () => Promise<Row[]>) {
  let known: Row[] = []
  return {
    before: async () => void (known = await read()),
    since: async () => (await read()).filter(({ id }) => !known.some((row) => same(row.id, id))),
  }
}

/**
 * Sends what must not be done twice. When no answer comes it looks for the request's trace, at once and again before the
 * next try, and sends nothing while it can't look. What it finds it tells the user, who decides whether to send again.
 * Answers and rejects like the request itself; one that was found to have arrived counts as a success.
 */
export async function sendOnce<Reply>(request: Unrepeatable<Reply>): Promise<Reply | Traced> {
  const key = doubtKey(request.key)
  const page = topPage()?.key
  const stillHere = () => topPage()?.key === page

  async function start() {
    if (request.before) await request.before()
    const sent = request.send()
    const { trace, certain } = request
    doubts.set(key, { trace, certain, page, at: Date.now(), ended: sent.catch(() => {}) })
    return { sent }
  }

  if (starts.has(key)) await starts.get(key)?.catch(() => {})
  const arrived = doubts.has(key) && (await findSent(request.key))
  if (arrived) return arrived

  for (;;) {
    const started = start()
    starts.set(key, started)
    const { sent } = await started.finally(() => starts.delete(key))
    try {
      const reply = await sent
      doubts.delete(key)
      return reply
    } catch (error) {
      if (!(error instanceof NoAnswer)) {
        doubts.delete(key)
        throw error
      }
      // No trace yet settles nothing: the request may still be on its way.
      const found = await request.trace().catch(() => undefined)
      if (!found || !(request.certain || stillHere())) throw error
      if (request.certain || !(await wantedAgain(found, false))) {
        doubts.delete(key)
        return traced(found)
      }
    }
  }
}

/** Tells what was found; where that doesn't settle it, the user does. */
async function wantedAgain(found: string, settled: boolean) {
  const content = `上次提交没有收到答复，经查询：${found}`
  const modal = settled
    ? { content, confirmText: '知道了', showCancel: false }
    : { content: `${content}\n是否仍要再提交一次？`, confirmText: '再次提交', cancelText: '不用了' }
  return (await showModal({ title: '提示', ...modal })) && !settled
}
