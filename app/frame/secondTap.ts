import { watch } from 'vue'
import { topLayer, topPage } from './stack'

/** Taps on one spot that follow each other faster than this are meant for one and the same thing. */
export const DOUBLE_TAP = 350
const NEAR = 20
/** What these show may be drawn anew by a tap; they are still the same. */
const CONTROLS = [
  'button',
  'label',
  ...['button', 'tab', 'checkbox', 'radio', 'switch'].map((role) => `[role=${role}]`),
]

/**
 * A further tap on the same spot is meant for what the first one hit. Where that is gone meanwhile, or a page or a dialog
 * has opened or closed under the finger, nobody can have seen yet what lies there now: the tap hits nothing.
 */
export function ignoreSecondTaps() {
  const surfaceNow = () => topLayer() ?? topPage()
  /** The last tap that counted, and whether what it hit is still there. */
  let meant = { surface: undefined as object | undefined, hit: document.body as HTMLElement, isThere: true }
  /** The last tap, be it an ignored one. */
  let last = { x: 0, y: 0, time: -Infinity }
  /** When something else has appeared under the finger. */
  let changed = -Infinity

  function change() {
    changed = performance.now()
    // It can be seen with the next picture, which a large page takes a while to draw.
    requestAnimationFrame(() => (changed = performance.now()))
  }
  watch(surfaceNow, change)
  new MutationObserver(() => {
    if (!meant.isThere || meant.hit.isConnected) return
    meant.isThere = false
    // A dialog that has closed goes only once it has faded, when the user has long seen what lies below.
    if (surfaceNow() !== meant.surface) return
    change()
  }).observe(document.body, { childList: true, subtree: true })

  const take = (event: MouseEvent) => {
    // The browser also sends a click for a key: Enter in a field presses its form's button.
    if (event.detail === 0) return
    const { x, y, timeStamp: time } = event
    const surface = surfaceNow()
    const isNear = Math.hypot(x - last.x, y - last.y) < NEAR
    const isSoon = time - Math.max(last.time, changed) < DOUBLE_TAP
    last = { x, y, time }
    if (isNear && isSoon && (surface !== meant.surface || !meant.hit.isConnected)) {
      event.stopPropagation()
      event.preventDefault()
      return
    }
    const target = event.target as HTMLElement
    meant = { surface, hit: target.closest<HTMLElement>(CONTROLS.join()) ?? target, isThere: true }
  }
  addEventListener('click', take, { capture: true })
}
