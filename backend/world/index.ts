import { same, type Id } from '@contract'
import { refuse } from '../core/refusal'
import { approvalRecords } from './records/approvals'
import { attendanceRecords } from './records/attendance'
import { cardTermRecords } from './records/cardTerms'
import { catalogueRecords } from './records/catalogue'
import { commissionRecords } from './records/commissions'
import { discountRecords } from './records/discounts'
import { guestRecords } from './records/guests'
import { handTagRecords } from './records/handTags'
import { memberRecords } from './records/members'
import { messageRecords } from './records/messages'
import { orderRecords } from './records/orders'
import { ownerRecords } from './records/owners'
import { roomRecords } from './records/rooms'
import { scanRecords } from './records/scans'
import { staffRecords } from './records/staff'
import { stockRecords } from './records/stock'
import { storeAdminRecords } from './records/storeAdmin'
import { storeRecords, type Store } from './records/stores'
import { technicianRecords } from './records/technicians'

export type * from './records/approvals'
export type * from './records/attendance'
export type * from './records/cardTerms'
export type * from './records/catalogue'
export type * from './records/commissions'
export type * from './records/discounts'
export type * from './records/guests'
export type * from './records/handTags'
export type * from './records/members'
export type * from './records/messages'
export type * from './records/orders'
export type * from './records/owners'
export type * from './records/rooms'
export type * from './records/scans'
export type * from './records/staff'
export type * from './records/stock'
export type * from './records/storeAdmin'
export type * from './records/stores'
export type * from './records/technicians'

/**
 * All records of the demo stores; each business has a file in `records/`. Times are milliseconds since the epoch. What
 * follows from other records (minutes, amounts due, a technician's clocks of the day) isn't stored: see `derive.ts`.
 */
export function emptyWorld() {
  const records = {
    ...approvalRecords(),
    ...attendanceRecords(),
    ...cardTermRecords(),
    ...catalogueRecords(),
    ...commissionRecords(),
    ...discountRecords(),
    ...guestRecords(),
    ...handTagRecords(),
    ...memberRecords(),
    ...messageRecords(),
    ...orderRecords(),
    ...ownerRecords(),
    ...roomRecords(),
    ...scanRecords(),
    ...staffRecords(),
    ...stockRecords(),
    ...storeAdminRecords(),
    ...storeRecords(),
    ...technicianRecords(),
  }
  let lastId = 100_000
  return Object.assign(records, {
    newId: () => ++lastId,
    storeOf: (id: Id) => find(records.stores, id, '门店'),
  })
}
export type World = ReturnType<typeof emptyWorld>

/** Returns the record with this id, or refuses the request and says what is missing. */
export function find<T extends { id: Id }>(list: T[], id: unknown, what: string): T {
  return list.find((entry) => same(entry.id, id)) ?? refuse(`${what}不存在`)
}

export const ofStore = <T extends { storeId: number }>(list: T[], store: Store) =>
  list.filter((entry) => entry.storeId === store.id)

/** The same among the records of one store: it can't reach those of other stores. */
export const findIn = <T extends { id: Id; storeId: number }>(
  list: T[],
  store: Store,
  id: unknown,
  what: string,
): T => find(ofStore(list, store), id, what)
