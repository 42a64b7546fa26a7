import { accountApi } from './account'
import { approvalsApi } from './approvals'
import { attendanceApi } from './attendance'
import { billsApi } from './bills'
import { bookingsApi } from './bookings'
import { businessApi } from './business'
import { cardSalesApi } from './cardSales'
import { catalogueApi } from './catalogue'
import { checkoutApi } from './checkout'
import { clocksApi } from './clocks'
import { commissionsApi } from './commissions'
import { dispatchApi } from './dispatch'
import { guestsApi } from './guests'
import { handTagsApi } from './handTags'
import { memberReportsApi } from './memberReports'
import { membersApi } from './members'
import { messagesApi } from './messages'
import { orderingApi } from './ordering'
import { ownClockApi } from './ownClock'
import { ownerApi } from './owner'
import { paymentsApi } from './payments'
import { remindersApi } from './reminders'
import { reportsApi } from './reports'
import { roomsApi } from './rooms'
import { roomUpkeepApi } from './roomUpkeep'
import { staffReportsApi } from './staffReports'
import { stockApi } from './stock'
import { storeAdminApi } from './storeAdmin'
import { techniciansApi } from './technicians'
import { wineApi } from './wine'
import { workbenchApi } from './workbench'

/** Every endpoint that the app calls, as "METHOD path". */
export const api = {
  ...accountApi,
  ...approvalsApi,
  ...attendanceApi,
  ...billsApi,
  ...bookingsApi,
  ...businessApi,
  ...cardSalesApi,
  ...catalogueApi,
  ...checkoutApi,
  ...clocksApi,
  ...commissionsApi,
  ...dispatchApi,
  ...guestsApi,
  ...handTagsApi,
  ...memberReportsApi,
  ...membersApi,
  ...messagesApi,
  ...orderingApi,
  ...ownClockApi,
  ...ownerApi,
  ...paymentsApi,
  ...remindersApi,
  ...reportsApi,
  ...roomsApi,
  ...roomUpkeepApi,
  ...staffReportsApi,
  ...stockApi,
  ...storeAdminApi,
  ...techniciansApi,
  ...wineApi,
  ...workbenchApi,
}
export type Api = typeof api
export type Endpoint = keyof Api
export type PathOf<
  Method extends string,
  Among extends Endpoint = Endpoint,
> = Among extends `${Method} ${infer Path}` ? Path : never

export * from './account'
export * from './approvals'
export * from './attendance'
export * from './base'
export * from './bills'
export * from './bookings'
export * from './business'
export * from './cardSales'
export * from './catalogue'
export * from './checkout'
export * from './clocks'
export * from './codes'
export * from './commissions'
export * from './dispatch'
export * from './guests'
export * from './handTags'
export * from './live'
export * from './memberReports'
export * from './members'
export * from './messages'
export * from './operations'
export * from './payments'
export * from './ordering'
export * from './ownClock'
export * from './owner'
export * from './push'
export * from './reminders'
export * from './reports'
export * from './rights'
export * from './rooms'
export * from './roomUpkeep'
export * from './staffReports'
export * from './stock'
export * from './storeAdmin'
export * from './technicians'
export * from './wine'
export * from './workbench'
