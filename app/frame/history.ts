import { watch } from 'vue'
import { requestBack, stack, topLayer } from './stack'

/**
 * Keeps the browser's history as deep as the app: one step for each page above the lowest, and one for an open dialog.
 * So the browser's back button takes the same road as the header's arrow, and leaves the app only from its lowest page.
 */
export function followHistory() {
  const depthOf = (state: unknown) => (state as { depth?: number } | null)?.depth ?? 0
  const wanted = () => Math.max(stack.length - 1, 0) + (topLayer() ? 1 : 0)
  let actual = depthOf(history.state)
  let arrived: (() => void) | undefined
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

  /** A frame within a page leaves steps of its own in the history; those pass without an event. */
  async function goBack(steps: number) {
    await new Promise<void>((resolve) => {
      arrived = resolve
      history.go(-steps)
      setTimeout(resolve, 300)
    })
    arrived = undefined
    actual = depthOf(history.state)
  }

  addEventListener('popstate', ({ state }) => {
    const steps = actual - depthOf(state)
    actual = depthOf(state)
    if (arrived) return arrived()
    for (let step = 0; step < steps; step++) requestBack(true)
    void follow()
  })

  history.scrollRestoration = 'manual'
  watch(wanted, follow, { immediate: true, flush: 'post' })
}
