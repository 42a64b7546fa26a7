import { dataOf, sendPost, telling } from '@/common/request'
import type { Report } from '@/features/reports/useReport'
import { useReportLoad } from '@/features/reports/useReportLoad'

/** What these two reports tell of a load that failed. */
export const tellingWorth = <T extends Parameters<typeof telling>[0]>(call: T) =>
  telling(call, (reason) => `获取数据失败：${reason}`) as T

/** How the worth of a store's cards changed day by day, the latest first. */
export const useWorthDays = (report: Report) =>
  useReportLoad(report, async (query) => {
    const page = { ...query, offset: 1, size: 9999, type: 0 } as const
    const worth = sendPost('/api/homeAppleMemberWorth/getMemberWorthList', page, 'JSON')
    return (await dataOf(tellingWorth(worth))).list
  })
