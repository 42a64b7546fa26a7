import { topLayer, topPage } from './stack'

const DOUBLE_TAP = 350
const NEAR = 20

/**
 * The second tap of a double tap is meant for what the first one hit. Where that is gone meanwhile, or a page or
 * a dialog has opened or closed under the finger, it hits nothing.
 */
export function ignoreSecondTaps() {
  let first = { x: 0, y: 0, time: -Infinity, surface: undefined as object | undefined, hit: document.body }
  const take = (event: MouseEvent) => {
    const { x, y, timeStamp: time } = event
    const surface = topLayer() ?? topPage()
    const target = event.target as HTMLElement
    const hit = target.closest('button') ?? target
    const second = time - first.time < DOUBLE_TAP && Math.hypot(x - first.x, y - first.y) < NEAR
    if (second && (surface !== first.surface || !first.hit.isConnected)) {
      event.stopPropagation()
      event.preventDefault()
    } else first = { x, y, time, surface, hit }
  }
  addEventListener('click', take, { capture: true })
}
