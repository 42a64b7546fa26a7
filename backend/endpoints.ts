import { errCodes, same, type Api, type ApiReply, type Endpoint, type Id, type ReportCode } from '@contract'
import type { Backend } from './backend'
import type { Received } from './core/params'
import { refuse } from './core/refusal'
import { storeForOwner } from './rules/owners'
import type { Owner, Right, Staff, Store } from './world'

export type ParamsOf<E extends Endpoint> = Received<Api[E]['params']>

/** What every handler gets besides its parameters. */
export type Context = Backend & {
  /** The request's login token; empty if nobody is signed in. */
  token: string
}
export type StaffContext = Context & { staff: Staff; store: Store }
/**
 * `store` is the owner's store that the request names, else their default one; see also `findInOwnStores`. `openStores`
 * are all stores of theirs that this request may be about.
 */
export type OwnerContext = Context & { owner: Owner; store: Store; openStores: Store[] }
/** For endpoints that both roles call. `store` is that of a staff member's login, or the one that an owner names. */
export type EitherContext = Context & { staff?: Staff; owner?: Owner; store: Store; openStores?: Store[] }

interface Contexts {
  anyone: Context
  staff: StaffContext
  owner: OwnerContext
  either: EitherContext
}
export type Access = keyof Contexts

/** The result of a handler whose reply has more fields than `data`. */
class Enveloped<Data, Extra> {
  constructor(
    private readonly data: Data,
    private readonly extra: Extra,
  ) {}

  open = () => ({ ...this.extra, data: this.data })
}

/**
 * A handler returns this to give its successful reply an `errMsg`, or the fields that the contract puts beside `data`.
 */
export const withEnvelope = <Data, Extra extends object>(data: Data, extra: Extra) =>
  new Enveloped(data, extra)

/** The reply to a request that has succeeded. */
export const envelopeOf = (answer: unknown): ApiReply => ({
  errCode: errCodes.success,
  errMsg: '',
  ...(answer instanceof Enveloped ? answer.open() : { data: answer ?? null }),
})

/**
 * What a handler may return. If `data` may be null it needn't return anything; if the contract requires fields beside
 * `data`, it must use `withEnvelope`.
 */
export type Answer<Data, Extra> =
  | Enveloped<Data, Extra & { errMsg?: string }>
  | (object extends Extra ? Data | (null extends Data ? void : never) : never)

type Handler<E extends Endpoint, C> = (
  params: ParamsOf<E>,
  context: C,
) => Answer<Api[E]['data'], Api[E]['extra']>

/** What an endpoint requires of an owner, besides having a store. */
export interface OwnerTerms {
  /** The owner needs one of these report codes in the store that the request is about. */
  codes?: ReportCode[]
  /** The request must name exactly one store. Without this, a request that names none is about the default store. */
  mustNameStore?: boolean
}

export interface EndpointEntry extends OwnerTerms {
  name: Endpoint
  access: Access
  rights: Right[]
  handle: (params: never, context: never) => unknown
}

const isRight = (term: Right | OwnerTerms): term is Right =>
  typeof term === 'number' || 'menu' in term || 'tile' in term

/** The endpoints that have a handler already. */
const handled = new Set<Endpoint>()

/**
 * The endpoints of one business, and who may call them. Staff need one of the rights that are named, owners one of the
 * codes; both are checked anew at every request.
 *
 *     endpoints('either', { … }, { menu: '会员查询' }, { codes: [reportCodes.memberSearch] })
 *     endpoints('owner', { … }, { codes: [reportCodes.businessStatistics], mustNameStore: true })
 *
 * The owner needs the codes in the store that the request names as `storeId`; if it names several, joined by commas, in
 * each of them. For a request that names a record instead, `findInOwnStores` looks only in stores where the owner has a
 * code. A handler that learns of the store in another way calls `requireReportCode`.
 */
export function endpoints<A extends Access, Names extends Endpoint>(
  access: A,
  handlers: { [E in Names]: Handler<E, Contexts[A]> },
  ...terms: (Right | OwnerTerms)[]
): Record<Names, EndpointEntry> {
  const rights = terms.filter(isRight)
  const ownerTerms: OwnerTerms = Object.assign({}, ...terms.filter((term) => !isRight(term)))
  const entries = {} as Record<Names, EndpointEntry>
  for (const name in handlers) {
    if (handled.has(name)) throw new Error(`There are two handlers for ${name}`)
    handled.add(name)
    entries[name] = { name, access, rights, ...ownerTerms, handle: handlers[name] }
  }
  return entries
}

/**
 * Returns the owner's store with this id; refuses if it isn't theirs, or if they have none of the codes there. For
 * handlers that learn only from a record which store a request is about.
 */
export const requireReportCode = ({ world, owner }: OwnerContext, storeId: Id, codes: ReportCode[]): Store =>
  storeForOwner(world, owner, storeId, codes)

/**
 * All stores that a request may be about: for staff that of their login, for an owner those in which they may call the
 * endpoint.
 */
export function storesOf(context: EitherContext): Store[] {
  const { openStores } = context
  if (!openStores) return [context.store]
  return openStores.length ? [...new Set([context.store, ...openStores])] : []
}

/**
 * The same context with these fields added or replaced. The original keeps its own fields, and what changes in it later
 * shows here too.
 */
export const contextWith = <C extends object, Fields extends object>(context: C, fields: Fields) =>
  Object.assign(Object.create(context) as C, fields)

/**
 * For a request that names a record but not its store. Looks for the record in every store that the person may use, and
 * returns it with the context that naming the store would have given.
 */
export function findInOwnStores<C extends EitherContext, T extends { id: Id }>(
  context: C,
  recordsIn: (store: Store) => T[],
  id: unknown,
  what: string,
): [record: T, there: C] {
  for (const store of storesOf(context)) {
    const record = recordsIn(store).find((one) => same(one.id, id))
    if (record) return [record, contextWith(context, { store })]
  }
  return refuse(`${what}不存在`)
}

/** A command that can be typed into the demo's terminal to make something happen. */
export interface Command {
  /** Help text: the command's arguments, and what it does. */
  usage: string
  /** Gets the words after the command's name. Its result is printed. */
  run: (backend: Backend, words: string[]) => unknown
}
