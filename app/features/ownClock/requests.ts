import type { Id } from '@contract'
import { sendGet } from '@/common/request'
import { withNumbers } from '@/common/withNumbers'

export async function getStaffInfo() {
  const reply = await sendGet('/api/staffApplet/room/getStaffInfo')
  const lineUpPO =
    reply.data?.lineUpPO && withNumbers(reply.data.lineUpPO, 'status', 'workStatus', 'isCompane', 'time')
  return { ...reply, data: reply.data && { ...reply.data, lineUpPO } }
}

/** The items that a technician can perform. */
export const itemsOfTechnician = (staffId: Id) =>
  sendGet('/api/staffApplet/room/getItemByGroupStaff', { staffId })
