import {
  api,
  errCodes,
  knownCodes,
  type Api,
  type ApiReply,
  type Empty,
  type Endpoint,
  type OrEmpty,
  type PathOf,
} from '@contract'
import { md5 } from 'js-md5'
import { msg, topPage } from '@/frame'
import { useSession } from '@/store/session'
import { signSecret, url_config } from './config'

const TIMEOUT = 60_000

/** The backend replied with an error code: it has done nothing. */
export class Refusal extends Error {
  readonly errCode: number
  constructor({ errCode, errMsg }: ApiReply) {
    super(errMsg || '请求失败')
    this.errCode = errCode
  }
}

/** No reply came: the backend may or may not have done it. */
export class NoAnswer extends Error {}

/** Nothing was sent. Its message is shown as it is, instead of the page's own text for a failure. */
export class NotSent extends Error {}

/** Nothing was sent, because what has to be known before couldn't be read. Pages tell it like any other failure. */
export class NotRead extends NotSent {}

/** Whether the message of a failure is shown as it is, without the page's own text. */
export const hasOwnText = (error: unknown): error is NotSent =>
  error instanceof NotSent && !(error instanceof NotRead)

/** The endpoints that take nothing for granted. The type check shows this name where somebody sends another one. */
type UseSendSeenForOthers = { [E in Endpoint]: Api[E]['grounds'] extends 'nothing' ? E : never }[Endpoint]
type CallOf<Method extends string, Path extends string> = `${Method} ${Path}` extends infer E extends Endpoint
  ? Api[E]
  : never
type DataOf<C extends { data: unknown }> = C extends { orEmpty: true } ? OrEmpty<C['data']> : C['data']
type ReplyOf<C extends { data: unknown; extra: unknown }> = ApiReply<DataOf<C>> & C['extra']
type Args<Params> = object extends Params ? [params?: Params] : [params: Params]

export const sendGet = <P extends PathOf<'GET', UseSendSeenForOthers>>(
  path: P,
  ...[params]: Args<CallOf<'GET', P>['params']>
) => request(`GET ${path}` as Endpoint, params) as Promise<ReplyOf<CallOf<'GET', P>>>

export const sendPost = <P extends PathOf<'POST', UseSendSeenForOthers>>(
  path: P,
  ...[params]: Args<CallOf<'POST', P>['params']>
) => request(`POST ${path}` as Endpoint, params) as Promise<ReplyOf<CallOf<'POST', P>>>

const LONG = 10_000
/**
 * For what changes nothing: asks once more if the reply got lost, so that a moment without network costs nobody a tap. A
 * reply that took long isn't waited for again.
 */
export async function orOnceMore<Reply>(ask: () => Promise<Reply>): Promise<Reply> {
  const begun = performance.now()
  return ask().catch((error: unknown) => {
    if (error instanceof NoAnswer && performance.now() - begun < LONG) return ask()
    throw error
  })
}

let lastStamp = 0
/** The time of a request. No two have the same: it tells a new request from one that the browser repeats by itself. */
const nextStamp = () => (lastStamp = Math.max(Date.now(), lastStamp + 1))

/**
 * Sends a request. Resolves with the reply for every code that a page may act on; rejects with `Refusal` for any
 * other code, and with `NoAnswer` if no reply came. The message of both can be shown to the user.
 */
export async function request(endpoint: Endpoint, sent: object = {}): Promise<ApiReply> {
  const { form, empty, orEmpty, isRead } = api[endpoint]
  const [method, pattern] = endpoint.split(' ') as [string, string]
  const { path, params } = withPathValue(pattern, sent)
  const { token, clientInfo } = useSession()
  const headers = {
    'content-type': form.startsWith('JSON') ? 'application/json' : 'application/x-www-form-urlencoded',
    os: 'WXAPP',
    token,
    clientInfo: headerText(clientInfo),
  }

  const address = new URL(url_config + path)
  const inAddress = method === 'GET' || form.endsWith('QUERY')
  if (inAddress) address.search = formOf(params).toString()
  const inBody = inAddress ? {} : params
  const body = form.startsWith('JSON') ? JSON.stringify(inBody) : formOf(inBody).toString()

  function send() {
    const timestamp = String(nextStamp())
    const signed = { ...headers, timestamp, sign: sign(token, timestamp, path) }
    return exchange(address, { method, headers: signed, body: method === 'GET' ? undefined : body })
  }
  const reply = await (isRead ? orOnceMore(send) : send())
  const { errCode } = reply
  if ((errCodes.loginEnded as readonly number[]).includes(errCode)) endLogin(token, reply.errMsg)
  else if (errCode !== errCodes.success && !knownCodes.includes(errCode)) throw new Refusal(reply)
  else if (errCode === errCodes.success && token === expectedEnd?.token) expectedEnd = undefined
  if (errCode === errCodes.success && empty !== undefined) fillIn(reply, { data: empty }, orEmpty)
  // Some backends leave out what is null. To a page, data that is missing would still be on its way.
  reply.data ??= null
  return reply
}

/**
 * Puts in what a backend may leave out because there is nothing of it. `empty` says what that is, by its fields: 0 stands
 * for a sum, an array for a list, with what is in each of its rows, and an object for a record. A missing record stays
 * missing, unless `orEmpty` says that it is an empty one.
 */
