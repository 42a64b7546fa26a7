import { back } from '@/frame'
import { returnHistoryRoute } from '@/frame/address'

/**
 * Leaves the page of a finished operation: back to the quick operations when it was started there, else as the page
 * itself would go, past the finished form.
 */
export function finishQuickOperation(leave: () => void) {
  const { index, page } = returnHistoryRoute('pages/speedy/index')
  if (page) back(index)
  else leave()
}
