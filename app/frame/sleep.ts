import { runHooks, topPage } from './stack'

/** For so long the data of a page count as fresh. */
const FRESH = 60_000

/**
 * Shows the uppermost page anew when the user comes back to the app after a while. A night may have passed, and its
 * timers have slept as well.
 */
export function showAfterSleep() {
  let hiddenAt = 0
  document.addEventListener('visibilitychange', () => {
    const page = topPage()
    if (document.visibilityState === 'hidden') hiddenAt = Date.now()
    else if (page?.mounted && Date.now() - hiddenAt > FRESH) runHooks(page, 'show', true)
  })
}
