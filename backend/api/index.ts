import { createHash } from 'node:crypto'
import {
  api as contract,
  errCodes,
  OWNER,
  same,
  STAFF,
  type Api,
  type ApiReply,
  type Endpoint,
  type Id,
} from '@contract'
import { Hono, type HonoRequest } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { accountEndpoints } from './account'
import { approvalEndpoints } from './approvals'
import type { Backend } from '../backend'
import { attendanceEndpoints } from './attendance'
import { businessEndpoints } from './business'
import { cardSaleEndpoints } from './cardSales'
import { catalogueEndpoints } from './catalogue'
import { checkoutEndpoints } from './checkout'
import { commissionEndpoints } from './commissions'
import { KeptReplies } from '../core/keptReplies'
import { listOf, parseJson } from '../core/params'
import { Refusal, refuse } from '../core/refusal'
import { contextWith, envelopeOf, type Context, type EndpointEntry } from '../endpoints'
import { guestEndpoints } from './guests'
import { handTagEndpoints } from './handTags'
import { memberReportEndpoints } from './memberReports'
import { memberEndpoints } from './members'
import { messageEndpoints } from './messages'
import { orderingEndpoints } from './ordering'
import { ownerEndpoints } from './owner'
import { ownClockEndpoints } from './ownClock'
import { reminderEndpoints } from './reminders'
import { reportEndpoints } from './reports'
import { roomEndpoints } from './rooms'
import { roomUpkeepEndpoints } from './rooms/upkeep'
import { defaultStoreOf, storeForOwner, storesWith } from '../rules/owners'
import { requireRight } from '../rules/rights'
import { staffReportEndpoints } from './staffReports'
import { stockEndpoints } from './stock'
import { storeAdminEndpoints } from './storeAdmin'
import { technicianEndpoints } from './technicians'
import { wineEndpoints } from './wine'
import type { Owner, World } from '../world'
import { workbenchEndpoints } from './workbench'

const all: Record<Endpoint, EndpointEntry> = {
  ...accountEndpoints,
  ...approvalEndpoints,
  ...attendanceEndpoints,
  ...businessEndpoints,
  ...cardSaleEndpoints,
  ...catalogueEndpoints,
  ...orderingEndpoints,
  ...ownClockEndpoints,
  ...ownerEndpoints,
  ...checkoutEndpoints,
  ...commissionEndpoints,
  ...wineEndpoints,
  ...workbenchEndpoints,
  ...reminderEndpoints,
  ...reportEndpoints,
  ...guestEndpoints,
  ...handTagEndpoints,
  ...memberEndpoints,
  ...memberReportEndpoints,
  ...messageEndpoints,
  ...roomEndpoints,
  ...roomUpkeepEndpoints,
  ...staffReportEndpoints,
  ...stockEndpoints,
  ...storeAdminEndpoints,
  ...technicianEndpoints,
}
const byName = new Map(Object.entries(all))
export const endpointNames = Object.keys(all) as Endpoint[]

/** Finds the endpoint of a request. Some paths end in a parameter: "/store/getClearLog/:jobId". */
function entryFor({
  name,
  params,
}: Pick<Asked, 'name' | 'params'>): [entry: EndpointEntry, params: Asked['params']] {
  const entry = byName.get(name)
  if (entry) return [entry, params]
  const [, head, value] = /^(.*\/)([^/]+)$/.exec(name) ?? []
  for (const one of byName.values()) {
    const [start, field] = one.name.split(':')
    if (field && start === head) return [one, { ...params, [field]: value }]
  }
  return refuse(`没有这个接口：${name}`, 404)
}

/** The longest request in bytes. Reading more would keep every other phone waiting. */
export const LONGEST_BODY = 1024 * 1024

const loginEnded = () => refuse('登录已失效，请重新登录', errCodes.loginEnded[0])

interface Asked {
  name: string
  token: string
  params: Record<string, unknown>
}

/**
 * The web API: checks signature and login, calls the handler, and wraps its result in the reply's envelope. A request that
 * comes a second time gets the first reply again.
 */
export function api(backend: Backend) {
  const app = new Hono()
  const replies = new KeptReplies(backend.time)
  const tooLong = { errCode: 413, errMsg: '请求内容过大', data: null }
  app.use(bodyLimit({ maxSize: LONGEST_BODY, onError: (c) => c.json(tooLong) }))
  app.all('*', async (c) => {
    const body = c.req.method === 'GET' ? '' : await c.req.text()
    const { token = '', timestamp = '', sign = '' } = c.req.header()
    const mark = [token, timestamp, sign, c.req.method, c.req.url, body].join('\n')
    const reply = replies.once(mark, () => replyFor(backend, c.req, body))
    return c.body(reply, 200, { 'content-type': 'application/json' })
  })
  return app
}

function replyFor(backend: Backend, req: HonoRequest, body: string): ApiReply {
  const name = `${req.method} ${req.path}`
  try {
    checkSignature(backend, req)
    const params = readParams(req, body)
    return answer(backend, { name, token: req.header('token') ?? '', params })
  } catch (error) {
    if (!(error instanceof Refusal)) console.error(name, error)
    else if (error.errCode === 404) console.error(`\n!!! ${error.message}\n`)
    const { errCode, message } =
      error instanceof Refusal ? error : { errCode: 500, message: '服务器内部错误' }
    return { errCode, errMsg: message, data: null }
  }
}

