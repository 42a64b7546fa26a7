import { shallowRef } from 'vue'
import { onNewDay } from './newDay'
import { periodNow, type Period, type PeriodRule } from './period'

/** The period of a page's figures. Its dates go on with the business day: "今日" is never yesterday. */
export function usePeriod(start: Period, rule: PeriodRule, setTime: string) {
  const period = shallowRef(start)
  onNewDay(() => (period.value = periodNow(period.value, rule, Date.now(), setTime)))
  return period
}
