import type { ApiReply } from '@contract'
import { toastIfThrown } from '@/common/feedback'
import { dataOf, sendPost } from '@/common/request'
import type { Report } from '@/features/reports/useReport'
import { useReportLoad } from '@/features/reports/useReportLoad'

/** A toast says why one of these figures can't be loaded. */
export const toastWorthFailure = <Data>(call: Promise<ApiReply<Data>>) =>
  toastIfThrown(call, (reason) => `获取数据失败：${reason}`)

/** How the worth of a store's cards changed day by day, the latest first. */
export const useWorthDays = (report: Report) =>
  useReportLoad(report, async (query) => {
    const page = { ...query, offset: 1, size: 9999, type: 0 } as const
    const worth = sendPost('/api/homeAppleMemberWorth/getMemberWorthList', page)
    return (await dataOf(toastWorthFailure(worth))).list
  })
