import {
  clockTypes,
  same,
  serviceStates,
  techStates,
  type CompaneRoom,
  type LineUp,
  type WorkData,
} from '@contract'
import { dataOf, NotSent } from '@/common/request'
import { see } from '@/common/seen'
import { movedText, nameOf, type Guests } from '@/features/guests/whereabouts'
import type { Clock } from '@/features/technicians/clock'
import { getStaffInfo } from './requests'

/** The own clock as the technician saw it when they tapped an operation. */
export interface OwnClock extends Clock, Pick<CompaneRoom, 'roomName' | 'createTime'> {
  /** Its kind by name. */
  kind?: string
}

export function ownClockOf({ lineUpPO, staffPO }: WorkData): OwnClock | undefined {
  if (!lineUpPO?.companeRoom) return undefined
  const isReported = lineUpPO.status !== techStates.dispatched
  return {
    ...lineUpPO.companeRoom,
    name: staffPO.staffName,
    serviceStatus: isReported ? serviceStates.inService : serviceStates.notReported,
    kind: lineUpPO.clockType,
  }
}

/** True if the technician serves guests, or was sent to some. */
export const isOnClock = (lineUp?: LineUp) =>
  lineUp?.status === techStates.serving || lineUp?.status === techStates.dispatched

/** What tells a technician's guests from the next ones, and where they are. */
export type OwnGuests = Pick<
  CompaneRoom,
  'id' | 'clockType' | 'createTime' | 'roomId' | 'roomCode' | 'handId' | 'handCode'
>

async function readOwnGuests(): Promise<OwnGuests> {
  const clock = ownClockOf(await dataOf(getStaffInfo()))
  // The desk has ended the clock. The guests may still be there, but now only the desk can do something for them.
  if (!clock) throw new NotSent('您已下钟，请由前台操作')
  return clock
}

/** Whether a technician still serves the same guests. */
function areSame(before: OwnGuests, now: OwnGuests) {
  // A clock gets its tag when it is reported. From then on the tag tells whose it is, in whatever room they are.
  const isSamePlace = before.handCode ? same(before.handCode, now.handCode) : same(before.roomId, now.roomId)
  // An added clock is for the same guests, and so is the one before it, which counts again once the added one is given
  // back. With any other new one, the technician was sent there anew.
  const isAdded = same(now.clockType, clockTypes.added)
  const isBack = same(before.clockType, clockTypes.added) && now.createTime <= before.createTime
  return isSamePlace && (same(before.id, now.id) || isAdded || isBack)
}

/** Nothing can be ordered on a clock that isn't reported: it has no tag yet. */
export const NO_TAG = '请先选择一个手牌'

/**
 * The guests whom a technician serves; with `tags`, the one whose tag the clock is on. Technicians read their own state:
 * not everybody may read rooms.
 */
export function ownGuests<G extends 'guests' | 'tags'>(ground: G, clock: OwnGuests): Guests<G> {
  const placeOf = ({ roomId, roomCode, handId, handCode }: OwnGuests) => ({
    roomId,
    roomCode,
    ...(ground === 'tags' && { handId, handCode }),
  })
  const seeAs = (shown: OwnGuests) =>
    see(ground, {
      name: '您的客人',
      shown,
      read: readOwnGuests,
      change(before, now) {
        // A call is for the room: there it doesn't matter if her guest has got another tag.
        const isStill = ground === 'guests' && same(before.id, now.id) && same(before.roomId, now.roomId)
        return !isStill && !areSame(before, now) && '您的客人已变化，请重新操作'
      },
    })
  let served = clock
  let seen = seeAs(served)
  const guests: Guests<G> = {
    ground,
    place: placeOf(clock),
    async find() {
      served = await seen.check()
      if (ground === 'tags' && !served.handCode) throw new NotSent(NO_TAG)
      return placeOf(served)
    },
    async reconsider(ask, deed, changed) {
      const now = await seen.first
      if (!now) throw changed
      // The order is still for the guests for whom it was begun: unless the answer is yes, the next try asks again.
      seen = seeAs(served)
      if (ground === 'tags' && !now.handCode) throw new NotSent(NO_TAG)
      const place = placeOf(now)
      // Without tags, only the same clock in another room tells that the desk has moved her guests together with her.
      const isMeant =
        ground === 'guests' && same(now.id, served.id)
          ? await ask(movedText(now.roomCode, deed))
          : await ask(`您的客人已变化。\n是否为${nameOf(place)}${deed}？`, `仍要${deed}`)
      if (!isMeant) throw new NotSent(`未${deed}`)
      guests.place = place
      seen = seeAs(now)
    },
  }
  return guests
}
