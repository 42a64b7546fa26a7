import { onScopeDispose } from 'vue'

const HOLD = 400
/** A resting finger moves a little; if it moves further than this, in pixels, the user is scrolling. */
const SLOP = 10

interface Press {
  tap: (key: string) => void
  longPress: (key: string) => void
}

/**
 * Tells taps from long presses on the entries of a list. Each entry carries its key as `data-press`; bind the result
 * to the list with `v-on`. A long press acts while the finger is still down, and no tap follows.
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
      // Ignores a second finger and other mouse buttons.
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

/** Lifting the finger after a long press may cause a click, which would hit whatever has just opened. */
function swallowClick() {
  const stop = (event: Event) => {
    event.stopPropagation()
    event.preventDefault()
  }
  const once = { capture: true, once: true }
  addEventListener('click', stop, once)
  addEventListener('pointerdown', () => removeEventListener('click', stop, once), once)
}
