import type { Id } from '@contract'
import { NotSent } from './request'

/** The guests have changed since the user saw them, so nothing was sent. */
export class GuestChanged extends NotSent {}
export const changedGuest = (whose: string) => new GuestChanged(`${whose}的客人已变化，请重新操作`)

/**
 * Remembers which guests a room or a hand tag had when the user saw or chose it, and checks before sending that they
 * are still the same: while a page or a dialog lies open, they may leave and others may come. `arrivalOf` reads when
 * the present guests came, which tells them apart. If that couldn't be read at first, there is nothing to compare and
 * the check passes.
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
    /** Rejects with `GuestChanged`, or if the present guests can't be read. */
    check: async (places: Place[]) => void (await Promise.all(places.map(check))),
  }
}
export type SeenGuests<Place extends { id: Id }> = ReturnType<typeof seenGuests<Place>>
