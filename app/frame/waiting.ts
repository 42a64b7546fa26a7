import { shallowReactive } from 'vue'

/** What takes longer than this shows that it is under way. */
const SLOW = 300

/** The waits that have become long, each with the page that it belongs to; with none it belongs to the app. */
export const longWaits = shallowReactive(new Set<{ page?: object }>())

/** Lets the loading sign come up after a moment, until the returned function is called. */
export function beginWait(page?: object, becameLong?: () => void) {
  const wait = { page }
  const timer = setTimeout(() => {
    longWaits.add(wait)
    becameLong?.()
  }, SLOW)
  return () => {
    clearTimeout(timer)
    longWaits.delete(wait)
  }
}
