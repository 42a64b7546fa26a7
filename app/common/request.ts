import { errCodes, knownCodes, type Api, type ApiReply, type Endpoint, type PathOf } from '@contract'
import { md5 } from 'js-md5'
import { msg, topPage } from '@/frame'
import { useSession } from '@/store/session'
import { signSecret, url_config } from './config'
import { listReplies } from './listReplies'

export const ContentTypeEnum = {
  FORM: 'application/x-www-form-urlencoded',
  JSON: 'application/json',
} as const
type ContentType = keyof typeof ContentTypeEnum
const TIMEOUT = 60_000

/** The backend has answered, and has done nothing. */
export class Refusal extends Error {
  readonly errCode: number
  constructor({ errCode, errMsg }: ApiReply) {
    super(errMsg || '请求失败')
    this.errCode = errCode
  }
}

/** No answer came: nobody knows whether the backend has done it. */
export class NoAnswer extends Error {}

/** Nothing was sent, for a reason that stands alone: what a page says about a failure doesn't fit it. */
export class NotSent extends Error {}

/** An endpoint's path; a query may follow it. */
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

/** For the POSTs that take their parameters in the address, and nothing in their body. */
export const sendPostQuery = <P extends PathOf<'POST'>>(
  path: P,
  query: CallOf<'POST', P>['params'] & object,
  contentType?: ContentType,
) => send('POST', `${path}?${formOf(query)}`, {}, contentType) as Promise<ReplyOf<CallOf<'POST', P>>>

/**
 * Sends a request; resolves with the reply for every code that a page may act on, and rejects for any other with a
 * `Refusal`, without a reply with `NoAnswer`. Both carry a reason that can be shown to the user.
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

/** Some paths end in one of the parameters: "/store/getClearLog/:jobId". */
function withValue(pattern: string, sent: object | string) {
  const [, head, name] = /^(.*\/):(\w+)$/.exec(pattern) ?? []
  if (!name || typeof sent === 'string') return { path: pattern, params: sent }
  const { [name]: value, ...params } = sent as Record<string, unknown>
  return { path: head + encodeURIComponent(String(value)), params }
}

async function exchange(address: URL, request: RequestInit) {
  const abort = new AbortController()
  // A phone's shell sends a POST by its own means, which know nothing of the signal: the reply has to race the timer.
  const aborted = new Promise<never>((_, reject) => abort.signal.addEventListener('abort', reject))
  // A timer that ran on after the reply would keep whoever asked in memory.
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
  // What a gateway says in the backend's place tells nothing of what the backend has done.
  if (reply.errCode === undefined) throw new NoAnswer(reply.errMsg || '请求失败')
  return reply as ApiReply
}

/** Signs path and login; the query and the parameters aren't covered. */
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

/** JSON text that a header can carry: every other character than plain ASCII is escaped. */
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

/** Ends the login that the backend refused, once, and only while it is still the current one. */
function endLogin(refused: string, reason: string) {
  const session = useSession()
  if (session.token !== refused) return
  const tell = topPage()?.route !== 'pages/login/login'
  // Pages that were asking say that they failed; the user needs to know why.
  void session
    .logout()
    .then(() => tell && msg(expectedEnd?.token === refused ? expectedEnd.reason : reason, 3000))
}

let checking = false
/** Asks for no other reason than to learn whether the login still holds; one that has ended leads to the login page. */
export function checkLogin() {
  // Questions that hang would take up the few connections that a phone has.
  if (checking) return
  checking = true
  void send('POST', '/api/appletMenu/getMenuList')
    .catch(() => {})
    .then(() => (checking = false))
}

let expectedEnd: { token: string; reason: string } | undefined

/**
 * For a request that ends this login and answers with another: a switch of store or role. When its reply gets lost, the
 * new login is lost with it. If the old one turns out to be over, the login page says `reason`.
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

/** The data of a successful reply; anything else throws, with the backend's message. */
export async function dataOf<Data>(call: Promise<ApiReply<Data>>): Promise<Data> {
  const reply = await call
  if (reply.errCode !== errCodes.success) throw new Refusal(reply)
  return reply.data
}

/** What to tell the user about a failure. A fault of the program itself, which speaks English, is for its log. */
export function reasonOf(error: unknown, otherwise = '操作失败') {
  if (error instanceof Refusal || error instanceof NoAnswer) return error.message || otherwise
  if (error instanceof Error && /\p{Script=Han}/u.test(error.message)) return error.message
  console.error(error)
  return otherwise
}
