import { watch, type VNode } from 'vue'
import { topLayer } from './stack'

/** Moves the keyboard focus into a dialog that has just opened, away from the page behind it. */
export function takeFocus({ el }: VNode) {
  const layer = el as HTMLElement
  layer.tabIndex = -1
  layer.focus({ preventScroll: true })
}

/**
 * When a dialog or a sheet closes, gives the keyboard focus back to the button that had opened it. A field doesn't get
 * it back, because that would open the phone's keyboard.
 */
export function returnFocus() {
  const openers = new WeakMap<object, Element | null>()
  const follow = (layer?: object, former?: object) => {
    if (layer && !openers.has(layer)) return void openers.set(layer, document.activeElement)
    const opener = former && openers.get(former)
    if (former) openers.delete(former)
    if (opener instanceof HTMLButtonElement) opener.focus({ preventScroll: true })
  }
  // At once: the next dialog may open before the page is drawn again.
  watch(topLayer, follow, { flush: 'sync' })
}
