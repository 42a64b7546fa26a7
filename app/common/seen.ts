import type { Api, Endpoint, Ground } from '@contract'
import { askHere } from './askHere'
import { toastReason } from './feedback'
import { freshly, inBackground, soon } from './looks'
import { showAnew } from '@/frame'
import { shownOnBoards } from './ownChange'
import { hasOwnText, NoAnswer, NotRead, NotSent, reasonOf, Refusal, request } from './request'

/*
 * Between the moment when the user looks at something and the moment when the request is sent, a colleague may change
 * it: other guests are in the room, or the remark was completed. What a request takes for granted stands beside its
 * endpoint in `contract/`; the type check then asks for a look at each.
 */

/** What the user saw has changed since, so nothing was sent. */
export class Outdated extends NotSent {}

/** Something that the user has seen, and that can be looked at again. */
export interface Seen<G extends Ground, Now = unknown, First = Now> {
  ground: G
  /** As it was when the user saw it; `undefined` if it couldn't be read then. */
  readonly first: Promise<First | undefined>
  /**
   * Returns it as it is now. Rejects with `NotSent` if it has changed since `first`, or can't be read. Whoever reads it
   * anyway passes that as `now`, before the reply has come: on a slow line the user would seem to have taken so long.
   */
  check(now?: Promise<Now>): Promise<Now>
  /** What the user has to agree to first, now that it is like this. */
  question?(now: Now): Question | undefined
}

interface Sight<Now, First> {
  /** What it is, in the user's words: "房间【804】". */
  name: string
  read: () => Promise<Now>
  /** What the screen tells of it already. Without this it is read at once, in the background. */
  shown?: First
  /** Puts in what the screen has shown where that differs from the first look. */
  asSeen?: (first: First) => First
}

/**
 * Says what has changed since the first look; nothing if it is still the same. After a refusal the user has been told, and
 * the next try compares with what was found then. A request that itself holds what the user saw, such as a clock that is
 * to be replaced, mustn't rely on that: compare `now` with what is sent.
 */
type Change<First, Now> = (first: First, now: Now) => string | false | undefined

/** Marks a failed look as `NotRead`: nothing was sent yet, so nobody must think that a request may have arrived. */
export const reading = <Now>(read: Promise<Now>) =>
  read.catch((error: unknown) => {
    throw error instanceof NotSent ? error : new NotRead(reasonOf(error), { cause: error })
  })

/**
 * Some people may send a request, but may not read what it is about. If the look is refused, this resolves with
 * nothing, and the request is sent all the same.
 */
export const ifPermitted = <Now>(look: Promise<Now>): Promise<Now | undefined> =>
  reading(look).catch((error: Error) => {
    if (!(error.cause instanceof Refusal)) throw error
    return undefined
  })

/**
 * `Promise.all` for looks. If one has found a change, the user is told of it, even if another one has failed earlier: the
 * next try takes the change for known.
 */
export async function allLooks<Looks extends readonly unknown[] | []>(looks: Looks) {
  const outcomes = await Promise.allSettled(looks)
  const failures = outcomes.map((one) => (one.status === 'rejected' ? (one.reason as unknown) : undefined))
  const found = failures.filter(hasOwnText)
  const texts = new Set(found.map(({ message }) => message))
  if (texts.size > 1) throw new Outdated([...texts].join('\n'))
  if (found[0]) throw found[0]
  return Promise.all(looks)
}

/** What the user has seen of something, for requests that take different things for granted. */
export interface Memory<First, Now> {
  readonly first: Promise<First | undefined>
  check(change: Change<First, Now>, now?: Promise<Now>): Promise<Now>
}

/** In so many milliseconds no guests leave and no others take their place. */
const MOMENT = 5000

