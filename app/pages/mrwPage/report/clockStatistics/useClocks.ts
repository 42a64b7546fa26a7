import { computed } from 'vue'
import { toastIfThrown } from '@/common/feedback'
import { dataOf, sendPost } from '@/common/request'
import type { Report, ReportQuery } from '@/features/reports/useReport'
import { useReportLoad } from '@/features/reports/useReportLoad'
import {
  itemClockKinds,
  itemClockSum,
  itemClockTable,
  itemTables,
  MOST_ROWS,
  staffClockKinds,
  staffClockSum,
  staffTable,
} from './clocks'

/** Asks for the clocks of a period, without those of staff who have left. */
const clocksIn = (report: Report, period: ReportQuery) => ({
  ...period,
  setTime: report.setTime.value,
  selectType: 0 as const,
  wordState: 0 as const,
})
const rowsIn = (report: Report, period: ReportQuery) => ({
  ...clocksIn(report, period),
  offset: 1,
  size: MOST_ROWS,
})

/** The clocks of each staff member. */
export function useStaffClocks(report: Report) {
  const tell = (reason: string) => `获取上钟统计失败：${reason}`
  const rows = useReportLoad(report, async (period) => {
    const request = sendPost('/api/homeAppletStaffStatistics/getPage', rowsIn(report, period))
    return (await dataOf(toastIfThrown(request, tell))).list
  })
  const sum = useReportLoad(report, async (period) => {
    const request = sendPost('/api/homeAppletStaffStatistics/getStaffCountInfo', clocksIn(report, period))
    return staffClockSum(await dataOf(toastIfThrown(request, tell)))
  })
  const tables = computed(() => [
    { title: '上钟统计', table: staffTable(rows.data.value ?? [], sum.data.value) },
  ])
  return { kinds: staffClockKinds, rows, sum, tables }
}

/** The clocks, guests and receipts of each service. */
export function useItemClocks(report: Report) {
  const tell = (reason: string) => `获取项目统计失败：${reason}`
  const rows = useReportLoad(report, async (period) => {
    const request = sendPost('/api/homeAppleBusinessStatistics/getItemPage', rowsIn(report, period))
    return (await dataOf(toastIfThrown(request, tell))).list
  })
  const sum = useReportLoad(report, async (period) => {
    const request = sendPost('/api/homeAppleBusinessStatistics/getItemPageSum', clocksIn(report, period))
    return itemClockSum(await dataOf(toastIfThrown(request, tell)))
  })
  // A new table closes its rows. These two don't need the totals, so they stay open when those arrive.
  const withoutSum = computed(() => itemTables(rows.data.value ?? []))
  const tables = computed(() => [
    { title: '钟数统计', table: itemClockTable(rows.data.value ?? [], sum.data.value) },
    { title: '客流统计', table: withoutSum.value.guests },
    { title: '成本统计', table: withoutSum.value.costs },
  ])
  return { kinds: itemClockKinds, rows, sum, tables }
}
