import {
  isOn,
  pick,
  roomStates,
  same,
  type Choice,
  type PickerRoom,
  type RoomQuery,
  type RoomTile,
} from '@contract'
import { matchesSearch, listOf, type Received } from '../../core/params'
import type { EitherContext, ParamsOf, StaffContext } from '../../endpoints'
import { settledWith } from '../../rules/joining'
import { ofStore, type Room } from '../../world'
import { heldFor, roomState } from '../../world/derive'
import { roomTile } from './shapes'

const choices = (list: { id: number; name: string }[]): Choice[] => list.map(pick('id', 'name'))

/** The values by which rooms can be filtered. */
export function conditions({ world, store }: EitherContext) {
  const rooms = ofStore(world.rooms, store)
  const beds = [...new Set(rooms.map((room) => room.beds))].sort((a, b) => a - b)
  const floors = [...new Set(rooms.map((room) => room.floor))]
  return {
    roomType: choices(ofStore(world.roomTypes, store)),
    roomArea: choices(ofStore(world.roomAreas, store)),
    bedNumber: beds.map((count) => ({ id: count, name: `${count}床` })),
    floor: floors.map((floor) => ({ id: floor, name: `${floor}楼` })),
  }
}

/** True if a value matches a field of the query; an empty field matches all. */
export const fits = (wanted: unknown, value: unknown) =>
  wanted == null || wanted === '' || same(wanted, value)

/** The rooms that match a query. */
export function roomsFor(context: EitherContext, query: Received<RoomQuery>): RoomTile[] {
  const { id, staffId, roomTypeId, roomFloorName, roomAreaId, bedNumber } = query
  const now = context.time.now()
  return ofStore(context.world.rooms, context.store)
    .filter(
      (room) =>
        fits(id, roomState(room, now)) &&
        fits(staffId, room.openStaffId ?? heldFor(room, now)?.saleId) &&
        fits(roomTypeId, room.typeId) &&
        fits(roomFloorName, room.floor) &&
        fits(roomAreaId, room.areaId) &&
        fits(bedNumber, room.beds),
    )
    .map((room) => roomTile(context, room))
}

/** Tags that can enter a room: first those of guests who are in no room, then free ones. */
export const freeTags = ({ world, store }: StaffContext) =>
  ofStore(world.handTags, store)
    .filter((tag) => !tag.roomId && !tag.lock)
    .sort((a, b) => b.status - a.status)

export const roomsOnCard = (context: StaffContext, room: Room) =>
  settledWith(context, room).map(({ id, code, name }) => ({ id, roomCode: code, roomName: name }))

/** The room picker's list: with `showReceptionRoom` the person's own rooms come first, then the rooms by type. */
export function pickerRooms(
  context: StaffContext,
  { roomCode, showReceptionRoom, statusArray }: ParamsOf<'POST /api/staffApplet/room/getListByArray'>,
): { titleName: string; children: PickerRoom[] }[] {
  const { world, time, store, staff } = context
  const states = listOf(statusArray).map(Number)
  // A search for occupied rooms also finds those whose service is over, because their guests are still there.
  if (states.includes(roomStates.occupied)) states.push(roomStates.serviceOver)
  const rooms = ofStore(world.rooms, store).filter(
    (room) =>
      (!states.length || states.includes(roomState(room, time.now()))) &&
      matchesSearch(roomCode, room.code, room.name),
  )
  const group = (titleName: string, children: Room[]) => ({
    titleName,
    children: children.map((room) => {
      const { id, code, name, status, staffList, roomCostRecordPO } = roomTile(context, room)
      return { id, code, name, status, staffList, roomCostRecordPO }
    }),
  })
  const own = group(
    '我接待的',
    rooms.filter((room) => room.openStaffId === staff.id),
  )
  const types = ofStore(world.roomTypes, store).map((type) =>
    group(
      type.name,
      rooms.filter((room) => room.typeId === type.id),
    ),
  )
  return [...(isOn(showReceptionRoom) ? [own] : []), ...types.filter(({ children }) => children.length)]
}
