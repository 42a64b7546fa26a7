import { approvalTypes, officeCodes, same, type Id, type PushData } from '@contract'
import { writeStored } from '@/common/storage'
import { device } from '@/device'
import { openApproval } from '@/features/approvals/open'
import { emit, isAppHeld, openPage, relaunch, switchTab } from '@/frame'
import { useLive } from '@/store/live'
import { useSession } from '@/store/session'

/** The owner's report of one store, on one business day. */
export const openDailyReport = (storeId?: Id, day?: string) =>
  openPage('pages/mrwPage/report/businessStatistics', {
    storeId,
    period: { type: 2, startTime: day, endTime: day },
  })

/**
 * Opens what a tapped notice is about; nothing once the login has ended, while a payment is under way, or where the app
 * must be updated first.
 */
export async function openNotice({ title, content, payload }: PushData) {
  device().notices.clear()
  const session = useSession()
  if (!session.token || isAppHeld() || useLive().mustUpdate) return
  const { dataCode, storeId, msgObj } = payload
  if (same(dataCode, officeCodes.dailyReport)) return openDailyReport(storeId, payload.businessDate)
  const isApproval = String(dataCode) in approvalTypes
  if (isApproval && !same(payload.genSource, 'jobTask')) return openApproval({ storeId, ...msgObj })

  const isForTodos = isApproval || same(dataCode, officeCodes.toDos)
  if (isForTodos) writeStored('jobTask', 1)
  if (!isApproval) session.lastMessage = { title, content, payload, tapped: true }
  if (session.isOwner) return relaunch('pages/initPage', { current: 'msg' })
  if (isForTodos) emit('jobTask')
  return switchTab('pages/needWork/index')
}
