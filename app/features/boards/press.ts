import { onScopeDispose } from 'vue'

const HOLD = 400
/** A finger that rests moves a little; one that goes further wants to scroll. */
const SLOP = 10

interface Press {
  tap: (key: string) => void
  longPress: (key: string) => void
}

/**
 * Tells a tap from a long press on the entries of a list, each of which carries its key as `data-press`. The result
 * goes to the list itself, as `v-on`. A long press acts while the finger is still down, and isn't also a tap.
 */
export function usePress({ tap, longPress }: Press) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let from = { x: 0, y: 0 }
  const cancel = () => clearTimeout(timer)
  onScopeDispose(cancel)
  const keyOf = ({ target }: Event) => (target as Element).closest<HTMLElement>('[data-press]')?.dataset.press

  return {
    pointerdown(event: PointerEvent) {
      cancel()
      const key = keyOf(event)
      // A second finger, another mouse button.
      if (!key || !event.isPrimary || event.button) return
      from = event
      timer = setTimeout(() => {
        swallowClick()
        longPress(key)
      }, HOLD)
    },
    pointermove({ x, y }: PointerEvent) {
      if (Math.hypot(x - from.x, y - from.y) > SLOP) cancel()
    },
    pointerup: cancel,
    pointercancel: cancel,
    contextmenu: (event: Event) => event.preventDefault(),
    click(event: Event) {
      const key = keyOf(event)
      if (key) tap(key)
    },
  }
}

/** The finger is still down: where it is lifted, a click may follow, by then on something that has just opened. */
function swallowClick() {
  const stop = (event: Event) => {
    event.stopPropagation()
    event.preventDefault()
  }
  const once = { capture: true, once: true }
  addEventListener('click', stop, once)
  addEventListener('pointerdown', () => removeEventListener('click', stop, once), once)
}
