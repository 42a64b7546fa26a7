import { errCodes, knownCodes, type Api, type ApiReply, type Endpoint, type PathOf } from '@contract'
import { md5 } from 'js-md5'
import { msg, topPage } from '@/frame'
import { useSession } from '@/store/session'
import { signSecret, url_config } from './config'
import { listReplies } from './listReplies'

const ContentTypeEnum = {
  FORM: 'application/x-www-form-urlencoded',
  JSON: 'application/json',
} as const
type ContentType = keyof typeof ContentTypeEnum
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

/** An endpoint's path, with or without a query. */
type Path<Method extends string> = PathOf<Method> | `${PathOf<Method>}?${string}`
type Bare<P extends string> = P extends `${infer Path}?${string}` ? Path : P
type CallOf<Method extends string, P extends string> = `${Method} ${Bare<P>}` extends infer E extends Endpoint
  ? Api[E]
  : never
type ReplyOf<C extends { data: unknown }> = ApiReply<C['data']> &
  (C extends { extra: infer Extra } ? Extra : unknown)
type Args<Params> = object extends Params
  ? [params?: Params, contentType?: ContentType]
  : [params: Params, contentType?: ContentType]

export const sendGet = <P extends Path<'GET'>>(path: P, ...args: Args<CallOf<'GET', P>['params']>) =>
  send('GET', path, ...args) as Promise<ReplyOf<CallOf<'GET', P>>>

export const sendPost = <P extends Path<'POST'>>(path: P, ...args: Args<CallOf<'POST', P>['params']>) =>
  send('POST', path, ...args) as Promise<ReplyOf<CallOf<'POST', P>>>

/** For the POSTs that take their parameters in the address and have an empty body. */
export const sendPostQuery = <P extends PathOf<'POST'>>(
  path: P,
  query: CallOf<'POST', P>['params'] & object,
  contentType?: ContentType,
) => send('POST', `${path}?${formOf(query)}`, {}, contentType) as Promise<ReplyOf<CallOf<'POST', P>>>

/**
 * Sends a request. Resolves with the reply for every code that a page may act on; rejects with `Refusal` for any
 * other code, and with `NoAnswer` if no reply came. The message of both can be shown to the user.
 */
async function send(
  method: string,
  pattern: string,
  sent: object | string = {},
  contentType: ContentType = 'FORM',
): Promise<ApiReply> {
  const { path, params } = withValue(pattern, sent)
  const session = useSession()
  const token = session.token
  const address = new URL(/^[a-z][a-z\d+.-]*:\/\//i.test(path) ? path : url_config + path)
  const headers: Record<string, string> = { 'content-type': ContentTypeEnum[contentType], os: 'WXAPP' }
  if (address.origin === new URL(url_config).origin) {
    const timestamp = String(Date.now())
    Object.assign(headers, {
      token,
      timestamp,
      sign: sign(token, timestamp, path),
      clientInfo: headerText(session.clientInfo),
    })
  }

  let body: string | undefined
  if (method === 'GET') {
    if (typeof params === 'object')
      for (const [name, value] of formOf(params)) address.searchParams.append(name, value)
  } else if (typeof params === 'string') body = params
  else body = contentType === 'JSON' ? JSON.stringify(params) : formOf(params).toString()

  const reply = await exchange(address, { method, headers, body })
  const { errCode } = reply
  if ((errCodes.loginEnded as readonly number[]).includes(errCode)) endLogin(token, reply.errMsg)
  else if (errCode !== errCodes.success && !knownCodes.includes(errCode)) throw new Refusal(reply)
  else if (errCode === errCodes.success && token === expectedEnd?.token) expectedEnd = undefined
  if (errCode === errCodes.success && `${method} ${pattern.split('?')[0]}` in listReplies) reply.data ??= []
  return reply
}

/** Fills in a parameter that ends the path, as in "/store/getClearLog/:jobId". */
function withValue(pattern: string, sent: object | string) {
  const [, head, name] = /^(.*\/):(\w+)$/.exec(pattern) ?? []
  if (!name || typeof sent === 'string') return { path: pattern, params: sent }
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
    const sent = fetch(address, { ...request, signal: abort.signal }).then((reply) => reply.text())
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

/** The signature covers path and login, but neither the query nor the parameters. */
function sign(token: string, timestamp: string, path: string) {
  return md5(
    `secret=${signSecret}&token=${token}&timestamp=${timestamp}&url=${path.split('?')[0]}`,
  ).toUpperCase()
}

function formOf(params: object) {
  const form = new URLSearchParams()
  for (const [name, value] of Object.entries(params))
    if (value !== undefined)
      form.append(
        name,
        value === null
          ? ''
          : typeof value === 'object' && !Array.isArray(value)
            ? JSON.stringify(value)
            : String(value),
      )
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

/** Logs out because the backend has refused this login; ignored if another login has replaced it meanwhile. */
function endLogin(refused: string, reason: string) {
  const session = useSession()
  if (session.token !== refused) return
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
  void send('POST', '/api/appletMenu/getMenuList')
    .catch(() => {})
    .then(() => (checking = false))
}

let expectedEnd: { token: string; reason: string } | undefined

/**
 * For a request that replaces this login by another: a switch of store or role. If its reply gets lost, so does the
 * new login. If the old one then turns out to have ended, the login page shows `reason`.
 */
export async function replacingLogin<Reply>(call: Promise<Reply>, reason: string) {
  const { token } = useSession()
  try {
    return await call
  } catch (error) {
    if (error instanceof NoAnswer) {
      expectedEnd = { token, reason }
      checkLogin()
    }
    throw error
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
