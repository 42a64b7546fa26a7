import { shallowRef } from 'vue'

export interface Toast {
  text: string
  mask: boolean
  icon: string
}

export const toast = shallowRef<Toast>()
let timer: ReturnType<typeof setTimeout> | undefined

/** Shows a text for a moment; nothing for an empty one. */
export function msg(text: string | undefined | null, duration = 1500, mask = false, icon = 'none') {
  if (!text) return
  clearTimeout(timer)
  toast.value = { text: String(text), mask, icon }
  timer = setTimeout(() => (toast.value = undefined), duration)
}
