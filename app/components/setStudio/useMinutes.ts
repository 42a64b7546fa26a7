import { ref, watch, type Ref } from 'vue'
import { usePage } from '@/frame'

const MINUTE = 60_000

/** The minutes to add to a card's figures: 1 as soon as they arrive, and 1 more every minute. */
export function useMinutes(figures: Ref<unknown>) {
  const { every } = usePage()
  const passed = ref(1)
  let stop = () => {}
  watch(figures, () => {
    stop()
    passed.value = 1
    const arrived = Date.now()
    // Computed from the clock, so that it is right after the phone has slept.
    stop = every(MINUTE, () => (passed.value = 1 + Math.round((Date.now() - arrived) / MINUTE)))
  })
  return passed
}
