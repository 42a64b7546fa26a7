import type { AccountApi } from './account'
import type { ApprovalsApi } from './approvals'
import type { AttendanceApi } from './attendance'
import type { BillsApi } from './bills'
import type { BookingsApi } from './bookings'
import type { BusinessApi } from './business'
import type { CardSalesApi } from './cardSales'
import type { CatalogueApi } from './catalogue'
import type { CheckoutApi } from './checkout'
import type { ClocksApi } from './clocks'
import type { CommissionsApi } from './commissions'
import type { DispatchApi } from './dispatch'
import type { GuestsApi } from './guests'
import type { HandTagsApi } from './handTags'
import type { MemberReportsApi } from './memberReports'
import type { MembersApi } from './members'
import type { MessagesApi } from './messages'
import type { OwnerApi } from './owner'
import type { PaymentsApi } from './payments'
import type { OrderingApi } from './ordering'
import type { OwnClockApi } from './ownClock'
import type { RemindersApi } from './reminders'
import type { ReportsApi } from './reports'
import type { RoomsApi } from './rooms'
import type { RoomUpkeepApi } from './roomUpkeep'
import type { StaffReportsApi } from './staffReports'
import type { StockApi } from './stock'
import type { StoreAdminApi } from './storeAdmin'
import type { TechniciansApi } from './technicians'
import type { WineApi } from './wine'
import type { WorkbenchApi } from './workbench'

/** Every endpoint that the app calls, as "METHOD path". */
export interface Api
  extends
    AccountApi,
    ApprovalsApi,
    AttendanceApi,
    BillsApi,
    BookingsApi,
    BusinessApi,
    CardSalesApi,
    CatalogueApi,
    OrderingApi,
    OwnClockApi,
    OwnerApi,
    WineApi,
    WorkbenchApi,
    RoomsApi,
    RoomUpkeepApi,
    StaffReportsApi,
    StockApi,
    StoreAdminApi,
    TechniciansApi,
    CheckoutApi,
    ClocksApi,
    CommissionsApi,
    DispatchApi,
    GuestsApi,
    HandTagsApi,
    MemberReportsApi,
    MembersApi,
    MessagesApi,
    PaymentsApi,
    RemindersApi,
    ReportsApi {}

export type Endpoint = keyof Api
export type PathOf<Method extends string> = Endpoint extends infer E
  ? E extends `${Method} ${infer Path}`
    ? Path
    : never
  : never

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
export * from './rooms'
export * from './roomUpkeep'
export * from './staffReports'
export * from './stock'
export * from './storeAdmin'
export * from './technicians'
export * from './wine'
export * from './workbench'
