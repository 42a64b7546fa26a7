import type { Random } from '../../core/random'

/** Rooms, tags or technicians: each serves one guest at a time. */
export class Pool {
  private readonly busyUntil = new Map<number, number>()

  constructor(
    private readonly ids: number[],
    /** From then on they belong to the guests who are here now. */
    private readonly takenSince: Map<number, number | undefined>,
  ) {}

  /** Who is taken doesn't depend on the present, or the whole day would turn out otherwise a minute later. */
  take(random: Random, from: number, until: number, fits = (_id: number) => true) {
    const { ids, busyUntil } = this
    const first = random.int(0, ids.length)
    for (let i = 0; i < ids.length; i++) {
      const id = ids[(first + i) % ids.length]!
      if ((busyUntil.get(id) ?? 0) > from || !fits(id)) continue
      busyUntil.set(id, until)
      return id
    }
    return undefined
  }

  /** Whether guests who are here now had it before then. */
  clashes = (id: number | undefined, until: number) => !!id && (this.takenSince.get(id) ?? Infinity) < until

  remove(ids: number[]) {
    for (const id of ids) this.busyUntil.set(id, Infinity)
  }
}