/** Remembers what the user sees now. */
export function remember<First, Now>(sight: Sight<Now, First>): Memory<First, Now> {
  const { name, read, shown, asSeen = (first) => first } = sight
  const look = freshly(read)
  const seenAt = performance.now()
  /** A look tells all that the screen could, so it can take the place of the first one. */
  const asFirst = (now: Now) => now as unknown as First
  /** In a box, because what was seen may itself be nothing. Without the box it couldn't be read. */
  const boxed = (first: First) => ({ first })
  let known: Promise<{ first: First } | undefined> =
    shown === undefined
      ? inBackground(() => look().then((now) => boxed(asSeen(asFirst(now)))))
      : Promise.resolve(boxed(shown))

  async function check(change: Change<First, Now>, given?: Promise<Now>) {
    const begun = performance.now()
    const took = () => performance.now() - begun
    const now = await reading(look(given))
    // On a slow line the first look may still be on its way: it gets as much time again.
    let before = await soon(known, Math.max(500, 2 * took()))
    if (!before && begun - seenAt < MOMENT) {
      // Whoever acts a moment after they have looked means whom this look has found.
      before = boxed(asSeen(asFirst(now)))
      known = Promise.resolve(before)
    }
    const changed = before && change(before.first, now)
    if (before && !changed) return now
    // The user is told and has to submit again. From then on, this look counts as the first: otherwise every further try
    // would be refused for the same reason.
    known = Promise.resolve(boxed(asFirst(now)))
    if (!changed) throw new NotSent(`没能核对${name}，请确认后再次提交`)
    showAnew()
    throw new Outdated(changed)
  }
  return {
    get first() {
      return known.then((seen) => seen?.first)
    },
    check,
  }
}

/** Makes what was seen the ground of a request. */
export const groundIn = <G extends Ground, First, Now>(
  ground: G,
  memory: Memory<First, Now>,
  change: Change<First, Now>,
): Seen<G, Now, First> => ({
  ground,
  get first() {
    return memory.first
  },
  check: (now) => memory.check(change, now),
})

/** Remembers what the user sees now, for one kind of request. */
export const see = <G extends Ground, First, Now>(
  ground: G,
  { change, ...sight }: Sight<Now, First> & { change: Change<First, Now> },
): Seen<G, Now, First> => groundIn(ground, remember(sight), change)

/** Several of a kind as one, for a request that is about all of them. One that may not be read hides no other. */
export const seeAll = <G extends Ground>(ground: G, all: Seen<G>[]): Seen<G> => ({
  ground,
  first: Promise.all(all.map(({ first }) => first)),
  check: () => allLooks(all.map((one) => ifPermitted(one.check()))),
})

/**
 * What a look has just found, for a request that follows on it at once. On a slow line the other looks may have taken
 * longer, and `sendSeen` would then look again.
 */
export const justSeen = <G extends Ground, Now>(ground: G, now: Now): Seen<G, Now, Now> => ({
  ground,
  first: Promise.resolve(now),
  check: async () => now,
})

/** Returns true if what a page shows is still the same. Otherwise tells the user; the page then loads anew by itself. */
export async function stillHolds(check: Promise<unknown>) {
  try {
    await check
    return true
  } catch (error) {
    toastReason(error)
    return false
  }
}

/** One look for each of an endpoint's grounds. */
type LooksFor<Grounds> = [Grounds] extends [Ground]
  ? [Seen<Grounds>]
  : Grounds extends Ground[]
    ? { [K in keyof Grounds]: Seen<Extract<Grounds[K], Ground>> }
    : never
type ReplyOf<E extends Endpoint> = Awaited<ReturnType<typeof request>> & {
  data: Api[E]['data']
} & Api[E]['extra']

export interface Question {
  /** Asks on the page where the user has begun. */
  ask: ReturnType<typeof askHere>
  content: string
  /** Tells it from other questions, where the text changes by itself: "25分钟" is soon "24分钟". */
  topic?: string
  /** The button that goes on. */
  nevertheless?: string
  /** Thrown if the user doesn't want to go on. */
  otherwise: NotSent
}

/**
 * Looks, and then asks what has to be asked about what was found. An answer takes a while, so after it, this looks again.
 * No question comes twice.
 */
export async function lookAndAsk<Found>(
  look: () => Promise<Found>,
  questionsAbout: (found: Found) => (Question | undefined)[],
): Promise<Found> {
  const agreed = new Set<string>()
  const topicOf = ({ topic, content }: Question) => topic ?? content
  for (;;) {
    const found = await look()
    const open = questionsAbout(found).filter((one) => one && !agreed.has(topicOf(one))) as Question[]
    if (!open.length) return found
    for (const one of open) {
      if (!(await one.ask(one.content, one.nevertheless))) throw one.otherwise
      agreed.add(topicOf(one))
    }
  }
}

/**
 * Sends a request that takes something for granted, once a look at it has shown no change. Otherwise rejects with
 * `NotSent`, whose message is for the user.
 */
export async function sendSeen<E extends Endpoint>(
  endpoint: E,
  params: Api[E]['params'],
  ...seen: LooksFor<Api[E]['grounds']>
): Promise<ReplyOf<E>> {
  const grounds = seen as Seen<Ground>[]
  // All at once: on a slow line, every reply that the next request has to wait for takes seconds.
  await lookAndAsk(
    () => allLooks(grounds.map((one) => ifPermitted(one.check()))),
    (found) => grounds.map((one, at) => (found[at] === undefined ? undefined : one.question?.(found[at]))),
  )
  const sent = request(endpoint, params) as Promise<ReplyOf<E>>
  return grounds.some(({ ground }) => ground !== 'record') ? shownOnBoards(sent) : sent
}

