import { punchTypes, type ShiftState } from '@contract'
import { computed, shallowRef } from 'vue'
import { sendOnce } from '@/common/sendOnce'
import { replyOrToast } from '@/common/feedback'
import { formatDate } from '@/common/formats'
import { useLoad } from '@/common/load'
import { dataOf, sendPost } from '@/common/request'
import { useWorkDay } from '@/features/attendance/useWorkDay'
import { msg, useSubmitLock, onPullDown, onShow, openPage, usePage } from '@/frame'
import { punchState } from './punchState'
import { useProof } from './useProof'

const readShiftState = () => dataOf(sendPost('/api/attendanceDetail/getShiftsAndRecordById'))

/** All punches of a shift as one text. If it differs later, somebody has punched meanwhile. */
function punchesIn({ recordPO }: ShiftState) {
  const { time, startTime, restStartTime, restEndTime, endTime } = recordPO ?? {}
  return [time, startTime, restStartTime, restEndTime, endTime].join(' ')
}

/** The present shift with its punches, and the punch itself. */
export function usePunch() {
  const now = shallowRef(Date.now())
  usePage().every(1000, () => (now.value = Date.now()))

  const shiftState = useLoad(readShiftState)
  const dayRecord = useLoad(() => dataOf(sendPost('/api/staffAttendanceRecord/getRecord')))
  const proof = useProof()
  // A shift may go on after midnight. Its rules and punches are still those of the date on which it began.
  const workDay = useWorkDay(() => {
    const known = shiftState.data.value
    return known && (known.recordPO?.time ?? formatDate(Date.now()))
  })
  const state = computed(() => shiftState.data.value && punchState(shiftState.data.value, now.value))

  /** Reloads everything, but waits only for the state: the rest has its own loading signs. */
  async function reload() {
    void proof.reload()
    void dayRecord.reload()
    void workDay.reload()
    await shiftState.reload()
  }
  void reload()
  onPullDown(reload)
  onShow((woken) => woken && void reload())

  /** What a punch does depends on the punches before it. So it isn't sent if there is one that the user hasn't seen. */
  const punch = useSubmitLock(async () => {
    const type = state.value?.clockType
    if (!type || !proof.data.value?.canClock) return
    const shown = punchesIn(shiftState.data.value!)
    if (type === punchTypes.out && !(await openPage('pages/quickItem/signIn/signInTips'))) return

    const hasMovedOn = async () => punchesIn(await readShiftState()) !== shown
    const sent = sendOnce({
      key: `punch after ${shown}`,
      async before() {
        if (await hasMovedOn()) throw new Error('打卡状态已有变动，请确认后再打卡')
      },
      send: () => sendPost('/api/staffAttendanceRecord/createRecord', { type }),
      trace: async () => (await hasMovedOn()) && '已打卡',
      certain: true,
    })
    if (await replyOrToast(sent)) msg(type === punchTypes.in ? '上班打卡成功' : '下班打卡成功')
    await reload()
  })

  return { now, shiftState: { ...shiftState, reload }, state, proof, workDay, dayRecord, punch }
}
