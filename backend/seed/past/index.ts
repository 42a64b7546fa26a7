import { staffTypes } from '@contract'
import dayjs from 'dayjs'
import { randomFor } from '../../core/random'
import { booksOf } from '../../ledger/books'
import { ofStore } from '../../world'
import { isTechnician } from '../../world/derive'
import type { SeedContext } from '../context'
import { abnormal } from './abnormal'
import { cardCare } from './cardCare'
import { cardSales } from './cardSales'
import { DAYS, type Chapter, type Past } from './days'
import { deposits } from './deposits'
import { Holdings } from './holdings'
import { rewards } from './rewards'
import { visits, wasServing } from './visits'

/** A chapter's name seeds its random numbers, so that a new chapter doesn't change the others. */
const chapters: Record<string, Chapter> = {
  cardSales,
  visits,
  deposits,
  rewards,
  abnormal,
  cardCare,
}

/**
 * Generates a store's last months. They turn out the same at whatever time of day the backend starts, up to that time.
 */
export function seedPast({ world, time, store }: SeedContext) {
  const now = time.now()
  const staff = ofStore(world.staff, store)
  const front = staff.filter((one) => !isTechnician(one)).map(({ id }) => id)
  const sellers = [...front, ...staff.filter(wasServing).map(({ id }) => id)]
  const books = booksOf(world, store)
  const grantors = staff
    .filter(({ staffType }) => staffType === staffTypes.manager || staffType === staffTypes.cashier)
    .map(({ id }) => id)
  let lastId = store.id * 10_000_000
  let lastSideId = lastId + 5_000_000
  const past: Past = {
    world,
    store,
    books,
    newId: () => ++lastId,
    newSideId: () => ++lastSideId,
    front,
    sellers,
    grantors,
    purses: [],
    holdings: new Holdings(),
  }
  const plans = Object.entries(chapters).map(([name, chapter]) => ({ name, plan: chapter(past) }))

  function happeningsOf(ago: number) {
    const midnight = dayjs(now).subtract(ago, 'day').startOf('day').valueOf()
    return plans.flatMap(({ name, plan }) =>
      plan({ ago, midnight, random: randomFor(name, store.id, midnight) }).map(({ at, write }, i) => ({
        at,
        write,
        random: randomFor(name, store.id, midnight, i),
      })),
    )
  }

  books.beginWith(() => {
    for (let ago = DAYS; ago >= 0; ago--)
      for (const { at, write, random } of happeningsOf(ago).sort((a, b) => a.at - b.at))
        if (at <= now) write(random)
  })
}
