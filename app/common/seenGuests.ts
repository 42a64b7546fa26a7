import type { Id } from '@contract'
import { NotSent } from './request'

/** Others have come since the user saw these guests, and nothing was sent. */
export class GuestChanged extends NotSent {}
export const changedGuest = (whose: string) => new GuestChanged(`${whose}的客人已变化，请重新操作`)

/**
 * Remembers which guests a room or a hand tag had when the user saw or chose it, and checks that when something is sent: a
 * page or a dialog may lie open while they leave and the next ones come. `arrivalOf` reads when the present ones came,
 * which tells them apart. Guests who couldn't be read then decide nothing.
 */
export function seenGuests<Place extends { id: Id }>(
  arrivalOf: (place: Place) => Promise<string | null | undefined>,
  nameOf: (place: Place) => string,
) {
  const arrivals = new Map<string, Promise<string | null | undefined>>()
  async function check(place: Place) {
    const seen = await arrivals.get(String(place.id))
    if (seen !== undefined && (await arrivalOf(place)) !== seen) throw changedGuest(nameOf(place))
  }
  return {
    see: (place: Place) =>
      void arrivals.set(
        String(place.id),
        arrivalOf(place).catch(() => undefined),
      ),
    /** Rejects with `GuestChanged`, or when the present guests can't be read. */
    check: async (places: Place[]) => void (await Promise.all(places.map(check))),
  }
}
export type SeenGuests<Place extends { id: Id }> = ReturnType<typeof seenGuests<Place>>
