import { same, type StaffLeaveEntry, type StaffLeaveGroup } from '@contract'
import { matchesSearch, wholeOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import type { ParamsOf, StaffContext } from '../../endpoints'
import { find, ofStore, type QueueGroup } from '../../world'
import { clockOf, freeSeats, minutesLeft, waitingIn } from '../../world/derive'

/** The technicians of a group who are on a clock, the first to be free on top. */
function serving({ world, time, store }: StaffContext, group: QueueGroup): StaffLeaveEntry[] {
  const setAside = new Set(waitingIn(world, store.id).map((wait) => wait.staffId ?? wait.preStaffId))
  return group.seats
    .flatMap((id) => clockOf(world, id) ?? [])
    .map((current) => {
      const staff = find(world.staff, current.staffId, '技师')
      const room = find(world.rooms, current.roomId, '房间')
      return {
        staffCode: staff.cardNo,
        sex: staff.sex,
        clockType: current.clockType,
        remainMin: Math.max(minutesLeft(current, time.now()), 0),
        isPre: setAside.has(staff.id) ? 1 : 0,
        roomCode: room.code,
        roomName: room.name,
        itemName: find(world.items, current.itemId, '项目').name,
      }
    })
    .sort((a, b) => a.remainMin - b.remainMin)
}

/** The largest party that a request may name. */
const LARGEST_PARTY = 999

/**
 * Minutes until each of so many guests has a technician, given when each technician is free. If there are more guests
 * than technicians, the later ones wait for a whole service.
 */
function waitOf(guests: number, freeIn: number[], serviceMinutes: number) {
  if (!freeIn.length) return null
  const next = [...freeIn]
  for (let served = 1; served < guests; served++) next[next.indexOf(Math.min(...next))]! += serviceMinutes
  return Math.min(...next)
}

/** How soon a group could serve a party, after all guests who are waiting already. */
function forecastOf(context: StaffContext, group: QueueGroup, party: number): StaffLeaveGroup {
  const { world, time, store } = context
  const free = freeSeats(world, group, time.now())
  const staffList = serving(context, group)
  const open = staffList.filter(({ isPre }) => !isPre)
  const waiting = waitingIn(world, store.id).filter(({ itemId }) => group.itemIds.includes(itemId))
  const ahead = waiting.filter(({ staffId, preStaffId }) => !staffId && !preStaffId).length
  const service = Math.min(...group.itemIds.map((id) => find(world.items, id, '项目').minutes))
  const freeIn = [
    ...free.map(() => 0),
    ...staffList.map(({ remainMin, isPre }) => remainMin + (isPre ? service : 0)),
  ]
  return {
    groupId: group.id,
    groupName: group.name,
    staffCount: group.seats.length,
    freeStaffCount: free.length,
    waitCount: waiting.length,
    preStaffCount: open.length,
    preStaffMin: waitOf(ahead + party, freeIn, service),
    staffList,
  }
}

/** The forecast of every queue group, or of one; `staffCode` and `sex` narrow its technicians down. */
export function forecast(
  context: StaffContext,
  {
    customerCount,
    groupId,
    staffCode,
    sex,
  }: ParamsOf<'POST /api/staffApplet/customerWait/getStaffLeaveGroup'>,
): StaffLeaveGroup[] {
  const party = wholeOf(customerCount)
  if (!(party > 0 && party <= LARGEST_PARTY)) refuse('来客人数有误')
  return ofStore(context.world.queueGroups, context.store)
    .filter((group) => !groupId || same(group.id, groupId))
    .map((group) => forecastOf(context, group, party))
    .map(({ staffList, ...figures }) => ({
      ...figures,
      staffList: staffList.filter(
        (staff) => matchesSearch(staffCode, staff.staffCode) && (sex == null || same(staff.sex, sex)),
      ),
    }))
}
