import { same, techStates, type Api, type Id } from '@contract'
import { findSent, sendOnce } from '@/common/sendOnce'
import { dataOf, sendGet, sendPost } from '@/common/request'
import { ClockChanged } from './clock'
import { nextBookingOf } from './requests'

/** Reads a technician's present state, one of `techStates`. */
type ReadState = () => Promise<Id | undefined>

/**
 * What changes a technician's place in the queue. A second try of any of these would be refused as if the first had
 * failed, so one whose reply got lost is looked for.
 */
export function queueOperations(staffId: Id, readState: ReadState) {
  const suspend = () =>
    sendOnce({
      key: `suspend ${staffId}`,
      send: () => sendGet('/api/staffApplet/room/circleCard', { staffId }),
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
      send: () => sendPost('/api/staffApplet/room/cancelCircleCard', end, 'JSON'),
    })

  async function bookingThatHolds() {
    const [state, next] = await Promise.all([readState(), dataOf(nextBookingOf(staffId))])
    return same(state, techStates.booked) ? next?.id : undefined
  }

  /**
   * The request names only the technician: sent again, or from an old page, it would cancel their next booking. Where the
   * screen hadn't read the booking yet, the first look says which one is `meant`.
   */
  const bookingCanceller = (meant?: Id) => () =>
    sendOnce({
      key: `cancel booking ${staffId}`,
      async before() {
        const holding = await bookingThatHolds()
        meant ??= holding
        if (!same(holding, meant)) throw new ClockChanged('预约已变化，请重新选择操作')
        return holding
      },
      send: () => sendPost('/api/staffApplet/room/staffCancelReservation', { staffId }),
      trace: async ({ seen }) => !same(await bookingThatHolds(), seen) && '预约已取消',
      certain: true,
    })

  return {
    suspend,
    endSuspension,
    /** For whoever reads the suspension first: once it has ended, there is none to read. */
    findFormerEnd: () => findSent(endOfSuspension),
    bookingCanceller,
  }
}
