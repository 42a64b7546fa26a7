import {
  same,
  todoTypes,
  type ApiReply,
  type ApprovalMessage,
  type BillCorrection,
  type Id,
  type TodoFilter,
} from '@contract'
import { sendGet, sendPost } from '@/common/request'
import { useSession } from '@/store/session'

const staffPaths = {
  list: '/api/staffAppletUser/getUntreatedDetailList',
  read: '/api/staffAppletUser/getUntreatedDetail',
  readBill: '/api/staffApplet/room/getByStatusType',
  payKinds: '/api/staffApplet/room/getListForPay',
  staff: '/api/staffAppletCommon/getList',
  decide: '/api/staffAppletUser/updateUntreatedDetail',
  approveAll: '/api/staffAppletUser/batchUpdateUntreatedDetail',
  decideAsAsked: '/api/staffApplet/room/reverseReduceById',
  decideBill: '/api/staffApplet/room/reverseReduce',
  decideCardBill: '/api/staffApplet/room/mcReverseReduce',
} as const

const ownerPaths = {
  list: '/api/homeAppletStoreManage/getUntreatedDetailList',
  read: '/api/homeAppletStoreManage/getUntreatedDetail',
  readBill: '/api/homeApplet/room/getByStatusType',
  payKinds: '/api/homeApplet/room/getListForPay',
  staff: '/api/homeApplet/room/getStaffList',
  decide: '/api/homeAppletStoreManage/updateUntreatedDetail',
  approveAll: '/api/homeAppletStoreManage/batchUpdateUntreatedDetail',
  decideAsAsked: '/api/homeApplet/room/reverseReduceById',
  decideBill: '/api/homeApplet/room/reverseReduce',
  decideCardBill: '/api/homeAppleMemberCard/reverseReduce',
} as const satisfies Record<keyof typeof staffPaths, string>

/** Staff and owners send and get the same data, but at different paths. */
export const paths = () => (useSession().isStaff ? staffPaths : ownerPaths)

/** A request as its pages know it: a to-do, or what a message says of one. */
export type TodoRef = Pick<ApprovalMessage, 'id' | 'type' | 'storeId' | 'createTime'>

export const isAboutBill = ({ type }: TodoRef) => same(type, todoTypes.bill) || same(type, todoTypes.cardBill)

/**
 * Staff act in the store of their login, an owner in that of the record, or else in their default one. An owner never
 * acts in `storeInfo`: that is the store where somebody last worked as staff on this phone.
 */
export function storeIdOf(record: { storeId?: Id } = {}) {
  const session = useSession()
  return session.isStaff ? session.storeInfo.id : (record.storeId ?? session.defaultStore)
}

export const getTodos = (filter: TodoFilter) => sendPost(paths().list, { ...filter, showVersion: 1 })

export const getTodo = ({ type, id }: TodoRef) => sendPost(paths().read, { type, id })

/** Which kind of bill comes depends on the request's type. */
export const getBill = <Bill extends BillCorrection>(request: TodoRef) =>
  sendGet(paths().readBill, {
    statusType: request.type,
    id: request.id,
    storeId: storeIdOf(request),
  }) as Promise<ApiReply<Bill>>

export const getPayKinds = (storeId?: Id) => sendGet(paths().payKinds, { storeId })

export const getStaff = (storeId?: Id) => sendPost(paths().staff, { staffType: null, status: null, storeId })
