import { timesADay, type Chapter } from './days'

const amounts = [
  { kind: 'reward', money: 50 },
  { kind: 'punishment', money: 20 },
] as const

/** Now and then somebody is rewarded or fined. */
export const rewards: Chapter =
  ({ books, newId, sellers }) =>
  (day) =>
    amounts.flatMap((task) =>
      timesADay(day, day.random.chance(0.1) ? 1 : 0, (random, doneAt) =>
        books.enter('tasks', { ...task, id: newId(), staffId: random.pick(sellers), doneAt }),
      ),
    )
