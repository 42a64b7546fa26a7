import { watch } from 'vue'
import { CONTROLS, followTaps, forgetPlaces, hasMovedHere, surfaceNow } from './places'

/** Two taps on one spot within this many milliseconds are one double tap. */
export const DOUBLE_TAP = 350
const NEAR = 20

/**
 * Ignores the second tap of a double tap when it would hit something else than the first: because a page or a dialog
 * has just opened or closed under the finger, or the tapped element is gone. Nobody can have seen yet what lies there
 * now.
 */
export function ignoreSecondTaps() {
  /** The last tap that counted, and whether the element that it hit is still there. */
  let lastCounted = {
    surface: undefined as object | undefined,
    hit: document.body as HTMLElement,
    isThere: true,
  }
  /** The last tap, ignored or not. */
  let last = { x: 0, y: 0, time: -Infinity }
  /** When something else last appeared under the finger. */
  let changed = -Infinity

  function noteChange() {
    changed = performance.now()
    // The user sees the change only with the next frame, which takes a while on a large page.
    requestAnimationFrame(() => (changed = performance.now()))
  }
  watch(surfaceNow, noteChange)
  new MutationObserver(() => {
    if (!lastCounted.isThere || lastCounted.hit.isConnected) return
    lastCounted.isThere = false
    // A closed dialog leaves the document only after it has faded; the user has long seen what lies below.
    if (surfaceNow() !== lastCounted.surface) return
    noteChange()
  }).observe(document.body, { childList: true, subtree: true })

  const judge = (event: MouseEvent) => {
    // The browser also sends a click for a key (Enter in a field presses the form's button); it has no detail.
    if (event.detail === 0) return
    const { x, y, timeStamp: time } = event
    const surface = surfaceNow()
    const target = event.target as HTMLElement
    const hit = target.closest<HTMLElement>(CONTROLS) ?? target
    const isNear = Math.hypot(x - last.x, y - last.y) < NEAR
    const isSoon = time - Math.max(last.time, changed) < DOUBLE_TAP
    last = { x, y, time }
    // A layer that opens by itself may let the first taps through to the control below: they are still meant for that.
    const isSame = hit === lastCounted.hit || (surface === lastCounted.surface && lastCounted.hit.isConnected)
    const isOther = hit.matches(CONTROLS) && hit !== lastCounted.hit && hasMovedHere(hit, event, DOUBLE_TAP)
    if ((isNear && isSoon && !isSame) || isOther) {
      event.stopPropagation()
      event.preventDefault()
      return
    }
    lastCounted = { surface, hit, isThere: true }
    forgetPlaces()
  }
  followTaps()
  addEventListener('click', judge, { capture: true })
}
