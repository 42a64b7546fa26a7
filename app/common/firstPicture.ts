import { ref, watchEffect } from 'vue'

/**
 * Turns true once the screen has drawn the first frame in which `isFilled` holds. What lies further down can wait for
 * that.
 */
export function useFirstPicture(isFilled = () => true) {
  const drawn = ref(false)
  watchEffect(() => isFilled() && requestAnimationFrame(() => setTimeout(() => (drawn.value = true))))
  return drawn
}
