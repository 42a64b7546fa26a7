import { same } from '@contract'
import { toastIfThrown } from '@/common/feedback'
import { computed } from 'vue'
import { useLoad, type LoadState } from '@/common/load'
import { dataOf, sendPost } from '@/common/request'

export const scheduleFailure = (reason: string) => `获取我的排班失败：${reason}`

/**
 * One's own shift and punches on a date, which are loaded whenever the date changes; without a date there are none.
 * With `failure`, a day that can't be had also says so in a toast.
 */
export function useWorkDay(date: () => string | undefined, failure?: (reason: string) => string) {
  const shifts = useLoad(() =>
    dataOf(
      toastIfThrown(sendPost('/api/attendanceDetail/getShiftsListForStore', { time: '' }), scheduleFailure),
    ),
  )
  const detail = useLoad(async (time) => {
    if (!time) return null
    const call = sendPost('/api/attendanceDetail/getMyAttendanceDetail', { time })
    return dataOf(failure ? toastIfThrown(call, failure) : call)
  }, date)

  /** The detail names its shift by id: it takes both replies, in whichever order they come. */
  const data = computed(() => {
    const day = detail.data.value
    if (!shifts.data.value || day === undefined) return undefined
    const shift = shifts.data.value.find(({ id }) => same(id, day?.attendanceDetailBO?.day))
    return { shift, records: day?.attendanceRecordPOS ?? [] }
  })

  return {
    data,
    loading: computed(() => shifts.loading.value || detail.loading.value),
    failed: computed(() => shifts.failed.value || detail.failed.value),
    reload: () => Promise.all([shifts.reload(), detail.reload()]),
  } satisfies LoadState
}
