import type { Random } from '../../core/random'

/** Rooms, tags or technicians of the past. Each serves one guest at a time. */
export class Pool {
  private readonly busyUntil = new Map<number, number>()

  constructor(
    private readonly ids: number[],
    /** By id, since when the present guests have it. */
    private readonly takenSince: Map<number, number | undefined>,
  ) {}

  /**
   * Takes a free one. The present guests are ignored here, or else the whole past day would change with every minute;
   * see `clashes`.
   */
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

  /** True if the present guests took it before `until`. */
  clashes = (id: number | undefined, until: number) => !!id && (this.takenSince.get(id) ?? Infinity) < until

  remove(ids: number[]) {
    for (const id of ids) this.busyUntil.set(id, Infinity)
  }
}
