import { serviceStates, storeEvents } from '@contract'
import type { Floor } from '../../rules/floor'
import { find, ofStore, type ServiceClock } from '../../world'
import { bookingOf, turnOf } from '../../world/derive'

/** The part of a technician's state that their phone shows. */
interface Standing {
  clock?: ServiceClock
  suspended: boolean
  bookingId?: number
}

/**
 * The present state of a store's technicians by id. These are copies, so that they can be compared after a rule has
 * run.
 */
export function standings({ world, store, time }: Floor) {
  const running = ofStore(world.clocks, store).filter((one) => one.serviceStatus !== serviceStates.finished)
  const clocks = new Map(running.map((clock) => [clock.staffId, { ...clock }]))
  const technicians = new Set(ofStore(world.queueGroups, store).flatMap(({ seats }) => seats))
  const standingOf = (id: number): Standing => ({
    clock: clocks.get(id),
    suspended: !!turnOf(world, id)?.suspendedAt,
    bookingId: bookingOf(world, id, time.now())?.id,
  })
  return new Map([...technicians].map((id) => [id, standingOf(id)]))
}

function clockNews({ world }: Floor, was: ServiceClock, now?: ServiceClock) {
  const room = ({ roomId }: ServiceClock) => `${find(world.rooms, roomId, '房间').code}房间`
  const item = ({ itemId }: ServiceClock) => find(world.items, itemId, '项目').name
  const service = `${room(was)}的${item(was)}`
  const kept = world.clocks.find(({ id }) => id === was.id)
  const over = (what: string) => ({
    title: '下钟提醒',
    content: service + what,
    event: storeEvents.clockOver,
  })
  const changed = (what: string) => ({
    title: '排钟变动',
    content: service + what,
    event: storeEvents.clockChanged,
  })

  if (!now) {
    if (!kept) return over('已退钟')
    return over(kept.staffId === was.staffId ? '已下钟' : '已更换技师')
  }
  if (now.id !== was.id) return changed(kept ? '已加钟' : '已退掉一个加钟')
  if (now.roomId !== was.roomId) return changed(`已换到${room(now)}`)
  if (now.itemId !== was.itemId) return changed(`已换为${item(now)}`)
  if (now.serviceStatus !== was.serviceStatus) return changed('已报钟')
  if (now.handId !== was.handId) return changed('已更换手牌')
  return undefined
}

function newsOf(floor: Floor, was: Standing, now: Standing) {
  const ofClock = was.clock && clockNews(floor, was.clock, now.clock)
  if (ofClock) return ofClock
  if (was.suspended !== now.suspended)
    return {
      title: '排钟变动',
      content: now.suspended ? '您已停牌' : '您已取消停牌',
      event: storeEvents.suspension,
    }
  if (was.bookingId && was.bookingId !== now.bookingId)
    return { title: '预约提醒', content: '已不再为预约的客人保留', event: storeEvents.bookingOver }
  return undefined
}

/**
 * Adds notices for technicians whose state a rule has changed, whatever the rule was: otherwise their phone would go on
 * counting. Those for whom the rule has a notice of its own get only that one.
 */
export function addNotices(floor: Floor, before: Map<number, Standing>) {
  const { technicians, notices } = floor.changed
  if (!technicians.size) return
  for (const [staffId, now] of standings(floor)) {
    const news = newsOf(floor, before.get(staffId) ?? now, now)
    if (news && !notices.some((notice) => notice.staffId === staffId)) notices.push({ staffId, ...news })
  }
}
