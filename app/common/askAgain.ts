import { usePage } from '@/frame'
import type { LoadState } from './load'

const BETWEEN = 10_000

/**
 * Repeats these loads while they have failed and the page is shown. For what can't say that it is missing, such as a
 * badge or an arrow.
 */
export function askAgain(...loads: Pick<LoadState, 'failed' | 'reload'>[]) {
  const page = usePage()
  page.every(BETWEEN, () => {
    for (const { failed, reload } of loads) if (failed.value && page.active.value) void reload()
  })
}
