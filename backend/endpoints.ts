import { errCodes, same, type Api, type ApiReply, type Endpoint, type Id, type ReportCode } from '@contract'
import type { Backend } from './backend'
import type { Received } from './core/params'
import { refuse } from './core/refusal'
import { storeForOwner } from './rules/owners'
import type { Owner, Right, Staff, Store } from './world'

export type ParamsOf<E extends Endpoint> = Received<Api[E]['params']>

/** What every handler gets besides its parameters. */
export type Context = Backend & {
  /** The request's token; empty for a stranger. */
  token: string
}
export type StaffContext = Context & { staff: Staff; store: Store }
/**
 * `store` is the one of theirs that the request names, else their default one: see also `findInOwnStores`. `openStores` are all of
 * their stores that this request may be about.
 */
export type OwnerContext = Context & { owner: Owner; store: Store; openStores: Store[] }
/** Asked by both roles: staff for the store of their login, an owner for the one of theirs that is named. */
export type EitherContext = Context & { staff?: Staff; owner?: Owner; store: Store; openStores?: Store[] }

interface Contexts {
  anyone: Context
  staff: StaffContext
  owner: OwnerContext
  either: EitherContext
}
export type Access = keyof Contexts

/** A success whose envelope holds more than `data`. */
class Enveloped<Data, Extra> {
  constructor(
    private readonly data: Data,
    private readonly extra: Extra,
  ) {}

  open = () => ({ ...this.extra, data: this.data })
}

/** What a handler answers to give its success an `errMsg`, or the fields that the contract puts beside `data`. */
export const withEnvelope = <Data, Extra extends object>(data: Data, extra: Extra) =>
  new Enveloped(data, extra)

/** The reply to a request that has succeeded. */
export const envelopeOf = (answer: unknown): ApiReply => ({
  errCode: errCodes.success,
  errMsg: '',
  ...(answer instanceof Enveloped ? answer.open() : { data: answer ?? null }),
})

/** Where the reply carries nothing, a handler needn't return anything; where it must carry more, bare data won't do. */
export type Answer<Data, Extra> =
  | Enveloped<Data, Extra & { errMsg?: string }>
  | (object extends Extra ? Data | (null extends Data ? void : never) : never)

type Handler<E extends Endpoint, C> = (
  params: ParamsOf<E>,
  context: C,
) => Answer<Api[E]['data'], Api[E]['extra']>

/** What an owner needs for an endpoint besides one of the stores of their account. */
export interface OwnerTerms {
  /** One of these report codes, in the store that the request is about. */
  codes?: ReportCode[]
  /** The request has to name exactly one store; otherwise one that names none is about the default store. */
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

/**
 * The endpoints of one business, and who may ask them. Staff need one of the rights that are named, owners one of the
 * codes; both are looked up anew at every request.
 *
 *     endpoints('either', { … }, { menu: '会员查询' }, { codes: [reportCodes.memberSearch] })
 *     endpoints('owner', { … }, { codes: [reportCodes.businessStatistics], mustNameStore: true })
 *
 * The codes count in the store that the request names as `storeId`; if it names several, joined by commas, in each of
 * them. Where it names a record instead, `findInOwnStores` finds only those of stores in which the owner has a code. A handler that
 * learns of the store in another way asks `requireReportCode`.
 */
export function endpoints<A extends Access>(
  access: A,
  handlers: { [E in Endpoint]?: Handler<E, Contexts[A]> },
  ...terms: (Right | OwnerTerms)[]
): EndpointEntry[] {
  const rights = terms.filter(isRight)
  const ownerTerms: OwnerTerms = Object.assign({}, ...terms.filter((term) => !isRight(term)))
  return Object.entries(handlers).map(([name, handle]) => ({
    name: name as Endpoint,
    access,
    rights,
    ...ownerTerms,
    handle: handle as EndpointEntry['handle'],
  }))
}

/**
 * The store with this id, if it is one of the owner's and they have one of the codes there; else a refusal. For handlers
 * that find out only by themselves which store a request is about.
 */
export const requireReportCode = ({ world, owner }: OwnerContext, storeId: Id, codes: ReportCode[]): Store =>
  storeForOwner(world, owner, storeId, codes)

/** The stores that a request can be about: for staff that of the login, for an owner all in which they may ask it. */
export function storesOf(context: EitherContext): Store[] {
  const { openStores } = context
  if (!openStores) return [context.store]
  return openStores.length ? [...new Set([context.store, ...openStores])] : []
}

/**
 * For a request that names a record but not its store: the record, looked for in every store that the person can reach,
 * and the context as if the request had named that store.
 */
export function findInOwnStores<C extends EitherContext, T extends { id: Id }>(
  context: C,
  recordsIn: (store: Store) => T[],
  id: unknown,
  what: string,
): [record: T, there: C] {
  for (const store of storesOf(context)) {
    const record = recordsIn(store).find((one) => same(one.id, id))
    if (record) return [record, Object.assign(Object.create(context) as C, { store })]
  }
  return refuse(`${what}不存在`)
}

/** Something that whoever tries the demo can make happen from the terminal. */
export interface Command {
  /** What follows the command's name, and what it does. */
  usage: string
  /** Gets the words after the name; what it answers is printed. */
  run: (backend: Backend, words: string[]) => unknown
}
