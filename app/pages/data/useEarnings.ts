import { errCodes, type CommissionSum } from '@contract'
import { watch } from 'vue'
import { longToast } from '@/common/feedback'
import { dataOf } from '@/common/request'
import type { MonthPay } from '@/features/commissions/figures'
import { statusCodes, statusOf } from '@/features/commissions/filters'
import { askSum, dataOrRefusalToast, loadMonthPay, queryFor, useWages } from '@/features/commissions/requests'
import type { View } from './view'

/** A month has either its sum or the store's reason for withholding it. */
interface Month {
  pay: MonthPay
  sum?: CommissionSum
  limit?: string
}

/** The user's earnings in three periods, each a load of its own. They load again with every new view. */
export function useEarnings(view: () => View) {
  const queryOf = (period: 'yesterday' | 'today' | 'month') => queryFor(view()[period], view().timeType)

  const yesterday = useWages(
    (query) => dataOrRefusalToast(askSum(query)),
    () => queryOf('yesterday'),
  )
  const today = useWages(
    (query) => dataOrRefusalToast(askSum(query)),
    () => ({ ...queryOf('today'), payStatus: statusOf(statusCodes.all).payStatus }),
  )
  const month = useWages(
    async ({ query, display, salary }): Promise<Month> => {
      const pay = await loadMonthPay(query, display, salary)
      const call = askSum(query)
      const { errCode, errMsg } = await call
      if (errCode !== errCodes.monthWithheld) return { pay, sum: await dataOf(call) }
      longToast(errMsg)
      return { pay, limit: errMsg }
    },
    // The settings decide what the month's total holds.
    () => ({ query: queryOf('month'), display: view().display, salary: view().salary }),
  )

  const all = [yesterday, today, month]
  watch(view, () => all.forEach((period) => void period.reload()), { immediate: true, flush: 'sync' })
  return { all, yesterday: yesterday.data, today: today.data, month: month.data }
}
