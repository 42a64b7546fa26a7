import { roomStates, serviceStates } from '@contract'
import type { StaffContext } from '../core/endpoints'
import { clocksIn } from '../world/derive'
import type { QueueGroup, Room, ServiceClock } from '../world/entities'

/** Who does something in a store, and what it changes. Rules check first and change the world only when all is well. */
export type Floor = Pick<StaffContext, 'world' | 'clock' | 'store' | 'staff'> & { changed: Changes }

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

  clock({ staffId }: ServiceClock, ...rooms: Room[]) {
    this.technicians.add(staffId)
    for (const room of rooms) this.rooms.add(room)
  }

  /** Gives a technician another seat in a queue; past the end is the tail. */
  seat(group: QueueGroup, staffId: number, seat: number) {
    const seats = group.seats.filter((id) => id !== staffId)
    seats.splice(seat, 0, staffId)
    group.seats = seats
    this.technicians.add(staffId)
    this.moves.push({ group, staffId, seat: seats.indexOf(staffId) })
  }
}

/** A room's service is over when the last of its clocks has ended, and goes on when another begins. */
export function settlePhases({ world, clock, changed }: Floor) {
  const { occupied, serviceOver } = roomStates
  for (const room of changed.rooms) {
    if (room.status !== occupied && room.status !== serviceOver) continue
    const clocks = clocksIn(world, room)
    const isOver = clocks.length && clocks.every((one) => one.serviceStatus === serviceStates.finished)
    const status = isOver ? serviceOver : occupied
    if (status !== room.status) Object.assign(room, { status, since: clock.now() })
  }
}
