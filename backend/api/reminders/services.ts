import { clockKinds, clockTypes, serviceStates, type QueueLogEntry, type RecentClock } from '@contract'
import type { StaffContext } from '../../endpoints'
import { booksOf } from '../../ledger/books'
import { businessDay, within } from '../../ledger/period'
import { find, type QueueGroup } from '../../world'
import { clockOf, groupOf } from '../../world/derive'

const RECENT = 5
const { notReported, inService, finished } = serviceStates

/** The services of the technician who asks, the latest first, including one that they haven't begun yet. */
function servicesOf({ world, store, staff }: StaffContext) {
  const begun = booksOf(world, store).lines.filter((line) => line.staffId === staff.id && line.startedAt)
  const next = clockOf(world, staff.id)
  return [...begun, ...(next?.serviceStatus === notReported ? [next] : [])]
    .sort((a, b) => b.createdAt - a.createdAt)
    .map(({ createdAt, startedAt, endedAt, clockType, itemId, roomId }) => ({
      createdAt,
      startedAt,
      endedAt,
      clockType,
      item: find(world.items, itemId, '项目'),
      roomCode: world.rooms.find((room) => room.id === roomId)?.code ?? '',
    }))
}

function stateOf({ startedAt, endedAt }: { startedAt?: number; endedAt?: number }) {
  if (endedAt) return finished
  return startedAt ? inService : notReported
}

export const recentClocks = (context: StaffContext): RecentClock[] =>
  servicesOf(context)
    .slice(0, RECENT)
    .map((service) => ({
      serviceStatus: stateOf(service),
      roomCode: service.roomCode,
      itemName: service.item.name,
      clockType: service.clockType!,
    }))

/** The changes to the technician's place in a queue group since the business day began, the latest first. */
export function queueLog(context: StaffContext, group: QueueGroup): QueueLogEntry[] {
  const { world, store, time } = context
  const today = businessDay(time.now(), store.setTime)
  return servicesOf(context)
    .filter(({ item }) => groupOf(world, item.id) === group)
    .flatMap(({ createdAt, startedAt = 0, endedAt = 0, roomCode, item, clockType }) => {
      const prompt = `房间${roomCode}，项目${item.name}，${clockKinds[clockType!]?.name}`
      const isAdded = clockType === clockTypes.added
      return [
        { name: '下钟', at: endedAt, prompt },
        { name: '上钟', at: isAdded ? 0 : startedAt, prompt },
        { name: isAdded ? '加钟' : '调派', at: createdAt, prompt },
      ]
    })
    .filter(({ at }) => within(today, at))
    .sort((a, b) => b.at - a.at)
    .map(({ name, at, prompt }, i) => ({
      sortNumber: i + 1,
      actionTypeName: name,
      timeStr: time.text(at).slice(11, 16),
      companePrompt: prompt,
    }))
}
