import { computed, ref, watch } from 'vue'
import type { LoadState } from './load'

const ROWS_AT_A_TIME = 40

/**
 * For a list that comes whole and may have thousands of rows, which would freeze the phone if they were drawn at once:
 * `ListView` draws the next ones when the end of those before comes in sight.
 */
export function inSteps<Row>(list: LoadState<Row[]>): LoadState<Row[]> {
  const drawn = ref(ROWS_AT_A_TIME)
  watch(list.data, () => (drawn.value = ROWS_AT_A_TIME))
  return {
    ...list,
    data: computed(() => list.data.value?.slice(0, drawn.value)),
    more: computed(() => drawn.value < (list.data.value?.length ?? 0)),
    loadMore: () => (drawn.value += ROWS_AT_A_TIME),
  }
}
