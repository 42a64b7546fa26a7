import { watch } from 'vue'
import { awaited, requestBack, stack, topLayer } from './stack'

/**
 * Keeps the browser's history as deep as the app: one step for each page above the lowest, the awaited one included, and
 * one for an open dialog.
 * So the browser's back button takes the same road as the header's arrow, and leaves the app only from its lowest page.
 */
export function followHistory() {
  const depthOf = (state: unknown) => (state as { depth?: number } | null)?.depth ?? 0
  const wanted = () => Math.max(stack.length - 1, 0) + (awaited.value ? 1 : 0) + (topLayer() ? 1 : 0)
  let actual = depthOf(history.state)
  /** The next events stem from the app's own steps. */
  let stepping = false
  let following = false

  async function follow() {
    if (following) return
    following = true
    while (actual !== wanted()) {
      if (actual < wanted()) history.pushState({ depth: ++actual }, '')
      else await goBack(actual - wanted())
    }
    following = false
  }

  async function goBack(steps: number) {
    stepping = true
    // Steps that a frame within a page has left in the history don't count here, but would with `history.go`.
    const target = window.navigation?.entries()[navigation.currentEntry!.index - steps]
    if (target) await navigation.traverseTo(target.key).finished?.catch(() => {})
    else
      await new Promise((resolve) => {
        addEventListener('popstate', resolve, { once: true })
        history.go(-steps)
      })
    stepping = false
    actual = depthOf(history.state)
  }

  addEventListener('popstate', ({ state }) => {
    // The event of an own step can come late, when a dialog that opened meanwhile has taken the next step already.
    if (stepping || depthOf(state) !== depthOf(history.state)) return
    const steps = actual - depthOf(state)
    actual = depthOf(state)
    for (let step = 0; step < steps; step++) requestBack(true)
    void follow()
  })

  // With a keyboard, Escape closes what lies over a page.
  addEventListener('keydown', ({ key }) => void (key === 'Escape' && topLayer() && requestBack()))

  history.scrollRestoration = 'manual'
  watch(wanted, follow, { immediate: true, flush: 'post' })
}
