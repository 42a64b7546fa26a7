import { shallowRef } from 'vue'

export const toast = shallowRef<{ text: string; mask: boolean }>()
let timer: ReturnType<typeof setTimeout> | undefined

/** Shows a text for a moment; an empty text shows no toast. `mask` blocks taps meanwhile. */
export function msg(text: string | undefined | null, duration = 1500, mask = false) {
  if (!text) return
  clearTimeout(timer)
  toast.value = { text: String(text), mask }
  timer = setTimeout(() => (toast.value = undefined), duration)
}
