import type { Id } from '@contract'

/** Events by which pages tell each other what has changed, without importing one another. */
export interface Events {
  /** Reload the technician's own state. */
  FreshHome: void
  /** Reload the message list. */
  FreshMsg: void
  /** Requests have been decided, on this phone or another: lists drop these rows at once, and then reload. */
  FreshTodos: { id?: Id; type?: Id }[]
  /** The user tapped a notice about to-dos: the message tab shows them, even if it is open already. */
  jobTask: void
  /** Reload the technician's own bookings. */
  FreshReservation: void
  /** Play this voice prompt, 1 to 13. */
  audioPlaybackIndex: number
  /** A push message has arrived; `lastMessage` of the session is the newest. */
  msgChange: void
  /** Send this phone's push client id to the backend again. */
  uploadCid: void
  /** The store or the settings of the workbench have changed: the workbench reloads, even if it is open already. */
  updateStudio: void
  /** The number on the messages item of the tab bar. */
  msgCount: number
  /** A member has been bound to a room or a tag. An event, because the user may have left the page that did it. */
  memberBound: void
  /**
   * A member's remark or tags have been saved, or with `cards` what is on their cards has changed. Searches below still
   * show them as they were.
   */
  memberChanged: { cards: boolean }
  /** An owner has chosen the dates of a report: the reports below it in the stack take the same dates. */
  chooseTime2: { first: string; last: string }
  /** A hand tag has been returned. An event, because the user may have left the page that did it. */
  tagReturned: void
  /** This phone has changed a room or a technician: the live link has to tell of it. The value says when it was sent. */
  ownChange: number
  /** A checkout has tried to release its lock; the value says whether the lock is free now. */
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

/**
 * Listens until the returned function is called. Pages use `usePage().listen`, which stops by itself when they close.
 */
export function on<K extends keyof Events>(event: K, listener: (value: Events[K]) => void): () => void {
  const set = listeners.get(event) ?? new Set()
  listeners.set(event, set.add(listener as Listener))
  return () => set.delete(listener as Listener)
}
