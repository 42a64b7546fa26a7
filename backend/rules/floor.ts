import type { StoreEvent } from '@contract'
import type { Time } from '../core/time'
import type { QueueGroup, Room, ServiceClock, Staff, Store, World } from '../world'

/**
 * What a rule works on: the store, who does something there, and `changed`, which collects the changes. Rules check
 * first, and change the world only if all is well.
 */
export interface Floor {
  world: World
  time: Time
  store: Store
  staff: Staff
  changed: Changes
}

/** A floor before anything changes: for checks alone. */
export type Scene = Omit<Floor, 'changed'>
/** The same for what doesn't depend on who asks. */
export type Here = Omit<Scene, 'staff'>
/** The same for what doesn't depend on the time either. */
export type Place = Omit<Here, 'time'>

interface Notice {
  staffId: number
  title: string
  content: string
  event: StoreEvent
}

/** What a rule has changed. The store's phones are told once the rule has finished. */
export class Changes {
  readonly rooms = new Set<Room>()
  readonly technicians = new Set<number>()
  /** New places in the queues, in the order in which they were taken. */
  readonly moves: { group: QueueGroup; staffId: number; seat: number }[] = []
  readonly notices: Notice[] = []

  /** Notes a changed clock and these rooms. */
  service({ staffId }: ServiceClock, ...rooms: Room[]) {
    this.technicians.add(staffId)
    for (const room of rooms) this.rooms.add(room)
  }
}
