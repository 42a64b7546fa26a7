import { refuse } from '../../core/refusal'
import { endpoints } from '../../endpoints'
import { technician } from '../../rules/clocks'
import { itemsFor } from '../technicians/items'
import { clockOf, isTechnician } from '../../world/derive'
import { queuePlaces, workData } from './shapes'

/** What technicians read about themselves. Their operations are those of the front desk. */
export const ownClockEndpoints = endpoints('staff', {
  'GET /api/staffApplet/room/getStaffInfo': (_, context) =>
    isTechnician(context.staff) ? workData(context) : refuse('您不是技师'),
  'GET /api/homepageInfo/getStaffCompaneSort': (_, context) => queuePlaces(context),

  // The phone marks the first one: a hasty tap stays with the item that is being served.
  'GET /api/staffApplet/room/getItemByGroupStaff'({ staffId }, context) {
    const { id } = technician(context, staffId)
    const served = clockOf(context.world, id)?.itemId
    return itemsFor(context, [id])
      .flatMap(({ children }) => children)
      .sort((a, b) => Number(b.id === served) - Number(a.id === served))
  },
})
