import { watchedRooms, type OnSiteSettings, type RoomReminderSettings } from '@contract'
import { recordsOf } from '../../core/params'
import { ofStore, type Store, type World } from '../../world'

const BUSY_TAGS = 10
const BUSY_QUEUE = 2

/**
 * The settings of the on-site card as the user saved them, limited to the services and queue groups that the store has
 * now.
 */
export function onSiteSettings(world: World, store: Store, saved: OnSiteSettings = {}): OnSiteSettings {
  const { type, handSetting, queueSetting, ...rest } = saved
  return {
    ...rest,
    type: Array.isArray(type) ? type : [1, 2, 3, 4],
    handSetting: ofStore(world.itemTypes, store).map(
      ({ name }) =>
        recordsOf(handSetting).find((one) => one.handItemName === name) ?? {
          handItemName: name,
          count: BUSY_TAGS,
        },
    ),
    queueSetting: ofStore(world.queueGroups, store).map(
      ({ name }) =>
        recordsOf(queueSetting).find((one) => one.groupName === name) ?? {
          groupName: name,
          count: BUSY_QUEUE,
        },
    ),
  }
}

/** The settings of the room reminder card until the user changes them: every kind, in all areas. */
export const roomReminderSettings = (world: World, store: Store): RoomReminderSettings => ({
  roomType: watchedRooms.byArea,
  roomTypeList: ofStore(world.roomAreas, store).map((area) => area.id),
  seeWaitingInRoom: true,
  waitingInRoom: 5,
  seeTechnicianOvertimeNotReported: true,
  technicianOvertimeNotReported: 5,
  seeTechnicianServiceOvertime: true,
  technicianServiceOvertime: 1,
  seeRoomPendingCheckout: true,
  roomPendingCheckout: 5,
  seeReservedRoomNotCheckedIn: true,
  reservedRoomNotCheckedIn: 15,
  seeRoomCalledWaiter: true,
  roomCalledWaiter: 0,
  seeRoomCalledTea: true,
  roomCalledTea: 0,
  seeRoomPendingEviction: true,
  roomPendingEviction: 5,
})
