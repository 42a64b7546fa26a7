import { ref, watchEffect } from 'vue'

/** Turns true when the screen has drawn the first picture in which `isFilled` holds: what lies further down can wait for it. */
export function useFirstPicture(isFilled = () => true) {
  const drawn = ref(false)
  watchEffect(() => isFilled() && requestAnimationFrame(() => setTimeout(() => (drawn.value = true))))
  return drawn
}
