import { computed, shallowRef } from 'vue'

/** For changes that build on one another: each starts when the one before it has ended, successfully or not. */
export function useTurns() {
  const waiting = shallowRef(0)
  let last: Promise<unknown> = Promise.resolve()

  function inTurn<T>(work: () => Promise<T>): Promise<T> {
    waiting.value++
    const done = last.then(work).finally(() => waiting.value--)
    last = done.catch(() => {})
    return done
  }
  return { inTurn, busy: computed(() => waiting.value > 0) }
}
