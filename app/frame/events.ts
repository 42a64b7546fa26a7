import type { Id } from '@contract'

/** What pages tell each other without knowing one another. */
export interface Events {
  /** Reload the technician's own state. */
  FreshHome: string
  /** Reload the message list. */
  FreshMsg: string
  /** Requests have been decided, here or elsewhere: these leave the lists at once, which then reload. */
  FreshTodos: { id?: Id; type?: Id }[]
  /** A tapped notice asks for the to-dos: the message tab opens them even where it is already shown. */
  jobTask: void
  /** Reload the technician's own bookings. */
  FreshReservation: string
  /** Send this phone's push client id to the backend again. */
  uploadCid: string | number
  /** The store or the workbench's own settings have changed: it reloads even where it is already shown. */
  updateStudio: void
  /** The number on the messages item of the tab bar. */
  msgCount: number
  /** A member has been bound to a room or a tag: the user may have gone back before that. */
  memberBound: void
  /** An owner has chosen the dates of a report: the reports below take them, too. */
  chooseTime2: { first: string; last: string }
  /** A hand tag has been returned: the user may have gone back before that. */
  tagReturned: void
  /** A checkout has tried to release its lock: whether it is free now. */
  lockRelease: boolean
}

type Listener = (value: never) => void
const listeners = new Map<keyof Events, Set<Listener>>()

export function emit<K extends keyof Events>(
  event: K,
  ...[value]: Events[K] extends void ? [] : [Events[K]]
) {
  for (const listener of [...(listeners.get(event) ?? [])]) (listener as (value: unknown) => void)(value)
}

/** Listens until the returned function is called. Pages use `usePage().listen`, which ends with them. */
export function on<K extends keyof Events>(event: K, listener: (value: Events[K]) => void): () => void {
  const set = listeners.get(event) ?? new Set()
  listeners.set(event, set.add(listener as Listener))
  return () => set.delete(listener as Listener)
}
