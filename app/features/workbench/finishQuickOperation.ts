import { back } from '@/frame'
import { returnHistoryRoute } from '@/frame/address'

/**
 * Leaves the page of a finished operation. If it was started from the quick operations, this goes back there, past the
 * pages between. Otherwise it calls `leave`.
 */
export function finishQuickOperation(leave: () => void) {
  const { index, page } = returnHistoryRoute('pages/speedy/index')
  if (page) back(index)
  else leave()
}