interface Amendment<Row, Reply> {
  /**
   * The record as the user saw it. Pass the same object at every try: what was sent without getting a reply is remembered
   * by it.
   */
  shown: NoInfer<Row>
  /** The fields as the user has left them. Lists are merged entry by entry. */
  change: Partial<NoInfer<Row>>
  /** Fields of the change that mean something only together: whoever changes one of them changes them all. */
  together?: (keyof NoInfer<Row>)[]
  /** Fields that are meant as they stand, even if the user hasn't touched them: what somebody has counted. */
  stated?: (keyof NoInfer<Row>)[]
  read: () => Promise<Row>
  /** Says what somebody else has meanwhile made of the fields that the user has changed, too. */
  rival: (now: Row, fields: string[]) => string
  save: (record: Row, seen: Seen<'record'>) => Promise<Reply>
}

/**
 * A backend may send a number as text, leave out what is empty, cut the blanks around a text, and send a list in another
 * order.
 */
function plain(value: unknown): string {
  if (Array.isArray(value)) return JSON.stringify(value.map(plain).sort())
  return value !== null && typeof value === 'object' ? JSON.stringify(value) : String(value ?? '').trim()
}
const isSame = (one: unknown, other: unknown) => plain(one) === plain(other)

/** The user's list, without what somebody else has taken out meanwhile and with what they have added. */
function merged(shown: unknown[], mine: unknown[], now: unknown[]) {
  const has = (list: unknown[], entry: unknown) => list.some((one) => isSame(one, entry))
  return [
    ...mine.filter((entry) => has(now, entry) || !has(shown, entry)),
    ...now.filter((entry) => !has(shown, entry) && !has(mine, entry)),
  ]
}

/** By the record that the user saw: the changes that they have sent without getting a reply. */
const unanswered = new WeakMap<object, object>()

/** The record as the user knows it. If their own earlier try has arrived, that is no colleague's change. */
function knownOf<Row extends object>(shown: Row, now: Row): Row {
  const sent = Object.entries(unanswered.get(shown) ?? {})
  const arrived = sent.filter(([field, value]) => isSame(now[field as keyof Row], value))
  return { ...shown, ...Object.fromEntries(arrived) }
}

/** What the user has changed, and which of these fields somebody else has changed, too. */
function compare<Row extends object>(amendment: Amendment<Row, unknown>, now: Row) {
  const { change, together = [], stated = [] } = amendment
  const known = knownOf(amendment.shown, now)
  const changed: Partial<Row> = {}
  const contested: string[] = []
  for (const field of Object.keys(change) as (keyof Row)[]) {
    const [before, mine, theirs] = [known[field], change[field], now[field]]
    const fields = together.includes(field) ? together : [field]
    const isUntouched = fields.every((one) => isSame(change[one], known[one]))
    if (isUntouched && !stated.includes(field)) continue
    if (Array.isArray(mine)) {
      changed[field] = merged((before ?? []) as unknown[], mine, (theirs ?? []) as unknown[]) as never
      continue
    }
    changed[field] = mine as never
    const isTheirs = fields.some((one) => !isSame(now[one], known[one]))
    if (isTheirs && !isSame(theirs, mine)) contested.push(String(field))
  }
  return { changed, contested }
}

/**
 * Changes a record that goes back whole. It is read anew, and only what the user has changed is laid over it. Where
 * somebody else has changed the same field, the user decides.
 */
export async function amend<Row extends object, Reply>(amendment: Amendment<Row, Reply>): Promise<Reply> {
  const { shown, read, rival, save } = amendment
  const ask = askHere()
  const { now, changed } = await lookAndAsk(
    async () => {
      const now = await reading(read())
      return { now, ...compare(amendment, now) }
    },
    ({ now, contested }) => {
      if (!contested.length) return []
      const content = `${rival(now, contested)}\n是否仍要保存您的修改？`
      return [{ ask, content, nevertheless: '仍要保存', otherwise: new Outdated('您的修改未保存') }]
    },
  )
  try {
    const reply = await save({ ...now, ...changed }, justSeen('record', now))
    unanswered.delete(shown)
    return reply
  } catch (error) {
    if (error instanceof NoAnswer) unanswered.set(shown, changed)
    throw error
  }
}
