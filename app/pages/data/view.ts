import { businessMonths, presets } from '@/common/period'
import type { Display } from '@/features/commissions/display'
import { ownTerms } from '@/features/commissions/requests'
import { useSession } from '@/store/session'

/** Whose figures are meant now, in which store, and for which days. */
export function presentScope() {
  const { setTime, timeType, salary } = ownTerms()
  const now = Date.now()
  return {
    token: useSession().token,
    timeType,
    salary,
    month: businessMonths(presets.thisMonth, now, setTime),
    yesterday: businessMonths(presets.yesterday, now, setTime),
    today: businessMonths(presets.today, now, setTime),
  }
}

export type View = ReturnType<typeof presentScope> & {
  display: Display
  /** The store leaves it to the user what is shown. */
  mayChoose: boolean
}