function answer(backend: Backend, asked: Asked) {
  const [entry, params] = entryFor(asked)
  return envelopeOf(entry.handle(params as never, contextOf(backend, entry, { ...asked, params }) as never))
}

/**
 * Calls an endpoint as the person with this phone number: for tests, and for the demo's terminal. Returns the whole
 * reply, and throws a `Refusal` where the request is refused.
 */
export async function replyTo<E extends Endpoint>(
  backend: Backend,
  phone: string,
  name: E,
  params: Api[E]['params'],
  storeId?: Id,
) {
  const { world, logins } = backend
  const staff = world.staff.find((one) => one.phone === phone && (!storeId || same(one.storeId, storeId)))
  const person =
    staff ?? world.owners.find((one) => one.phone === phone) ?? refuse(`没有手机号为 ${phone} 的人员`)
  const { token } = logins.start(staff ? STAFF : OWNER, person.id)
  try {
    return answer(backend, { name, token, params: params as Asked['params'] }) as ApiReply<Api[E]['data']> &
      Api[E]['extra']
  } finally {
    logins.end(token)
  }
}

/** The same, but returns only the reply's `data`. */
export const act = async <E extends Endpoint>(
  ...asked: Parameters<typeof replyTo<E>>
): Promise<Api[E]['data']> => (await replyTo<E>(...asked)).data

function checkSignature({ secret }: Backend, req: HonoRequest) {
  const text = `secret=${secret}&token=${req.header('token') ?? ''}&timestamp=${req.header('timestamp') ?? ''}&url=${req.path}`
  if (createHash('md5').update(text).digest('hex').toUpperCase() !== req.header('sign'))
    refuse('签名错误', 403)
}

/**
 * Reads the parameters, which must come as the contract says: a real backend finds them nowhere else. A few callers send a
 * bare list.
 */
function readParams(req: HonoRequest, body: string): Asked['params'] {
  const name = `${req.method} ${req.path}`
  const [{ name: endpoint }] = entryFor({ name, params: {} })
  const { form } = contract[endpoint]
  const query = req.query()
  if (req.method === 'GET') return query
  const isJson = form.startsWith('JSON')
  const isQuery = form.endsWith('QUERY')
  const isEmpty = !body || body === '{}'
  if (
    req.header('content-type')?.includes('json') !== isJson ||
    !(isQuery ? isEmpty : !Object.keys(query).length)
  )
    refuse(`请求格式有误，应为${form}：${name}`, 415)
  if (isQuery) return query
  if (isJson) return (body ? parseJson(body) : {}) as Asked['params']
  // A form sends a list as repeated keys or joined by commas; handlers always get commas.
  const sent = new URLSearchParams(body)
  return Object.fromEntries([...sent.keys()].map((key) => [key, sent.getAll(key).join(',')]))
}

/** Finds out who makes the request and for which store. Refuses whoever may not call the endpoint. */
function contextOf(backend: Backend, entry: EndpointEntry, { token, params }: Asked) {
  const { access, rights } = entry
  const context: Context = contextWith(backend, { token })
  if (access === 'anyone') return context
  const login = backend.logins.find(token) ?? loginEnded()
  const { world } = backend

  if (login.adminType === STAFF) {
    if (access === 'owner') refuse('没有权限')
    const staff = world.staff.find((person) => same(person.id, login.id)) ?? loginEnded()
    // Staff always act for the store of their login, whatever the request says.
    const store = world.storeOf(staff.storeId)
    if (!store.isOpen) refuse('门店已关闭，请重新登录', errCodes.loginEnded[0])
    if (rights.length) requireRight({ staff, store }, rights)
    return Object.assign(context, { staff, store })
  }
  if (access === 'staff') refuse('没有权限')
  const owner = world.owners.find((person) => same(person.id, login.id)) ?? loginEnded()
  const { store, openStores } = storesFor(world, entry, owner, params.storeId)
  Object.assign(context, { owner, openStores })
  if (store) return Object.assign(context, { store })
  // An owner who has lost all stores can still ask about their own account: only reading `store` is refused.
  return Object.defineProperty(context, 'store', { get: () => refuse('您还没有门店') })
}

/** Returns the store that an owner's request is about, and all stores that it could be about. */
function storesFor(world: World, { codes, mustNameStore }: EndpointEntry, owner: Owner, storeId: unknown) {
  const openStores = storesWith(world, owner, codes)
  if (storeId) {
    const [store, ...others] = listOf(storeId).map((id) => storeForOwner(world, owner, id, codes))
    if (mustNameStore && others.length) refuse('请选择一家门店')
    return { store: store ?? refuse('没有该门店的权限'), openStores }
  }
  if (mustNameStore) refuse('请选择门店')
  if (codes && !openStores.length) refuse('没有权限')
  const store = openStores.find((one) => one === defaultStoreOf(world, owner)) ?? openStores[0]
  return { store, openStores }
}
