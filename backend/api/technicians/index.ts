import { boardOps, handStates, errCodes, same, serviceStates } from '@contract'
import { listOf, textOf, wholeOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints, type StaffContext } from '../../endpoints'
import { operate } from '../changes'
import { freeTags } from '../rooms/board'
import { handTag } from '../rooms/shapes'
import {
  addClocks,
  changeItem,
  endClock,
  giveBack,
  moveTag,
  moveTechnician,
  report,
  runningClock,
  technician,
} from '../../rules/clocks'
import { checkDispatch, dispatch, dispatchable, replaceTechnician } from '../../rules/dispatch'
import type { Floor } from '../../rules/floor'
import { groupsWith } from '../../rules/queues'
import { roomByCode, roomIn, tagsByCode } from '../../rules/rooms'
import { cancelBookingOf, endAndSuspend, returnToQueue, suspend } from '../../rules/rotation'
import { findIn, type HandTag, type Room, type ServiceClock } from '../../world'
import { clockOf, clocksOn, tagsIn, turnOf } from '../../world/derive'
import { queueOf, staffDetail, stateCounts } from './board'
import { forecast } from './forecast'
import { itemGroups, itemsFor } from './items'

/** An operation on a technician, for the front desk and for the technicians themselves. */
const withTechnician = (
  operation: number | number[],
  context: StaffContext,
  staffId: unknown,
  rule: (floor: Floor, staffId: number) => void,
) => {
  const { id } = technician(context, staffId)
  return operate(operation, context, (floor) => rule(floor, id), id)
}

const withClock = (
  operation: number,
  context: StaffContext,
  clockId: unknown,
  rule: (floor: Floor, clock: ServiceClock) => void,
  errCode?: number,
) => {
  const clock = runningClock(context, clockId, errCode)
  return operate(operation, context, (floor) => rule(floor, clock), clock.staffId)
}

/**
 * The tags from which a technician chooses when reporting a clock. The phone selects the first one, and a hasty tap
 * must not put the service on the wrong bill. So the order is: the guest for whom the clock was arranged, guests of the
 * room whom nobody serves, free tags, other guests of the room, and last guests who aren't in this room.
 */
function tagsToReportFor(context: StaffContext, room: Room) {
  const { world, staff } = context
  const own = clockOf(world, staff.id)?.handId
  const isServed = (tag: HandTag) =>
    clocksOn(world, tag).some(({ serviceStatus }) => serviceStatus !== serviceStates.finished)
  function rank(tag: HandTag) {
    if (tag.id === own) return 0
    if (tag.roomId) return isServed(tag) ? 3 : 1
    return tag.status === handStates.free ? 2 : 4
  }
  return [...tagsIn(world, room), ...freeTags(context)].sort((a, b) => rank(a) - rank(b))
}

