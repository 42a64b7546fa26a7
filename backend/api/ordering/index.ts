/*
 * Lets staff order goods and services for a room and call for service there, and lists the areas
 * and services to choose from. Both writing endpoints settle the rights first and then do their
 * work within change, through placeOrder or callFor.
 */
import { boardOps, clockOps, same, type CallType } from '@contract'
import { recordsOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints, type StaffContext } from '../../endpoints'
import { change } from '../changes'
import { callFor, isArranged, placeOrder, type Wanted } from '../../rules/orders'
import { may, ownClockRight } from '../../rules/rights'
import { roomIn } from '../../rules/rooms'
import { ofStore, type Right } from '../../world'
import { clockOf } from '../../world/derive'

const ORDER: Right[] = [boardOps.consume, { menu: '手牌管理', child: '新增消费' }]

/**
 * True if a technician may order this without a further right: something for the guest whom they serve, or a clock for
 * themselves in any room.
 */
function isOwn(context: StaffContext, line: Wanted) {
  const { world, staff } = context
  // A clock that is arranged needs no guest in common, so here the technician counts and the room
  // doesn't.
  if (isArranged(line))
    return same(line.technicianId, staff.id) && may(context, ownClockRight(clockOps.arrange))
  const clock = clockOf(world, staff.id)
  // A line without a tag passes here; placeOrder refuses it where the store needs one.
  const isTheirGuest = same(line.roomId, clock?.roomId) && (!line.handId || same(line.handId, clock?.handId))
  return isTheirGuest && may(context, ownClockRight(clockOps.consume))
}

/**
 * Services are matched through their type, and the types are already limited to the store.
 */
const callTree = ({ world, store }: StaffContext): CallType[] =>
  ofStore(world.callTypes, store).map(({ id, code, name }) => ({
    id,
    typeCode: code,
    typeName: name,
    children: world.callServices
      .filter(({ typeId }) => typeId === id)
      .map((service) => ({ id: service.id, serviceName: service.name, appletImg: '', mainPicture: '' })),
  }))

/** The demo prints no tickets, so it ignores remarks, and the floor and area of the phone. */
export const orderingEndpoints = endpoints('staff', {
  'POST /api/staffApplet/room/batchCreate'({ createList }, context) {
    const lines = recordsOf(createList as Wanted[])
    // One line that isn't the technician's own refuses the whole order.
    if (!may(context, ...ORDER) && !lines.every((line) => isOwn(context, line))) refuse('没有权限')
    change(context, (floor) => placeOrder(floor, lines))
  },
  'GET /api/roomArea/getList': (_, { world, store }) =>
    ofStore(world.roomAreas, store).map(({ id, name }) => ({ id, roomAreaName: name })),

  'POST /api/staffApplet/call/getTreeByFreeType': (_, context) => ({ freeTreeByType: callTree(context) }),
  'POST /api/staffApplet/call/create'({ roomId, callServiceList }, context) {
    const room = roomIn(context, roomId)
    // Without a running clock the left side is undefined and equals no room id.
    const servesThere = clockOf(context.world, context.staff.id)?.roomId === room.id
    if (!may(context, boardOps.createCall) && !(servesThere && may(context, ownClockRight(clockOps.call))))
      refuse('没有权限')
    change(context, (floor) => callFor(floor, room, recordsOf(callServiceList as object[])))
  },
})
