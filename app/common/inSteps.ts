import { computed, ref, watch } from 'vue'
import type { LoadState } from './load'

const ROWS_AT_A_TIME = 40

/**
 * For a long list that the backend sends whole: thousands of rows drawn at once would freeze the phone. `ListView`
 * draws the next ones when the user reaches the end.
 */
export function inSteps<Row>(list: LoadState<Row[]>): LoadState<Row[]> {
  const drawn = ref(ROWS_AT_A_TIME)
  // The rows are gone for a moment when another list is asked for: that one begins at the top. If the same list is only
  // reloaded, the user keeps their place.
  watch(list.data, (rows) => rows || (drawn.value = ROWS_AT_A_TIME), { flush: 'sync' })
  return {
    ...list,
    data: computed(() => list.data.value?.slice(0, drawn.value)),
    more: computed(() => drawn.value < (list.data.value?.length ?? 0)),
    loadMore: () => (drawn.value += ROWS_AT_A_TIME),
  }
}
