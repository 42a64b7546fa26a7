import type { Id } from '@contract'
import { sendPost } from './request'

/** The `staffType` of those who serve. */
export const TECHNICIAN = 2

/** The store's staff, or those of one kind. An owner names the store. */
export const getStaffList = (staffType: Id | null = null, storeId?: Id) =>
  sendPost('/api/staffAppletCommon/getList', { staffType, status: null, storeId }, 'JSON')