function fillIn(record: object, empty: Empty, orEmpty = false) {
  const fields = record as Record<string, object | 0 | null | undefined>
  for (const [field, within] of Object.entries(empty))
    if (within === 0) fields[field] ??= 0
    else if (Array.isArray(within)) {
      const list = (fields[field] ??= []) as object[]
      const [inEach] = within
      if (inEach) for (const one of list) fillIn(one, inEach)
    } else {
      if (orEmpty) fields[field] ??= {}
      if (fields[field]) fillIn(fields[field], within, orEmpty)
    }
}

/** Fills in a parameter that ends the path, as in "/store/getClearLog/:jobId". */
function withPathValue(pattern: string, sent: object) {
  const [, head, name] = /^(.*\/):(\w+)$/.exec(pattern) ?? []
  if (!name) return { path: pattern, params: sent }
  const { [name]: value, ...params } = sent as Record<string, unknown>
  return { path: head + encodeURIComponent(String(value)), params }
}

async function exchange(address: URL, request: RequestInit) {
  const abort = new AbortController()
  // On a phone the shell sends POSTs in its own way and ignores the signal, so the reply has to race the timer.
  const aborted = new Promise<never>((_, reject) => abort.signal.addEventListener('abort', reject))
  // A timer that went on after the reply would keep the caller in memory.
  const timer = setTimeout(() => abort.abort(), TIMEOUT)
  let text: string
  try {
    // With a cache, Chromium makes a request wait for an equal one before it. One that hangs would hold up its
    // repetition.
    const sent = fetch(address, { ...request, cache: 'no-store', signal: abort.signal }).then((reply) =>
      reply.text(),
    )
    text = await Promise.race([sent, aborted])
  } catch {
    throw new NoAnswer(abort.signal.aborted ? '请求超时，请稍后重试' : '网络异常，请检查网络')
  } finally {
    clearTimeout(timer)
  }
  const reply = parse(text) as Partial<ApiReply> | undefined
  if (!reply) throw new NoAnswer('服务器没有响应，请稍后重试')
  // This reply came from a gateway, not from the backend, so nobody knows what the backend has done.
  if (reply.errCode === undefined) throw new NoAnswer(reply.errMsg || '请求失败')
  return reply as ApiReply
}

/** The signature covers path and login, but not the parameters. */
const sign = (token: string, timestamp: string, path: string) =>
  md5(`secret=${signSecret}&token=${token}&timestamp=${timestamp}&url=${path}`).toUpperCase()

function formOf(params: object) {
  const form = new URLSearchParams()
  for (const [name, value] of Object.entries(params)) {
    const isRecord = typeof value === 'object' && !Array.isArray(value)
    if (value === null) form.append(name, '')
    else if (value !== undefined) form.append(name, isRecord ? JSON.stringify(value) : String(value))
  }
  return form
}

/** JSON text for a header, which can carry only plain ASCII: all other characters are escaped. */
const headerText = (value: unknown) =>
  JSON.stringify(value).replace(
    /[^\x20-\x7e]/g,
    (char) => `\\u${char.charCodeAt(0).toString(16).padStart(4, '0')}`,
  )

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text && { errMsg: text.length < 100 && !text.includes('<') ? text : '' }
  }
}

/** Logs out because the backend has refused this login; ignored if another one has replaced it, or is about to. */
function endLogin(refused: string, reason: string) {
  const session = useSession()
  if (session.token !== refused || refused === replaced) return
  const tell = topPage()?.route !== 'pages/login/login'
  // The pages that were loading only say that they failed; this tells the user why.
  void session
    .logout()
    .then(() => tell && msg(expectedEnd?.token === refused ? expectedEnd.reason : reason, 3000))
}

let checking = false
/** Sends a harmless request to learn whether the login is still valid. If it isn't, the login page opens. */
export function checkLogin() {
  // Requests that hang would use up the few connections that a phone has.
  if (checking) return
  checking = true
  void sendPost('/api/appletMenu/getMenuList')
    .catch(() => {})
    .then(() => (checking = false))
}

let expectedEnd: { token: string; reason: string } | undefined
/** The token of a login that is being replaced: the backend ends it before the phone has the next one. */
let replaced: string | undefined

/**
 * For a request that replaces this login by another: a switch of store or role. If its reply gets lost, so does the
 * new login. If the old one then turns out to have ended, the login page shows `reason`.
 */
export async function replacingLogin<Reply extends ApiReply>(call: Promise<Reply>, reason: string) {
  const { token } = useSession()
  let done = false
  replaced = token
  try {
    const reply = await call
    done = reply.errCode === errCodes.success
    return reply
  } catch (error) {
    if (error instanceof NoAnswer) expectedEnd = { token, reason }
    throw error
  } finally {
    if (!done) {
      replaced = undefined
      checkLogin()
    }
  }
}

/** The data of a successful reply. Any other reply throws a `Refusal` with the backend's message. */
export async function dataOf<Data>(call: Promise<ApiReply<Data>>): Promise<Data> {
  const reply = await call
  if (reply.errCode !== errCodes.success) throw new Refusal(reply)
  return reply.data
}

/**
 * The text to show for a failure. An error of the program itself has an English message: that goes to the console,
 * and the user sees `otherwise`.
 */
export function reasonOf(error: unknown, otherwise = '操作失败') {
  if (error instanceof Refusal || error instanceof NoAnswer) return error.message || otherwise
  if (error instanceof Error && /\p{Script=Han}/u.test(error.message)) return error.message
  console.error(error)
  return otherwise
}
