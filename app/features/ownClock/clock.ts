import {
  clockTypes,
  same,
  serviceStates,
  techStates,
  type CompaneRoom,
  type LineUp,
  type WorkData,
} from '@contract'
import { dataOf } from '@/common/request'
import { see } from '@/common/seen'
import type { Clock } from '@/features/technicians/clock'
import { getStaffInfo } from './requests'

/** The own clock as the technician saw it when they tapped an operation. */
export interface OwnClock extends Clock, Pick<CompaneRoom, 'roomName'> {
  /** Its kind by name. */
  kind?: string
}

export function ownClockOf({ lineUpPO, staffPO }: WorkData): OwnClock | undefined {
  if (!lineUpPO?.companeRoom) return undefined
  const isReported = lineUpPO.status !== techStates.dispatched
  return {
    ...lineUpPO.companeRoom,
    name: staffPO.staffName,
    serviceStatus: isReported ? serviceStates.inService : serviceStates.notReported,
    kind: lineUpPO.clockType,
  }
}

/** True if the technician serves guests, or was sent to some. */
export const isOnClock = (lineUp?: LineUp) =>
  lineUp?.status === techStates.serving || lineUp?.status === techStates.dispatched

/** What tells a technician's guests from the next ones. */
export type OwnGuests = Pick<CompaneRoom, 'id' | 'clockType' | 'roomId' | 'roomCode' | 'handId' | 'handCode'>

/** The guests whom a technician serves. Technicians read their own state: not everybody may read rooms. */
export const seeOwnGuests = <G extends 'guests' | 'tags'>(ground: G, clock: OwnGuests) =>
  see(ground, {
    name: '您的客人',
    shown: clock,
    read: async () => ownClockOf(await dataOf(getStaffInfo())),
    change({ id, clockType, roomId, handCode }: OwnGuests, now) {
      // The desk has ended the clock. The guests are still the same, but only the desk can order for them now.
      if (!now) return '您已下钟，请由前台操作'
      const isSamePlace = same(now.roomId, roomId) && (now.handCode ?? '') === (handCode ?? '')
      // An added clock is for the same guests. With any other one, the technician was sent there anew.
      const isAdded = [clockType, now.clockType].some((type) => same(type, clockTypes.added))
      const areSame = isSamePlace && (same(now.id, id) || isAdded)
      return !areSame && '您的客人已变化，请重新操作'
    },
  })
