import { same, type BillLine, type Id } from '@contract'
import { isDue, isSettled } from '@/features/bills/lines'

/** Whether all these lines are still on the bill, and in this state. */
const areAll = (state: (line: BillLine) => boolean, ids: Id[], bill: BillLine[]) =>
  ids.every((id) => bill.some((line) => same(line.id, id) && state(line)))
export const areSettled = (ids: Id[], bill: BillLine[]) => areAll(isSettled, ids, bill)

/**
 * The checkouts of a bill that had no reply. Only the bill can tell whether one of them has arrived, so the till asks here
 * before it takes money again. Payments are texts such as "现金￥98.00".
 */
export function unansweredCheckouts() {
  /** The lines of the last one, as long as it may have arrived or still may. */
  let ids: Id[] | undefined
  /** The payments of each. */
  const payments = new Set<string>()
  /** The bill was still due after the last one. */
  let wasDue = false
  /** The guests have got more since. */
  let hasMore = false

  return {
    isOpen: () => !!ids,
    /** Whether something is still due, though the last one has arrived. */
    hasMore: () => hasMore,

    lost(lines: Id[], paid: string) {
      ids = lines
      payments.add(paid)
      wasDue = false
    },

    /** Takes note of the bill as it was just read. Returns true if a checkout that had no reply may have settled it. */
    noteBill(bill: BillLine[]) {
      if (!ids) return false
      const hasArrived = areSettled(ids, bill)
      hasMore = hasArrived && bill.some(isDue)
      if (hasArrived) return true
      wasDue = areAll(isDue, ids, bill)
      // Once a colleague has moved or settled some of its lines, a checkout can't arrive any more.
      if (!wasDue) {
        ids = undefined
        payments.clear()
      }
      return false
    },

    /**
     * What has become of these payments, now that the bill is settled.
     * - `booked`: they have settled it.
     * - `likely`: nothing else was sent, but a colleague may have been faster.
     * - `doubtful`: other payments were sent, too, or none at all.
     */
    outcome(paid: string) {
      if (payments.size !== 1 || !payments.has(paid)) return 'doubtful'
      return wasDue ? 'likely' : 'booked'
    },
  }
}
