import {
  anyLeave,
  clockKinds,
  clockTypes,
  isOn,
  leaveNames,
  same,
  techStates,
  workStates,
  type TechQueueEntry,
} from '@contract'
import type { TechKind } from '@/features/boardParts/colours'

/** What a technician's tile says about their state, and the colours that it takes. */
export interface TechTile {
  back: TechKind
  font: TechKind
  lines: string[]
  /** Below the lines, in small type. */
  note?: string
  /** Beside the name: minutes left, over time, or since the dispatch. */
  minutes?: string
  /** "停" the stop card, "约" a reservation made ahead. */
  marks?: string[]
}

const leaveKinds: Record<string, TechKind> = {
  1: 'restLeave',
  2: 'personalLeave',
  3: 'sickLeave',
  4: 'temporaryLeave',
}

/** Returns nothing for a state that the app doesn't know. */
export function techTile(tech: TechQueueEntry, showRoomName = false): TechTile | undefined {
  const marks = [isOn(tech.isStopCard) && '停', isOn(tech.isPreReservation) && '约'].filter(
    (mark) => mark !== false,
  )
  const clock = tech.companeRoom
  const service = () => [
    `房：${(showRoomName ? clock?.roomName : clock?.roomCode) ?? ''}`,
    ...(clock?.itemName ? [`${kindOf(clock.clockType)}${clock.itemName}`] : []),
  ]
  const is = (state: number) => same(tech.status, state)

  if (is(techStates.free))
    return isOn(tech.isCompane) ? { back: 'free', font: 'free', lines: ['空闲'] } : tileOutsideRotation(tech)
  if (is(techStates.serving))
    return { back: 'serving', font: 'serving', lines: service(), minutes: minutesLeft(tech.time), marks }
  if (is(techStates.booked)) return { back: 'booked', font: 'booked', lines: ['被预约'], marks }
  if (is(techStates.suspended)) return { back: 'suspended', font: 'suspended', lines: ['停牌'] }
  if (is(techStates.dispatched)) {
    const minutes = `未报${clock?.distanceMin || 1}′`
    return { back: 'dispatched', font: 'dispatched', lines: service(), minutes, marks }
  }
  return undefined
}

/** For a technician who is free, but not in the rotation. The tile says why, such as a leave. */
function tileOutsideRotation({ workStatus, workStatusType, staffLeaveTime }: TechQueueEntry): TechTile {
  const kind = leaveKinds[String(workStatusType)]
  const back = same(workStatus, workStates.offDuty) ? 'offDuty' : (kind ?? 'restLeave')
  if (same(workStatus, workStates.onDuty)) return { back, font: 'free', lines: ['上班'] }
  if (same(workStatus, workStates.offDuty)) return { back, font: 'offDuty', lines: ['下班'] }
  if (same(workStatus, workStates.onBreak)) return { back, font: 'free', lines: ['中休'] }
  if (same(workStatus, workStates.onLeave))
    return {
      back,
      font: kind ?? 'offDuty',
      lines: [leaveNames[String(workStatusType)] ?? anyLeave],
      note: staffLeaveTime ?? undefined,
    }
  return { back, font: 'free', lines: [] }
}

function minutesLeft(time?: number | null) {
  if (!time) return undefined
  return time > 0 ? `剩${time}′` : `超时${-time}′`
}

const letterOf = (clockType: unknown) => clockKinds[String(clockType)]?.letter
const kindOf = (clockType: unknown) => (letterOf(clockType) ? `${letterOf(clockType)}：` : '')

/** Today's clocks by their kinds. */
export const countsOf = ({ lun, dian, jia, yue }: TechQueueEntry) =>
  `轮${lun || 0}点${dian || 0}加${jia || 0}约${yue || 0}`

/** The count of the kind of clock that the queue goes by. */
export const queueCount = ({ clockType, sumClock }: TechQueueEntry) =>
  same(clockType, clockTypes.rotation) || same(clockType, clockTypes.requested)
    ? `${letterOf(clockType)}${sumClock || 0}`
    : '--'
