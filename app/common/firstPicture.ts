import { ref, watchEffect } from 'vue'

/**
 * Turns true once the screen has drawn the first frame in which `isFilled` holds. The lower parts of a page can wait
 * for that, so that the upper ones show sooner.
 */
export function useFirstPicture(isFilled = () => true) {
  const drawn = ref(false)
  watchEffect(() => isFilled() && requestAnimationFrame(() => setTimeout(() => (drawn.value = true))))
  return drawn
}
