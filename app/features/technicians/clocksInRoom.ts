import { boardOps as op, clockTypes, same, serviceStates, type MenuNode, type RoomWorkItem } from '@contract'
import { includesRight } from '@/common/menu'
import type { OperationName } from '@/components/operationLooks'
import type { MenuOperation } from '@/features/boardParts/operations'

/* How a room's pages show its technicians' clocks, and what they offer for one. */

const { notReported, inService } = serviceStates

/** Each technician once: the first of their clocks stands for them. */
export const technicians = (clocks: RoomWorkItem[]) =>
  clocks.filter((clock) => clock === clocks.find(({ cardNo }) => same(cardNo, clock.cardNo)))

/** True if another clock was added to this one: then only that one runs. */
const isExtended = ({ serviceStatus, addClockList }: RoomWorkItem) =>
  same(serviceStatus, inService) && !!addClockList?.length

export function progressOf(clock: RoomWorkItem) {
  const { serviceStatus, remainingTime } = clock
  if (same(serviceStatus, notReported)) return { text: '未报', tone: 'bad' }
  if (!same(serviceStatus, inService)) return { text: '服务完', tone: 'grey' }
  if (isExtended(clock)) return { text: '-', tone: 'grey' }
  return remainingTime >= 0
    ? { text: `剩${remainingTime}分钟`, tone: 'brand' }
    : { text: `超时${-remainingTime}分`, tone: 'warn' }
}

/** "经典足疗 ￥198/60 分钟" */
export function serviceOf(clock: RoomWorkItem) {
  const [price, minutes] = same(clock.clockType, clockTypes.added)
    ? [clock.plusPrice, clock.plusRound]
    : [clock.price, clock.round]
  return `${clock.itemName} ￥${price}${clock.round ? `/${minutes} 分钟` : ''}`
}

const labels: Record<number, OperationName> = {
  [op.reportClock]: '报钟',
  [op.endClock]: '下钟',
  [op.backClock]: '退钟',
  [op.endAndSuspend]: '下钟停牌',
  [op.addClock]: '客人加钟',
  [op.moveTag]: '手牌换房',
  [op.moveTechnician]: '技师换房',
  [op.replaceTechnician]: '更换技师',
  [op.changeItem]: '更换项目',
}

function operationsThatFit(clock: RoomWorkItem, handTags: boolean): number[] {
  const move = handTags ? op.moveTag : op.moveTechnician
  if (same(clock.serviceStatus, notReported))
    return [op.reportClock, op.backClock, move, op.replaceTechnician]
  if (!same(clock.serviceStatus, inService) || isExtended(clock)) return []
  return [op.endClock, op.backClock, op.endAndSuspend, op.addClock, move, op.replaceTechnician, op.changeItem]
}

/** The operations that fit a clock's state and that the user may use, in the order of the menu. */
export const clockMenu = (clock: RoomWorkItem, handTags: boolean, rights: MenuNode[]): MenuOperation[] =>
  operationsThatFit(clock, handTags)
    .filter((id) => includesRight(rights, id))
    .map((id) => ({ id, name: labels[id]! }))
