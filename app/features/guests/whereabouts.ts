import type { Ground, OrderPlace } from '@contract'
import { askHere } from '@/common/askHere'
import { allLooks, ifPermitted, Outdated, type Seen } from '@/common/seen'
import { topPage } from '@/frame'
import type { ShownRoom } from './seeRoom'

/** What is done for guests, in the user's words. */
export type Deed = '下单' | '呼叫'

/** Guests for whom something is ordered or called. They may change rooms while the user is still choosing. */
export interface Guests<G extends Ground = Ground> {
  ground: G
  /** Where they were last found, or seen by the user. */
  place: OrderPlace
  /** Returns where they are now. Rejects with `Outdated` if others have taken their place. */
  find: () => Promise<OrderPlace>
  /**
   * Asks the user for whom it is after all, once others have taken their place. Rejects if it is for nobody. Without this,
   * everything that was chosen would have to be entered again.
   */
  reconsider?: (ask: ReturnType<typeof askHere>, deed: Deed, changed: Outdated) => Promise<void>
}

export const placeIn = ({ id, code }: Pick<ShownRoom, 'id' | 'code'>) => ({ roomId: id, roomCode: code })

/** Guests who are meant only as long as they stay where the user saw them. */
export const stayingAt = <G extends Ground>(place: OrderPlace, seen: Seen<G>): Guests<G> => ({
  ground: seen.ground,
  place,
  async find() {
    await ifPermitted(seen.check())
    return place
  },
})

/** "手牌【A01】", or "房间【804】" */
export const nameOf = ({ handCode, roomCode }: OrderPlace) =>
  handCode ? `手牌【${handCode}】` : `房间【${roomCode}】`

/** Asks whether an order or a call follows guests who have moved. */
export const movedText = (roomCode: string, deed: Deed) => `客人已换到【${roomCode}】，是否为其${deed}？`

const isSamePlace = (one: OrderPlace, other: OrderPlace) =>
  (['roomId', 'handCode'] as const).every((field) => String(one[field] ?? '') === String(other[field] ?? ''))

/**
 * Looks for guests, and at something in their place. Both go out at once; only if they turn out to be elsewhere, this looks
 * there again.
 */
export async function lookWhere<Found>(guests: Guests, look: (place: OrderPlace) => Promise<Found>) {
  for (;;) {
    const { place } = guests
    const [now, found] = await allLooks([guests.find(), look(place)])
    guests.place = now
    if (isSamePlace(now, place)) return found
  }
}

/** Sends something for guests. If others have taken their place, the user says for whom it is, and this tries anew. */
export async function sendFor<Reply>(
  guests: Guests,
  deed: Deed,
  send: (ask: ReturnType<typeof askHere>) => Promise<Reply>,
) {
  const ask = askHere()
  const page = topPage()
  for (;;) {
    try {
      return await send(ask)
    } catch (error) {
      if (!(error instanceof Outdated && guests.reconsider)) throw error
      await guests.reconsider(ask, deed, error).catch((answer: unknown) => {
        // Who has gone elsewhere wasn't asked, and hears what has changed.
        throw topPage() === page ? answer : error
      })
    }
  }
}
