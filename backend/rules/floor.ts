import type { Time } from '../core/time'
import type { QueueGroup, Room, ServiceClock, Staff, Store, World } from '../world'

/** Who does something in a store, and what it changes. Rules check first and change the world only when all is well. */
export interface Floor {
  world: World
  time: Time
  store: Store
  staff: Staff
  changed: Changes
}

interface Notice {
  staffId: number
  title: string
  content: string
  /** The store event: it decides the voice prompt. */
  event: number
}

/** What a rule has changed. The store's phones hear of it once the rule is through. */
export class Changes {
  readonly rooms = new Set<Room>()
  readonly technicians = new Set<number>()
  /** New seats in the queues, in the order in which they were taken. */
  readonly moves: { group: QueueGroup; staffId: number; seat: number }[] = []
  readonly notices: Notice[] = []

  /** A clock has changed, in these rooms. */
  service({ staffId }: ServiceClock, ...rooms: Room[]) {
    this.technicians.add(staffId)
    for (const room of rooms) this.rooms.add(room)
  }
}
