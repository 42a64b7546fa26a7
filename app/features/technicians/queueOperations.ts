import { same, techStates, type Api, type Id } from '@contract'
import { shownOnBoards } from '@/common/ownChange'
import { findSent, seenBefore, sendOnce } from '@/common/sendOnce'
import { dataOf, sendGet, sendPost } from '@/common/request'
import { ifPermitted, see, sendSeen } from '@/common/seen'
import { nextBookingOf } from './requests'

/** Reads a technician's present state, one of `techStates`. */
type ReadState = () => Promise<Id | undefined>

/**
 * What changes a technician's place in the queue. If a reply gets lost, the app looks whether the operation was done,
 * because a second try would be refused as if the first had failed.
 */
export function queueOperations(staffId: Id, readState: ReadState) {
  const suspend = () =>
    sendOnce({
      key: `suspend ${staffId}`,
      send: () => shownOnBoards(sendGet('/api/staffApplet/room/circleCard', { staffId })),
      trace: async () => same(await readState(), techStates.suspended) && '技师已停牌',
      certain: true,
    })

  const endOfSuspension = {
    key: `end suspension ${staffId}`,
    async trace() {
      const state = await readState()
      return state !== undefined && !same(state, techStates.suspended) && '技师已取消停牌'
    },
    certain: true,
  }
  const endSuspension = (end: Api['POST /api/staffApplet/room/cancelCircleCard']['params']) =>
    sendOnce({
      ...endOfSuspension,
      send: () => shownOnBoards(sendPost('/api/staffApplet/room/cancelCircleCard', end)),
    })

  async function bookingThatHolds() {
    const [state, next] = await Promise.all([readState(), dataOf(nextBookingOf(staffId))])
    return same(state, techStates.booked) && next ? next.id : null
  }

  /** Remembers which booking the user sees. Without `shown`, it is the one that the technician has now. */
  const seeBooking = (shown?: Id) =>
    see('booking', {
      name: '预约',
      shown,
      read: bookingThatHolds,
      change: (seen: Id | null, now) => !same(seen, now) && '预约已变化，请重新选择操作',
    })

  /** The request names only the technician: sent again, or from an old page, it would cancel their next booking. */
  const cancelBooking = (seen: ReturnType<typeof seeBooking>) =>
    sendOnce({
      key: `cancel booking of ${staffId}`,
      before: () => ifPermitted(seen.check()),
      send: () => sendSeen('POST /api/staffApplet/room/staffCancelReservation', { staffId }, seen),
      trace: async (sent) => !same(await bookingThatHolds(), seenBefore(sent.seen)) && '预约已取消',
      certain: true,
    })

  return {
    suspend,
    endSuspension,
    /**
     * Looks for an earlier try whose reply got lost. For those who have to read the suspension before they can end it:
     * once it has ended, there is none to read.
     */
    findFormerEnd: () => findSent(endOfSuspension),
    seeBooking,
    cancelBooking,
  }
}
