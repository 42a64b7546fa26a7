import { errCodes, knownCodes, type Api, type ApiReply, type Endpoint, type PathOf } from '@contract'
import { md5 } from 'js-md5'
import { msg, topPage } from '@/frame'
import { useSession } from '@/store/session'
import { signSecret, url_config } from './config'

export const ContentTypeEnum = {
  FORM: 'application/x-www-form-urlencoded',
  JSON: 'application/json',
} as const
const TIMEOUT = 60_000

/** An endpoint's path; a query may follow it. */
type Path<Method extends string> = PathOf<Method> | `${PathOf<Method>}?${string}`
type Bare<P extends string> = P extends `${infer Path}?${string}` ? Path : P
type CallOf<Method extends string, P extends string> = `${Method} ${Bare<P>}` extends infer E extends Endpoint
  ? Api[E]
  : never
type Args<Params> = object extends Params
  ? [params?: Params, contentType?: string]
  : [params: Params, contentType?: string]

export const sendGet = <P extends Path<'GET'>>(path: P, ...args: Args<CallOf<'GET', P>['params']>) =>
  send<CallOf<'GET', P>['data']>('GET', path, ...args)

export const sendPost = <P extends Path<'POST'>>(path: P, ...args: Args<CallOf<'POST', P>['params']>) =>
  send<CallOf<'POST', P>['data']>('POST', path, ...args)

/**
 * Sends a request; resolves with the reply for every code that a page may act on, and rejects for any other with a reason
 * that can be shown to the user.
 */
async function send<Data>(
  method: string,
  path: string,
  params: object | string = {},
  contentType = '',
): Promise<ApiReply<Data>> {
  const session = useSession()
  const token = session.token
  const address = new URL(/^[a-z][a-z\d+.-]*:\/\//i.test(path) ? path : url_config + path)
  const type = contentType === 'JSON' ? ContentTypeEnum.JSON : ContentTypeEnum.FORM
  const headers: Record<string, string> = { 'content-type': type, os: 'WXAPP' }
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

  let reply: ApiReply<Data> | undefined
  try {
    const response = await fetch(address, { method, headers, body, signal: AbortSignal.timeout(TIMEOUT) })
    const text = await response.text()
    reply = parse(text) as ApiReply<Data> | undefined
  } catch (error) {
    throw new Error(
      (error as Error).name === 'TimeoutError' ? '请求超时，请稍后重试' : '网络异常，请检查网络',
    )
  }
  if (!reply) throw new Error('服务器没有响应，请稍后重试')

  const { errCode } = reply
  if ((errCodes.loginEnded as readonly number[]).includes(errCode)) endLogin(token, reply.errMsg)
  else if (errCode !== errCodes.success && !knownCodes.includes(errCode))
    throw new Error(reply.errMsg || '请求失败')
  return reply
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
  void session.logout().then(() => tell && msg(reason))
}

/** The data of a successful reply; anything else throws, with the backend's message. */
export async function dataOf<Data>(call: Promise<ApiReply<Data>>): Promise<Data> {
  const reply = await call
  if (reply.errCode !== errCodes.success) throw new Error(reply.errMsg || '请求失败')
  return reply.data
}

/** What to tell the user about a failure. */
export const reasonOf = (error: unknown, otherwise = '操作失败') =>
  (error instanceof Error && error.message) || otherwise

/** Tells the user when a request brings no result at all; a refused one stays quiet. */
export const telling = <Data>(call: Promise<ApiReply<Data>>, text = (reason: string) => reason) =>
  call.catch((error: unknown) => {
    msg(text(reasonOf(error)))
    throw error
  })

/**
 * A request behind a tap. Answers with the reply when it succeeded; a failure shows its reason, or the text given for
 * it: `refused` for a reply with another code, `thrown` for a request that brought no result.
 */
export async function attempt<Data>(
  call: Promise<ApiReply<Data>>,
  texts: { refused?: string; thrown?: string; duration?: number } = {},
): Promise<ApiReply<Data> | undefined> {
  try {
    const reply = await call
    if (reply.errCode === errCodes.success) return reply
    msg(texts.refused ?? (reply.errMsg || '操作失败'), texts.duration)
  } catch (error) {
    msg(texts.thrown ?? reasonOf(error), texts.duration)
  }
  return undefined
}
