import { approvalTypes, auditStates, same, todoTypes, type ApprovalMessage } from '@contract'
import { replyOrToast } from '@/common/feedback'
import { emit, ifStillHere, msg, openPage } from '@/frame'
import { getBill, getTodo, isAboutBill } from './requests'

/** Opens a to-do, or the one that a message is about; the correction of a bill only while it is pending. */
export async function openApproval(record: ApprovalMessage) {
  const { dataCode, dataId, storeId, createTime } = record
  const { id, type } = dataCode ? { id: dataId, type: approvalTypes[dataCode] ?? record.type } : record
  const detail = { id, type, storeId, createTime }

  if (!isAboutBill(detail)) {
    if (await ifStillHere(replyOrToast(getTodo(detail))))
      await openPage('pages/mrwPage/todoDetails', { detail })
    return
  }
  const reply = await ifStillHere(replyOrToast(getBill(detail)))
  if (!reply) return
  if (!same(reply.data?.checkout?.statusType, auditStates.pending)) {
    msg('你已经审核过了')
    return emit('FreshTodos', [detail])
  }
  const route = same(type, todoTypes.bill)
    ? 'pages/mrwPage/todoBillDetails'
    : 'pages/mrwPage/todoBillBCDetails'
  await openPage(route, { detail })
}
