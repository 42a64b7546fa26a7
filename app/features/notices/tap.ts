import { approvalTypes, same, type ApprovalMessage, type PushData } from '@contract'
import { attempt, sendGet, sendPost } from '@/common/request'
import { writeStored } from '@/common/storage'
import { device } from '@/device'
import { isAppHeld, msg, openPage, relaunch, switchTab } from '@/frame'
import { useSession } from '@/store/session'

/** Opens what a tapped notice is about; nothing once the login has ended, or while a payment is under way. */
export async function openNotice({ title, content, payload }: PushData) {
  device().notices.clear()
  const session = useSession()
  if (!session.token || isAppHeld()) return
  const { dataCode, msgObj } = payload
  if (same(dataCode, 804)) {
    const day = payload.businessDate
    return openPage('pages/mrwPage/report/businessStatistics', {
      storeId: payload.storeId,
      period: { type: 2, startTime: day, endTime: day },
    })
  }
  const isApproval = String(dataCode) in approvalTypes
  if (isApproval && !same(payload.genSource, 'jobTask')) return openApproval(msgObj ?? {})
  if (isApproval || same(dataCode, 806)) writeStored('jobTask', 1)
  if (!isApproval) session.lastMessage = { title, content, payload }
  return session.isOwner ? relaunch('pages/initPage', { current: 'msg' }) : switchTab('pages/needWork/index')
}

/** Opens the approval that a message is about, unless it has been decided already. */
export async function openApproval(message: ApprovalMessage) {
  const session = useSession()
  const code = String(message.dataCode ?? '')
  const detail = code ? { ...message, id: message.dataId, type: approvalTypes[code] } : message
  const { type, id } = detail

  if (same(type, 3) || same(type, 4)) {
    const asked = { statusType: type, id, storeId: session.storeInfo.id }
    const reply = await attempt(
      session.isStaff
        ? sendGet('/api/staffApplet/room/getByStatusType', asked, 'JSON')
        : sendGet('/api/homeApplet/room/getByStatusType', asked, 'JSON'),
    )
    if (!reply) return
    if (!same(reply.data?.checkout?.statusType, 1)) return msg('你已经审核过了')
    return openPage(same(type, 3) ? 'pages/mrwPage/todoBillDetails' : 'pages/mrwPage/todoBillBCDetails', {
      detail,
    })
  }

  const reply = await attempt(
    session.isStaff
      ? sendPost('/api/staffAppletUser/getUntreatedDetail', { type, id }, 'JSON')
      : sendPost('/api/homeAppletStoreManage/getUntreatedDetail', { type, id }, 'JSON'),
  )
  if (reply) return openPage('pages/mrwPage/todoDetails', { detail })
}
