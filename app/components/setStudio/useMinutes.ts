import { ref, watch, type Ref } from 'vue'
import { usePage } from '@/frame'

const MINUTE = 60_000

/** How far a card's minutes have moved: by one as soon as its figures arrive, and by one more every minute. */
export function useMinutes(figures: Ref<unknown>) {
  const { every } = usePage()
  const passed = ref(1)
  let stop = () => {}
  watch(figures, () => {
    stop()
    passed.value = 1
    const arrived = Date.now()
    // By the clock: a phone that slept catches up.
    stop = every(MINUTE, () => (passed.value = 1 + Math.round((Date.now() - arrived) / MINUTE)))
  })
  return passed
}
