import type { Api, Endpoint } from '@contract'
import type { Backend } from './backend'
import type { Received } from './core/params'
import type { Owner, Staff, Store } from './world'

export type ParamsOf<E extends Endpoint> = Received<Api[E]['params']>

/** What every handler gets besides its parameters. */
export type Context = Backend & {
  /** The request's token; empty for a stranger. */
  token: string
}
export type StaffContext = Context & { staff: Staff; store: Store }
/** The owner's requests name their store; `store` is it, and it is one of theirs. */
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

/** Where the reply carries nothing, a handler needn't return anything. */
type Answer<Data> = Data | (null extends Data ? void : never)

type Handler<E extends Endpoint, C> = (params: ParamsOf<E>, context: C) => Answer<Api[E]['data']>

export interface EndpointEntry {
  name: Endpoint
  access: Access
  /** The group of the permission menu without which staff are refused. */
  right?: string
  handle: (params: never, context: never) => unknown
}

/** The endpoints of one business, and who may ask them. */
export function endpoints<A extends Access>(
  access: A,
  handlers: { [E in Endpoint]?: Handler<E, Contexts[A]> },
  right?: string,
): EndpointEntry[] {
  return Object.entries(handlers).map(([name, handle]) => ({
    name: name as Endpoint,
    access,
    right,
    handle: handle as EndpointEntry['handle'],
  }))
}
