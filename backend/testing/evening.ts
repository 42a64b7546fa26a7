import { hasGuests, serviceStates, type Api, type Endpoint } from '@contract'
import { expect } from 'vitest'
import { randomFor } from '../core/random'
import { Refusal } from '../core/refusal'
import { floorOf } from './floor'
import { booksOf } from '../ledger/books'
import { cardIn } from '../ledger/members'
import { accountsOf } from '../rules/cards'
import { people } from '../seed/people'
import { regularsCardId } from '../seed/regulars'
import { ofStore, type Staff } from '../world'
import { isTechnician } from '../world/derive'

/**
 * A store in which many people act at random, with a tally of the money that they have taken. The same seed gives the
 * same evening.
 */
export function eveningIn(storeId: number, seed: number) {
  const floor = floorOf(storeId)
  const { world, store, frames } = floor
  const random = randomFor('evening', storeId, seed)
  const books = booksOf(world, store)
  floor.staff('912').rights = 'all'

  const own = <T extends { storeId: number }>(list: T[]) => ofStore(list, store)
  const technicians = own(world.staff).filter(isTechnician)
  const desk = own(world.staff).filter(({ rights }) => rights === 'all')
  const cards = ['8801', '8802', '8803', '8805', '8807', '8811', '8814'].map((no) =>
    cardIn(world, store, regularsCardId(storeId, no)),
  )
  /** Usually picks one that fits. Sometimes picks any, as a phone would that shows an old state. */
  function any<T>(list: T[], fits: (one: T) => unknown = () => true) {
    const fitting = list.filter(fits)
    return random.pick(fitting.length && random.chance(0.9) ? fitting : list)
  }
  const some = <T>(list: T[], fits?: (one: T) => unknown, most = 3) => [
    ...new Set(Array.from({ length: random.int(1, most) }, () => any(list, fits))),
  ]

  const kinds = ['refunds', 'corrections', 'tags', 'tasks', 'cards', 'vouchers', 'points'] as const
  const everything = () =>
    JSON.stringify([
      world,
      frames.length,
      books.all('bills').slice(-40),
      kinds.map((k) => books.all(k).length),
    ])

  /** Sends requests as this person. A refusal is thrown on, after checking that it changed nothing. */
  const as =
    ({ phone }: Pick<Staff, 'phone'> = random.pick(desk)) =>
    async <E extends Endpoint>(name: E, params: Partial<Api[E]['params']>) => {
      const before = everything()
      try {
        return await floor.as(phone)(name, params)
      } catch (error) {
        if (error instanceof Refusal) expect(everything() === before, `${name}: ${error.message}`).toBe(true)
        throw error
      }
    }

  const accounts = accountsOf(floor)
  return {
    ...floor,
    random,
    books,
    own,
    any,
    some,
    as,
    owner: floor.as(people.owner.phone),
    technicians,
    desk,
    cards,
    began: floor.time.now(),
    occupied: () => any(own(world.rooms), hasGuests),
    clock: (state: number = serviceStates.inService) =>
      any(own(world.clocks), ({ serviceStatus }) => serviceStatus === state),
    /** In cents, counted at the till and independently of the books. */
    tally: {
      cash: 0,
      consumption: 0,
      card: 0,
      recharge: 0,
      balances: new Map(cards.map((card) => [card, Math.round(accounts.purseOf(card).balance * 100)])),
    },
  }
}
export type Evening = ReturnType<typeof eveningIn>
