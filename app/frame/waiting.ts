import { shallowReactive } from 'vue'

/** After this many milliseconds a wait shows the loading sign. */
const SLOW = 300

/** The waits that take long, each with its page; a wait without a page belongs to the whole app. */
export const longWaits = shallowReactive(new Set<{ page?: object }>())

/** A wait that begins within so many milliseconds after a long one belongs to the same work, whose sign then stays. */
const GAP = 50
let lastEnd = -Infinity

/** Starts a wait: after a moment the loading sign appears, until the returned function is called. */
export function beginWait(page?: object, becameLong?: () => void) {
  const wait = { page }
  if (performance.now() - lastEnd < GAP) longWaits.add(wait)
  const timer = setTimeout(() => {
    longWaits.add(wait)
    becameLong?.()
  }, SLOW)
  return () => {
    clearTimeout(timer)
    if (longWaits.delete(wait)) lastEnd = performance.now()
  }
}
