import type { Id } from '@contract'
import { sendGet } from '@/common/request'

export const getStaffInfo = () => sendGet('/api/staffApplet/room/getStaffInfo')

/** What a technician can do. */
export const itemsOfTechnician = (staffId: Id) =>
  sendGet('/api/staffApplet/room/getItemByGroupStaff', { staffId })
