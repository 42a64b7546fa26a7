import { watch } from 'vue'
import { awaited, requestBack, stack, topLayer } from './stack'

/** If only an iframe has gone back, no event comes. After this time it isn't awaited any more. */
const FRAME_STEP = 300

/**
 * Keeps the browser's history as deep as the app: one step for each page above the lowest (a page still loading
 * counts too), and one for an open dialog. So the browser's back button does the same as the header's arrow, and
 * leaves the app only from its lowest page.
 */
export function followHistory() {
  const depthOf = (state: unknown) => (state as { depth?: number } | null)?.depth ?? 0
  const wanted = () => Math.max(stack.length - 1, 0) + (awaited.value ? 1 : 0) + (topLayer() ? 1 : 0)
  let actual = depthOf(history.state)
  /** True while the app itself steps back: the `popstate` events of that time aren't the user's. */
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
    const event = await new Promise<PopStateEvent | void>((resolve) => {
      addEventListener('popstate', resolve, { once: true })
      // An iframe within a page adds steps of its own. They don't count here, but `history.go` would count them.
      const target = window.navigation?.entries()[navigation.currentEntry!.index - steps]
      if (target) navigation.traverseTo(target.key).finished?.catch(() => resolve())
      else {
        history.go(-steps)
        setTimeout(resolve, FRAME_STEP)
      }
    })
    stepping = false
    // Without an event, this entry becomes the one that was wanted: a second step would go too far if the first is only
    // slow.
    if (event) actual = depthOf(event.state)
    else history.replaceState({ depth: (actual -= steps) }, '')
  }

  // The event tells the new depth. Safari's `history.state` may still be the old one after a step within an iframe.
  addEventListener('popstate', ({ state }) => {
    if (stepping) return
    const steps = actual - depthOf(state)
    actual = depthOf(state)
    for (let step = 0; step < steps; step++) requestBack(true)
    void follow()
  })

  // On a keyboard, Escape closes the uppermost dialog or sheet.
  addEventListener('keydown', ({ key }) => void (key === 'Escape' && topLayer() && requestBack()))

  history.scrollRestoration = 'manual'
  watch(wanted, follow, { immediate: true, flush: 'post' })
}
