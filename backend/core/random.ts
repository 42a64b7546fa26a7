/** Random numbers that repeat for the same seed, so that the same world can be made again. */
export class Random {
  constructor(private state: number) {}

  next() {
    const state = (this.state = (this.state + 0x6d2b79f5) | 0)
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }

  /** A whole number between the two, both included. */
  int(from: number, to: number) {
    return from + Math.floor(this.next() * (to - from + 1))
  }

  pick<T>(list: readonly T[]): T {
    return list[Math.floor(this.next() * list.length)]!
  }

  chance(share: number) {
    return this.next() < share
  }
}

/**
 * A generator that is seeded by these names. Each purpose has its own, so drawing more numbers for one doesn't change
 * the others.
 */
export function randomFor(...names: (string | number)[]) {
  const text = names.join(' ')
  let hash = 2166136261
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 16777619)
  return new Random(hash)
}