export const technicianEndpoints = {
  ...endpoints('either', {
    'POST /api/staffApplet/room/getStaffStateGroupCount': ({ groupId }, context) =>
      stateCounts(context, groupId),
    'POST /api/staffApplet/room/getStaffListByGroupId': ({ id, groupId }, context) =>
      queueOf(context, groupId, id),
    'GET /api/staffApplet/room/getDetail': ({ staffId, groupId }, context) =>
      staffDetail(context, staffId, groupId),
  }),

  ...endpoints('staff', {
    'POST /api/staffApplet/room/upClock': ({ companeRoomId, handCode }, context) =>
      withClock(boardOps.reportClock, context, companeRoomId, (floor, clock) =>
        report(floor, clock, textOf(handCode)),
      ),
    'POST /api/staffApplet/room/addClock': ({ companeRoomId, itemId, addClockNum }, context) =>
      withClock(
        boardOps.addClock,
        context,
        companeRoomId,
        (floor, clock) =>
          addClocks(
            floor,
            clock,
            findIn(floor.world.items, floor.store, itemId, '项目'),
            wholeOf(addClockNum),
          ),
        errCodes.operationRefused,
      ),
    'POST /api/staffApplet/room/downClock': ({ companeId }, context) =>
      withClock(boardOps.endClock, context, companeId, endClock),
    'POST /api/staffApplet/room/downClockSuspension': ({ companeId }, context) =>
      withClock(boardOps.endAndSuspend, context, companeId, endAndSuspend),
    'POST /api/staffApplet/room/guestBackClock': ({ staffId }, context) =>
      withTechnician(boardOps.backClock, context, staffId, giveBack),
    'POST /api/staffApplet/room/staffChangeItem': ({ companeRoomId, itemId, changeItemId }, context) =>
      withClock(boardOps.changeItem, context, companeRoomId, (floor, clock) => {
        const { world, store, staff } = floor
        if (clock.staffId === staff.id && !store.settings.staffClockIsChangeItem)
          refuse('门店不允许技师更换项目')
        changeItem(floor, clock, itemId, findIn(world.items, store, changeItemId, '项目'))
      }),
    'POST /api/staffApplet/room/staffChangeRoom': ({ oldRoomCode, changeRoomCode, staffId }, context) =>
      withTechnician([boardOps.moveTechnician, boardOps.moveTag], context, staffId, (floor, id) =>
        moveTechnician(floor, id, oldRoomCode, roomByCode(floor, changeRoomCode)),
      ),
    'GET /api/staffApplet/room/handChangeRoom'({ handCode, changeRoomCode }, context) {
      const [tag] = tagsByCode(context, [textOf(handCode)])
      const own = clockOf(context.world, context.staff.id)
      return operate(
        boardOps.moveTag,
        context,
        (floor) => moveTag(floor, tag!, roomByCode(floor, changeRoomCode)),
        own?.handId === tag!.id ? own.staffId : undefined,
      )
    },

    'GET /api/staffApplet/room/circleCard': ({ staffId }, context) =>
      withTechnician(boardOps.suspend, context, staffId, suspend),
    'GET /api/staffApplet/room/getCreateInfo'({ staffId }, context) {
      const staff = technician(context, staffId)
      const since = turnOf(context.world, staff.id)?.suspendedAt ?? refuse('技师没有停牌')
      return {
        staffId: staff.id,
        staffNo: staff.cardNo,
        startTime: context.time.text(since),
        companeGroupDTOS: groupsWith(context, staff.id).map(({ id, name }) => ({
          groupId: id,
          groupName: name,
        })),
      }
    },
    'POST /api/staffApplet/room/cancelCircleCard': (params, context) =>
      withTechnician(boardOps.endSuspension, context, params.staffId, (floor, id) =>
        returnToQueue(floor, id, {
          groupIds: listOf(params.companeGroupList),
          position: wholeOf(params.position ?? 0),
          passed: wholeOf(params.rollPass ?? 0),
        }),
      ),
    'POST /api/staffApplet/room/staffCancelReservation': ({ staffId }, context) =>
      withTechnician(boardOps.cancelBooking, context, staffId, cancelBookingOf),

    'POST /api/staffApplet/room/getCompaneConfigInfo': (_, { store }) => ({ bellsType: store.bellsType }),
    'POST /api/staffApplet/room/getCurrentAndFreeHand': ({ roomId }, context) =>
      tagsToReportFor(context, roomIn(context, roomId)).map(handTag),
    'POST /api/staffAppletCommon/getItemListByConfig'({ staffIdList, clockType, model }, context) {
      const itemTreeByType = itemsFor(context, staffIdList, clockType)
      return same(model, 1) ? itemTreeByType.flatMap(({ children }) => children) : { itemTreeByType }
    },

    'POST /api/staffApplet/room/getGroupItemList': (_, context) => itemGroups(context),
    'POST /api/staffApplet/room/getItemStaffList': ({ groupId, itemId }, context) =>
      dispatchable(context, groupId, itemId),
    'POST /api/staffApplet/room/checkDispatchTechnician': (wish, context) => checkDispatch(context, wish),
    'POST /api/staffApplet/room/dispatchTechnician': (wish, context) =>
      operate(boardOps.dispatch, context, (floor) => dispatch(floor, wish)),
    'POST /api/staffApplet/room/replaceStaff': ({ companeRoomId, dispatchTechnicianRO }, context) =>
      withClock(boardOps.replaceTechnician, context, companeRoomId, (floor, clock) =>
        replaceTechnician(floor, clock, { ...(dispatchTechnicianRO as object) }),
      ),

    'POST /api/staffApplet/customerWait/getStaffLeaveGroup': (asked, context) => forecast(context, asked),
  }),
}
