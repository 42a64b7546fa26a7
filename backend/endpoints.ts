import { errCodes, same, type Api, type ApiReply, type Endpoint, type Id } from '@contract'
import type { Backend } from './backend'
import type { Received } from './core/params'
import { refuse } from './core/refusal'
import type { Owner, Right, Staff, Store } from './world'

export type ParamsOf<E extends Endpoint> = Received<Api[E]['params']>

/** What every handler gets besides its parameters. */
export type Context = Backend & {
  /** The request's token; empty for a stranger. */
  token: string
}
export type StaffContext = Context & { staff: Staff; store: Store }
/** `store` is the one of theirs that the request names, else their default one: see also `reach`. */
export type OwnerContext = Context & { owner: Owner; store: Store }
/** Asked by both roles: staff for the store of their login, an owner for the one of theirs that is named. */
export type EitherContext = Context & { staff?: Staff; owner?: Owner; store: Store }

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

export interface EndpointEntry {
  name: Endpoint
  access: Access
  rights: Right[]
  handle: (params: never, context: never) => unknown
}

/** The endpoints of one business, and who may ask them. Where rights are named, staff need one of them. */
export function endpoints<A extends Access>(
  access: A,
  handlers: { [E in Endpoint]?: Handler<E, Contexts[A]> },
  ...rights: Right[]
): EndpointEntry[] {
  return Object.entries(handlers).map(([name, handle]) => ({
    name: name as Endpoint,
    access,
    rights,
    handle: handle as EndpointEntry['handle'],
  }))
}

/** The stores that somebody can reach: for staff that of the login, for an owner all of the account. */
export const storesOf = ({ world, owner, store }: EitherContext): Store[] =>
  owner ? [store, ...owner.storeIds.filter((id) => id !== store.id).map(world.storeOf)] : [store]

/**
 * For a request that names a record but not its store: the record, looked for in every store that the person can reach,
 * and the context as if the request had named that store.
 */
export function reach<C extends EitherContext, T extends { id: Id }>(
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
