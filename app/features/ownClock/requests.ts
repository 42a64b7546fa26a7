import type { Id } from '@contract'
import { sendGet, sendPost } from '@/common/request'

export const getStaffInfo = () => sendGet('/api/staffApplet/room/getStaffInfo')

export const nextBookingOf = (staffId: Id) =>
  sendPost('/api/staffApplet/reservation/getReservationByStaffId', { staffId })

/** What a technician can do. */
export const itemsOfTechnician = (staffId: Id) =>
  sendGet('/api/staffApplet/room/getItemByGroupStaff', { staffId })
