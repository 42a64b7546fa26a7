import { usePage } from '@/frame'
import type { LoadState } from './load'

const RETRY_EVERY = 10_000

/**
 * Repeats these loads while they have failed and the page is shown. For small things such as a badge: nobody would
 * notice that one is missing, and reload.
 */
export function askAgain(...loads: Pick<LoadState, 'failed' | 'reload'>[]) {
  const page = usePage()
  page.every(RETRY_EVERY, () => {
    for (const { failed, reload } of loads) if (failed.value && page.active.value) void reload()
  })
}
