import { serviceStates, techStates, type CompaneRoom, type LineUp, type WorkData } from '@contract'
import type { Clock } from '@/features/technicians/clock'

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

/** They serve guests, or were sent to them. */
export const isOnClock = (lineUp?: LineUp) =>
  lineUp?.status === techStates.serving || lineUp?.status === techStates.dispatched
