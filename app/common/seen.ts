import type { Api, Endpoint, Ground } from '@contract'
import { askHere } from './askHere'
import { toastReason } from './feedback'
import { NotRead, NotSent, reasonOf, Refusal, request } from './request'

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
  first: Promise<First | undefined>
  /**
   * Returns it as it is now. Rejects with `NotSent` if it has changed since `first`, or can't be read. Whoever has just
   * read it passes that as `now`.
   */
  check(now?: Now): Promise<Now>
}

interface Look<Now, First> {
  /** What it is, in the user's words: "房间【804】". */
  name: string
  read: () => Promise<Now>
  /** What the screen tells of it already. Without this it is read at once, in the background. */
  shown?: First
  /** Says what has changed; nothing if it is still the same. */
  change: (first: First, now: Now) => string | false | undefined
}

/**
 * A check is good for this many milliseconds, so that the sending right after it needn't read again. Nobody can answer a
 * question in that time.
 */
const FRESH = 200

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

/** Remembers what the user sees now. */
export function see<G extends Ground, First, Now>(
  ground: G,
  { name, read, shown, change }: Look<Now, First>,
): Seen<G, Now, First> {
  let last: { now: Now; at: number } | undefined

  async function check(given?: Now): Promise<Now> {
    if (!given && last && performance.now() - last.at < FRESH) return last.now
    const [first, now] = await Promise.all([seen.first, given ?? reading(read())])
    if (first === undefined) {
      // The first look failed, so nobody knows whether it is still the same. The user has to check that and submit
      // again: from then on, this look counts as the first.
      seen.first = Promise.resolve(now as unknown as First)
      throw new NotSent(`没能核对${name}，请确认后再次提交`)
    }
    const changed = change(first, now)
    if (changed) throw new Outdated(changed)
    last = { now, at: performance.now() }
    return now
  }
  const seen: Seen<G, Now, First> = {
    ground,
    first:
      shown === undefined
        ? (read() as Promise<unknown> as Promise<First>).catch(() => undefined)
        : Promise.resolve(shown),
    check,
  }
  return seen
}

/** Several of a kind as one, for a request that is about all of them. */
export const seeAll = <G extends Ground>(ground: G, all: Seen<G>[]): Seen<G> => ({
  ground,
  first: Promise.all(all.map(({ first }) => first)),
  check: () => Promise.all(all.map((one) => one.check())),
})

/**
 * Returns true if what a page shows is still the same. Otherwise tells the user, and reloads the page if it has
 * changed.
 */
export async function stillHolds(check: Promise<unknown>, reload: () => unknown) {
  try {
    await check
    return true
  } catch (error) {
    toastReason(error)
    if (error instanceof Outdated) void reload()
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

/**
 * Sends a request that takes something for granted, once a look at it has shown no change. Otherwise rejects with
 * `NotSent`, whose message is for the user.
 */
export async function sendSeen<E extends Endpoint>(
  endpoint: E,
  params: Api[E]['params'],
  ...seen: LooksFor<Api[E]['grounds']>
): Promise<ReplyOf<E>> {
  // One after the other: the first may ask the user something, and the others have to hold when that is answered.
  for (const one of seen as Seen<Ground>[]) await ifPermitted(one.check())
  return request(endpoint, params) as Promise<ReplyOf<E>>
}

interface Amendment<Row, Reply> {
  /** The record as the user saw it. */
  shown: NoInfer<Row>
  /** The fields as the user has left them. Lists are merged entry by entry. */
  change: Partial<NoInfer<Row>>
  /** Fields of the change that mean something only together: whoever changes one of them changes them all. */
  together?: (keyof NoInfer<Row>)[]
  read: () => Promise<Row>
  /** Says what somebody else has meanwhile made of the fields that the user has changed, too. */
  rival: (now: Row, fields: string[]) => string
  save: (record: Row, seen: Seen<'record'>) => Promise<Reply>
}

/** A backend may send a number as text, and leave out what is empty. */
const plain = (value: unknown) =>
  value !== null && typeof value === 'object' ? JSON.stringify(value) : String(value ?? '')
const isSame = (one: unknown, other: unknown) => plain(one) === plain(other)

/** The user's list, without what somebody else has taken out meanwhile and with what they have added. */
function merged(shown: unknown[], mine: unknown[], now: unknown[]) {
  const has = (list: unknown[], entry: unknown) => list.some((one) => isSame(one, entry))
  return [
    ...mine.filter((entry) => has(now, entry) || !has(shown, entry)),
    ...now.filter((entry) => !has(shown, entry) && !has(mine, entry)),
  ]
}

/**
 * Changes a record that goes back whole. It is read anew, and only what the user has changed is laid over it. Where
 * somebody else has changed the same field, the user decides.
 */
export async function amend<Row extends object, Reply>(amendment: Amendment<Row, Reply>): Promise<Reply> {
  const { shown, change, together = [], read, rival, save } = amendment
  const ask = askHere()
  const now = await reading(read())
  const changed: Partial<Row> = {}
  const contested: string[] = []
  for (const field of Object.keys(change) as (keyof Row)[]) {
    const [before, mine, theirs] = [shown[field], change[field], now[field]]
    const fields = together.includes(field) ? together : [field]
    if (fields.every((one) => isSame(change[one], shown[one]))) continue
    if (Array.isArray(mine))
      changed[field] = merged((before ?? []) as unknown[], mine, (theirs ?? []) as unknown[]) as never
    else {
      changed[field] = mine as never
      const isTheirs = fields.some((one) => !isSame(now[one], shown[one]))
      if (isTheirs && !isSame(theirs, mine)) contested.push(String(field))
    }
  }
  if (contested.length) {
    const isMeant = await ask(`${rival(now, contested)}\n是否仍要保存您的修改？`, '仍要保存')
    if (!isMeant) throw new Outdated('您的修改未保存')
    // That took a while: the record may have changed once more.
    return amend({ ...amendment, shown: now, change: changed })
  }
  // The record has just been read, so nothing needs to be checked again before it is sent.
  const seen: Seen<'record'> = { ground: 'record', first: Promise.resolve(shown), check: async () => now }
  return save({ ...now, ...changed }, seen)
}
