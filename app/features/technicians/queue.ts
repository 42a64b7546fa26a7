import type { CompaneStaff, Id, QueueMove, TechQueueEntry } from '@contract'

/** A technician's place in a queue group, and when their record arrived: its minutes are those of that moment. */
export interface Seat {
  /** See `tileId`. */
  id: string
  tech: TechQueueEntry
  since: number
}

/** A technician stands in each of their groups with a tile of its own. */
export const tileId = (groupId: Id, staffId: Id) => `${groupId}/${staffId}`

export interface BoardGroup {
  groupId: Id
  name: string
  /** The head of the queue first. */
  seats: Seat[]
}

/** The record with its minutes counted on until `now`. */
export function aged({ tech, since }: Seat, now: number): TechQueueEntry {
  const minutes = Math.max(0, Math.round((now - since) / 60_000))
  const clock = tech.companeRoom
  return {
    ...tech,
    time: typeof tech.time === 'number' ? tech.time - minutes : null,
    companeRoom: clock && {
      ...clock,
      distanceMin: (clock.distanceMin ?? -1) >= 0 ? clock.distanceMin! + minutes : clock.distanceMin,
    },
  }
}

/** The frames of the live link give the same fields other names. */
const fromFrame = ({ staffId, cardNo, name, shifts, ...rest }: CompaneStaff): TechQueueEntry => ({
  ...rest,
  id: staffId,
  code: cardNo,
  staffName: name,
  name: shifts,
  time: rest.companeRoom?.remainingTime ?? null,
})

/** Gives a technician their new seat and record. Somebody who isn't on the board doesn't come onto it this way. */
export function moved(
  groups: BoardGroup[],
  { groupId, seatIndex, companeStaff }: QueueMove,
  now: number,
): BoardGroup[] {
  const id = tileId(groupId, companeStaff.staffId)
  return groups.map((group) => {
    const from = group.seats.findIndex((seat) => seat.id === id)
    if (from < 0) return group
    const seats = group.seats.filter((_, at) => at !== from)
    seats.splice(seatIndex, 0, { id, tech: fromFrame(companeStaff), since: now })
    return { ...group, seats }
  })
}

const matches = ({ tech }: Seat, text: string) => tech.code.includes(text) || tech.staffName.includes(text)

/** The technicians whose job number or name contains the text; groups without any are left out. */
export const found = (groups: BoardGroup[], text: string) =>
  groups
    .map((group) => (text ? { ...group, seats: group.seats.filter((seat) => matches(seat, text)) } : group))
    .filter((group) => group.seats.length)
