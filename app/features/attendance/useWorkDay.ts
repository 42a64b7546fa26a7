import { same } from '@contract'
import { toastIfThrown } from '@/common/feedback'
import { computed } from 'vue'
import { useLoad, type LoadState } from '@/common/load'
import { dataOf, sendPost } from '@/common/request'

export const scheduleFailure = (reason: string) => `获取我的排班失败：${reason}`

/**
 * The user's own shift and punches on a date. They are loaded whenever the date changes; without a date there are none.
 * `failure` makes the text of a toast, for punches that can't be loaded.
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

  /** The detail holds only the id of its shift, so both replies are needed. They may come in any order. */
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
