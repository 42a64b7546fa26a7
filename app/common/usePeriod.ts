import { shallowRef } from 'vue'
import { onShow, usePage } from '@/frame'
import { periodNow, type Period, type PeriodRule } from './period'

/**
 * Runs `renew` at every show of the page, and once a minute while it stays in front: a new business day may have begun,
 * and nothing announces it.
 */
export function onNewDay(renew: () => void) {
  const { active, every } = usePage()
  onShow(renew)
  every(60_000, () => active.value && renew())
}

/** The period of a page's figures. Its dates go on with the business day: "今日" is never yesterday. */
export function usePeriod(start: Period, rule: PeriodRule, setTime: string) {
  const period = shallowRef(start)
  onNewDay(() => (period.value = periodNow(period.value, rule, Date.now(), setTime)))
  return period
}
