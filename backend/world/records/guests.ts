/** A guest who sits in a room and waits for a technician. */
export interface Waiting {
  id: number
  storeId: number
  roomId: number
  itemId: number
  /** The kind of clock they wait for, as on `ServiceClock`. */
  clockType: number
  /** The technician they asked for. */
  staffId?: number
  /** If they didn't ask for a person, the one of `sexes` that they asked for. */
  sex?: number
  /** The technician set aside for them. */
  preStaffId?: number
  saleId: number
  createdAt: number
  /** Served, or the wait was cancelled. */
  doneAt?: number
}

/** A booking of technicians. It holds them from `beforeMinutes` ahead of the arrival until `keepMinutes` after it. */
export interface Reservation {
  id: number
  storeId: number
  guest: string
  phone: string
  people: number
  comingAt: number
  beforeMinutes: number
  keepMinutes: number
  staffIds: number[]
  itemId?: number
  saleId: number
  receptionId: number
  /** See `bookingStates`. */
  status: number
  createdAt: number
}

export const guestRecords = () => ({
  waiting: [] as Waiting[],
  reservations: [] as Reservation[],
})
