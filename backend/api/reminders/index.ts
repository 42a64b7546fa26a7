import { handStates, reminderKinds, roomStates, same, techStates, type RoomReminderSettings } from '@contract'
import { endpoints } from '../../endpoints'
import { tagCounts } from '../handTags/shapes'
import { findIn, ofStore, type QueueGroup, type World } from '../../world'
import {
  clocksOn,
  countedState,
  freeSeats,
  groupOf,
  isTechnician,
  nextFree,
  roomState,
  waitingIn,
} from '../../world/derive'
import { remindersFor } from './rooms'
import { queueLog, recentClocks } from './services'

const waitingFor = (world: World, group: QueueGroup) =>
  waitingIn(world, group.storeId).filter((wait) => groupOf(world, wait.itemId) === group).length

export const reminderEndpoints = endpoints('staff', {
  'GET /api/homepageInfo/roomInfo'(_, { world, store, time }) {
    const roomsIn = (status: number) =>
      ofStore(world.rooms, store).filter((room) => roomState(room, time.now()) === status)
    const free = roomsIn(roomStates.free)
    return {
      roomStatus: Object.values(roomStates).map((roomStatus) => ({
        roomStatus,
        count: roomsIn(roomStatus).length,
      })),
      freeCountByRoomType: ofStore(world.roomTypes, store).map(({ id, name }) => ({
        roomTypeName: name,
        count: free.filter((room) => room.typeId === id).length,
      })),
    }
  },

  'GET /api/homepageInfo/staffInfo'(_, { world, store, time }) {
    const now = time.now()
    const states = ofStore(world.staff, store)
      .filter(isTechnician)
      .map((staff) => countedState(world, staff.id, now))
    return {
      status: [
        ...Object.values(techStates).map((status) => ({
          status,
          count: states.filter((state) => state === status).length,
        })),
        { status: 'total', count: states.length },
      ],
      staffHomepageList: ofStore(world.queueGroups, store).map((group) => ({
        groupName: group.name,
        freeCount: freeSeats(world, group, now).length,
        waitCount: waitingFor(world, group),
        preStaffMin: nextFree(world, group, now) ?? 0,
      })),
    }
  },

  'GET /api/homepageInfo/handInfo'(_, { world, store }) {
    const { freeHand, useHand, lockHand } = tagCounts({ world, store })
    const itemsOnTags = ofStore(world.handTags, store)
      .filter((tag) => tag.status === handStates.inUse)
      .map((tag) => clocksOn(world, tag).map((clock) => clock.itemId))
    return {
      handStatusCount: { freeHand, useHand, lockHand },
      handUsedCnt: ofStore(world.itemTypes, store).map(({ id, name }) => {
        const items = world.items.filter((item) => item.typeId === id).map((item) => item.id)
        return {
          handItemName: name,
          count: itemsOnTags.filter((having) => having.some((item) => items.includes(item))).length,
        }
      }),
    }
  },

  'GET /api/homepageInfo/queueInfo': (_, { world, store }) =>
    ofStore(world.queueGroups, store).map((group) => ({
      groupName: group.name,
      count: waitingFor(world, group),
    })),

  'POST /api/homepageInfo/undoList'({ showContent = 0, ...settings }, context) {
    const all = remindersFor(context, settings as RoomReminderSettings)
    return {
      undoList: all.filter((reminder) => !Number(showContent) || same(reminder.type, showContent)),
      typeCount: reminderKinds.map((_, i) => all.filter((reminder) => reminder.type === i + 1).length),
    }
  },

  'GET /api/homepage/getVenueReminderSetting': (_, { world, store }) => ({
    areaPOList: ofStore(world.roomAreas, store).map(({ id, name }) => ({ id, roomAreaName: name })),
    roomTypePOList: ofStore(world.roomTypes, store).map(({ id, name }) => ({ id, roomTypeName: name })),
    roomFloorList: [...new Set(ofStore(world.rooms, store).map((room) => room.floor))],
  }),

  'GET /api/homepageInfo/getStaffRecentClockInfo': (_, context) => recentClocks(context),
  'POST /api/staffAppletUser/getMyTodayCompaneLog': ({ groupId }, context) =>
    queueLog(context, findIn(context.world.queueGroups, context.store, groupId, '排钟分组')),
})
