import { HOLD_COMMISSION } from '../../rules/rooms'
import { ofStore } from '../../world'
import { takeMoney } from './cashDesk'
import { timesADay, type Chapter } from './days'

/** Guests pay ahead for a booking, and now and then get it back. */
export const deposits: Chapter = (past) => (day) => [
  ...timesADay(day, day.random.int(0, 3), (random, doneAt) => {
    takeMoney(past, random, doneAt, random.pick([100, 200]), { kind: 'reservation' })
    past.books.enter('tasks', {
      id: past.newId(),
      kind: 'booking',
      staffId: random.pick(past.front),
      doneAt,
      money: HOLD_COMMISSION,
      roomId: random.pick(ofStore(past.world.rooms, past.store)).id,
    })
  }),
  ...timesADay(day, day.random.chance(0.2) ? 1 : 0, (random, at) =>
    takeMoney(past, random, at, -100, { kind: 'reservation' }),
  ),
]
