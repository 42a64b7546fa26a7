import { refuse } from '../../core/refusal'
import { endpoints } from '../../endpoints'
import { technician } from '../../rules/clocks'
import { itemsFor } from '../technicians/items'
import { clockOf, isTechnician } from '../../world/derive'
import { queuePlaces, workData } from './shapes'

/** What technicians read about themselves. For operations on their own clock they use the front desk's endpoints. */
export const ownClockEndpoints = endpoints('staff', {
  'GET /api/staffApplet/room/getStaffInfo': (_, context) =>
    isTechnician(context.staff) ? workData(context) : refuse('您不是技师'),
  'GET /api/homepageInfo/getStaffCompaneSort': (_, context) => queuePlaces(context),

  // The phone selects the first one, so the service that is running comes first: a hasty tap then changes
  // nothing.
  'GET /api/staffApplet/room/getItemByGroupStaff'({ staffId }, context) {
    const { id } = technician(context, staffId)
    const served = clockOf(context.world, id)?.itemId
    return itemsFor(context, [id])
      .flatMap(({ children }) => children)
      .sort((a, b) => Number(b.id === served) - Number(a.id === served))
  },
})
