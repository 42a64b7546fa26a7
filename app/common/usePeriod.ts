import { shallowRef } from 'vue'
import { onShow } from '@/frame'
import { periodNow, type Period, type PeriodRule } from './period'

/**
 * The period of a page's figures. At every show its dates are worked out anew, because "今日" may be another day by now.
 */
export function usePeriod(start: Period, rule: PeriodRule, setTime: string) {
  const period = shallowRef(start)
  onShow(() => (period.value = periodNow(period.value, rule, Date.now(), setTime)))
  return period
}
