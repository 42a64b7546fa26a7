import { boardOps, errCodes, roomStates, same } from '@contract'
import dayjs from 'dayjs'
import { listOf, textOf, wholeOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints, type StaffContext } from '../../endpoints'
import { change, operate } from '../changes'
import { settling } from '../../rules/bills'
import { changeRoom, lockRooms, lockTags, unlockRooms, unlockTags, vacate } from '../../rules/leaving'
import { enteringRooms, leavingRooms } from '../../rules/rights'
import {
  book,
  callWaiter,
  cancelBooking,
  handIn,
  handleCalls,
  handOut,
  openRoom,
  roomByCode,
  roomIn,
  roomsIn,
  setRest,
  setStatus,
  tagsByCode,
} from '../../rules/rooms'
import { tagsIn } from '../../world/derive'
import { conditions, freeTags, pickerRooms, roomsFor, roomsOnCard } from './board'
import { handTag, roomInfo } from './shapes'

const { free, reserved } = roomStates
const UNLOCK = [boardOps.unlockRoom, boardOps.unlockTags]

const timeOf = (value: unknown) => dayjs(textOf(value)).valueOf()

const lockedAmong = (context: StaffContext, codes: string[]) =>
  tagsByCode(context, codes)
    .filter((tag) => tag.lock)
    .map((tag) => tag.code)

export const roomEndpoints = {
  ...endpoints('either', {
    'GET /api/staffApplet/room/getHomeInfoCondition': (_, context) => conditions(context),
    'POST /api/staffApplet/room/getHomeInfo': (query, context) => roomsFor(context, query),
    'POST /api/staffApplet/room/getRoomInfo': ({ roomId }, context) =>
      roomInfo(context, roomIn(context, roomId)),
  }),

  ...endpoints('owner', {
    'POST /api/homeApplet/room/getRoomInfo': ({ roomId }, context) =>
      roomInfo(context, roomIn(context, roomId)),
  }),

  ...endpoints('staff', {
    'POST /api/staffApplet/room/getListByArray': (query, context) => pickerRooms(context, query),
    'GET /api/staffApplet/room/getRoomInfoByRoomCard': ({ roomCardCode }, context) =>
      roomsOnCard(context, roomByCode(context, roomCardCode)),

    'POST /api/staffApplet/room/openRoom': ({ roomId, handCode, roomCardCode, remark }, context) =>
      operate(boardOps.openRoom, context, (floor) => {
        const tags = tagsByCode(floor, listOf(handCode, '/'))
        openRoom(floor, roomIn(floor, roomId), { tags, card: textOf(roomCardCode), remark: textOf(remark) })
      }),
    'POST /api/staffApplet/room/updateRoomStatus': ({ id, status, maintenanceRemark }, context) =>
      operate(boardOps.changeState, context, (floor) =>
        setStatus(floor, roomIn(floor, id), wholeOf(status), textOf(maintenanceRemark)),
      ),
    'POST /api/staffApplet/room/changeRoom': ({ oldRoomId, newRoomCode }, context) =>
      operate(boardOps.changeRoom, context, (floor) =>
        changeRoom(floor, roomIn(floor, oldRoomId), roomByCode(floor, newRoomCode)),
      ),
    'POST /api/staffApplet/room/updateGuestRest': ({ roomId, state }, context) =>
      operate(same(state, 1) ? boardOps.rest : boardOps.endRest, context, (floor) =>
        setRest(floor, roomIn(floor, roomId), same(state, 1)),
      ),

    'POST /api/staffApplet/room/getFreeHand': (_, context) => freeTags(context).map(handTag),
    'POST /api/staffApplet/room/getRoomOrHand': ({ roomCodes }, context) =>
      listOf(roomCodes).flatMap((code) => tagsIn(context.world, roomByCode(context, code)).map(handTag)),
    'GET /api/staffApplet/room/handInRoom': ({ handCodeString, roomId }, context) =>
      operate(enteringRooms, context, (floor) =>
        handIn(floor, roomIn(floor, roomId), tagsByCode(floor, listOf(handCodeString))),
      ),
    'GET /api/staffApplet/room/handOutRoom': ({ handCodeString }, context) =>
      operate(leavingRooms, context, (floor) => handOut(floor, tagsByCode(floor, listOf(handCodeString)))),

    'POST /api/staffApplet/call/callAttendant': ({ roomCode }, context) =>
      operate(boardOps.callWaiter, context, (floor) => callWaiter(floor, roomByCode(floor, roomCode))),
    'POST /api/staffApplet/call/handleByRoom': ({ roomId }, context) =>
      operate(boardOps.handleCalls, context, (floor) => handleCalls(floor, roomIn(floor, roomId))),

    'POST /api/staffApplet/reservationRoom/create': ({ roomId, endTime, saleId }, context) =>
      operate(boardOps.bookRoom, context, (floor) =>
        book(floor, roomIn(floor, roomId), free, timeOf(endTime), saleId),
      ),
    'POST /api/staffApplet/reservationRoom/updateReservationRoom': ({ roomId, endTime, saleId }, context) =>
      operate(boardOps.changeRoomBooking, context, (floor) =>
        book(floor, roomIn(floor, roomId), reserved, timeOf(endTime), saleId),
      ),
    'POST /api/staffApplet/reservationRoom/cancelReservationRoom': ({ roomId }, context) =>
      operate(boardOps.cancelRoomBooking, context, (floor) => cancelBooking(floor, roomIn(floor, roomId))),

    'POST /api/staffApplet/room/updateBatchStatus'({ ids, isOpen }, context) {
      if (same(isOpen, true)) operate(settling, context, (floor) => lockRooms(floor, roomsIn(floor, ids)))
      // Needs no right: it releases only the person's own locks.
      else change(context, (floor) => unlockRooms(floor, roomsIn(floor, ids)))
    },
    'POST /api/staffApplet/room/updateBatchStatusManMade': ({ ids }, context) =>
      operate(UNLOCK, context, (floor) => unlockRooms(floor, roomsIn(floor, ids), true)),
    'GET /api/staffApplet/room/lockHands': ({ handCodeList }, context) =>
      operate(settling, context, (floor) => lockTags(floor, tagsByCode(floor, listOf(handCodeList)))),
    'GET /api/staffApplet/room/unlockHands': ({ handCodeList }, context) =>
      change(context, (floor) => unlockTags(floor, tagsByCode(floor, listOf(handCodeList)))),
    'GET /api/staffApplet/room/unlockHandsManMade': ({ handCodeList }, context) =>
      operate(UNLOCK, context, (floor) => unlockTags(floor, tagsByCode(floor, listOf(handCodeList)), true)),
    'GET /api/staffApplet/room/checkHandLock'({ handCodeString }, context) {
      const codes = listOf(handCodeString)
      if (!codes.length) refuse('没有需要结账的手牌', errCodes.noHandTags)
      return lockedAmong(context, codes)
    },
    'POST /api/staffApplet/room/getLockedHandCode': ({ handCodeList }, context) =>
      lockedAmong(context, listOf(handCodeList)),

    'POST /api/staffApplet/room/checkOutBatchRoom': ({ ids }, context) =>
      operate(boardOps.vacate, context, (floor) => vacate(floor, roomsIn(floor, ids))),
  }),
}
