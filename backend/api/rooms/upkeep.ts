import {
  boardOps,
  hasGuests,
  roomStates,
  same,
  type Cleaning,
  type RoomEntry,
  type RoomLeave,
} from '@contract'
import { checkNotWithheld } from '../commissions/query'
import { total } from '../../core/amounts'
import { matchesSearch, listOf, pageOf, textOf, wholeOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints, withEnvelope, type ParamsOf, type StaffContext } from '../../endpoints'
import { change, operate } from '../changes'
import { commissionsIn, ofKind } from '../../ledger/commissions'
import { periodOf } from '../../ledger/period'
import { clean } from '../../rules/cleaning'
import { join, parties, split } from '../../rules/joining'
import { handleSomeCalls, roomByCode, roomIn, roomsIn, setRemark } from '../../rules/rooms'
import { find, findIn, ofStore, type Room } from '../../world'
import { clocksIn } from '../../world/derive'
import { tiles } from '../../world/workbench'
import { conditions, fits } from './board'
import { leaveTime } from './shapes'

const entry = ({ id, code }: Room): RoomEntry => ({ id, roomCode: code })
const entries = ({ world, store }: StaffContext, test: (room: Room) => boolean) =>
  ofStore(world.rooms, store).filter(test).map(entry)

/** One page of calls, the oldest first. */
function callPage(context: StaffContext, query: ParamsOf<'POST /api/staffApplet/call/page'>) {
  const { world, store, time } = context
  const room = textOf(query.roomCode) ? roomByCode(context, query.roomCode) : undefined
  const calls = ofStore(world.calls, store).filter(
    (call) => fits(room?.id, call.roomId) && fits(query.status, call.handledAt ? 1 : 0),
  )
  // Here the phone must name the page: there is no default.
  const { list } = pageOf(calls, { offset: wholeOf(query.offset), size: wholeOf(query.size) })
  return list.map(({ id, text, count, callerId, createdAt }) => ({
    id,
    serviceName: text,
    count,
    callBy: callerId ? find(world.staff, callerId, '员工').name : '客人',
    callWaitTime: time.minutesSince(createdAt),
  }))
}

/** The cleanings of the person who asks, the latest first. */
function cleanings(context: StaffContext, times: object): Cleaning[] {
  const { world, store, time, staff } = context
  const period = periodOf(times, store.setTime)
  checkNotWithheld(context, period)
  return ofKind(commissionsIn(world, store, period, { staffId: staff.id }), 'cleaning').map(
    ({ task, pay }) => {
      const { roomId, startedAt, doneAt } = task!
      const room = find(world.rooms, roomId, '房间')
      return {
        roomCode: room.code,
        roomTypeName: find(world.roomTypes, room.typeId, '房间类型').name,
        bedNumber: room.beds,
        startTime: time.text(startedAt ?? doneAt),
        endTime: time.text(doneAt),
        commission: pay,
      }
    },
  )
}

/** The expected departures. Guests for whom no technician has been arranged yet aren't listed. */
function departures(
  context: StaffContext,
  { roomCode, roomTypeId, bedNumber }: ParamsOf<'POST /api/staffApplet/customerWait/pageRoomLeave'>,
): RoomLeave[] {
  const { world, store, time } = context
  const types = ofStore(world.roomTypes, store)
  return ofStore(world.rooms, store)
    .filter((room) => hasGuests(room) && clocksIn(world, room).length)
    .filter(
      (room) =>
        matchesSearch(roomCode, room.code) && fits(roomTypeId, room.typeId) && fits(bedNumber, room.beds),
    )
    .map((room) => {
      const type = find(types, room.typeId, '房间类型')
      return {
        roomTypeName: type.name,
        type: types.indexOf(type),
        roomCode: room.code,
        roomName: room.name,
        leaveMin: leaveTime(context, room),
        bedNumber: room.beds,
        entryMin: time.minutesSince(room.openTime!),
      }
    })
    .sort((a, b) => a.leaveMin - b.leaveMin)
}

export const roomUpkeepEndpoints = {
  ...endpoints('staff', {
    'POST /api/staffApplet/room/getRoomRemark': ({ roomCodes }, context) =>
      listOf(roomCodes)
        .map((code) => roomByCode(context, code))
        .map((room) => ({ ...entry(room), remark: room.remark })),
    'POST /api/staffApplet/room/updateRemark': ({ id, remark }, context) =>
      operate(boardOps.remark, context, (floor) => setRemark(floor, roomIn(floor, id), textOf(remark))),

    'POST /api/staffApplet/call/page': (query, context) => ({ list: callPage(context, query) }),
    'POST /api/staffApplet/call/handle': ({ ids }, context) =>
      operate(boardOps.handleCalls, context, (floor) => {
        const calls = listOf(ids).map((id) => findIn(floor.world.calls, floor.store, id, '呼叫'))
        handleSomeCalls(floor, calls)
      }),

    'POST /api/staffAppletCommon/getRoomTypeList': (_, context) =>
      conditions(context).roomType.map(({ id, name }) => ({ id, roomTypeName: name })),
    'POST /api/staffAppletCommon/getBedNumberList': (_, context) =>
      conditions(context).bedNumber.map(({ id }) => id),
  }),

  ...endpoints(
    'staff',
    {
      'GET /api/staffApplet/room/getClearList': (_, context) => ({
        waitList: entries(context, ({ status }) => status === roomStates.toClean),
        cleaningList: entries(context, ({ status }) => status === roomStates.cleaning),
      }),
      'POST /api/staffApplet/room/clearRoom'({ roomId }, context) {
        const room = roomIn(context, roomId)
        const step = change(context, (floor) => clean(floor, room))
        return withEnvelope(null, { errMsg: `房间${room.code}${step === 'begun' ? '开始打扫' : '打扫完成'}` })
      },
    },
    tiles.打扫房间,
  ),

  ...endpoints(
    'staff',
    {
      'POST /api/staffApplet/room/getRoomCleanInfoList': (times, context) => ({
        list: cleanings(context, times),
      }),
      'POST /api/staffApplet/room/getRoomCleanSummaryInfo'(times, context) {
        const list = cleanings(context, times)
        return {
          countCommission: total(list, ({ commission }) => commission),
          roomNum: list.length,
          bedNum: total(list, ({ bedNumber }) => bedNumber),
        }
      },
    },
    tiles.房扫提成,
  ),

  ...endpoints(
    'staff',
    {
      'POST /api/staffApplet/room/getLinkRoomList': (_, context) =>
        parties(context).map((rooms) => ({
          roomId: rooms.map(({ id }) => id).join(','),
          roomCode: rooms.map(({ code }) => code).join(','),
        })),
      'POST /api/staffApplet/room/getRoomForGuest': (_, context) =>
        entries(context, (room) => hasGuests(room) && !room.joined),
      'POST /api/staffApplet/room/settingLinkRoom'({ type, roomId }, context) {
        const isJoining = same(type, 0)
        if (!isJoining && !same(type, 1)) refuse('参数有误')
        change(context, (floor) => (isJoining ? join : split)(floor, roomsIn(floor, roomId)))
      },
    },
    tiles.房间联房,
  ),

  ...endpoints(
    'staff',
    { 'POST /api/staffApplet/customerWait/pageRoomLeave': (query, context) => departures(context, query) },
    tiles.房间预离,
  ),
}
