import type { Id } from '@contract'
import { sendPost } from './request'

/** The store's staff, or only those of one `staffType`. An owner has to name the store. */
export const getStaffList = (staffType: Id | null = null, storeId?: Id) =>
  sendPost('/api/staffAppletCommon/getList', { staffType, status: null, storeId })
