import { clockOps as op } from '@contract'
import { ifStillHere, openPage } from '@/frame'
import { ownClockOf, type OwnClock } from './clock'
import { useOwnState } from './state'
import { untilKnown } from './submit'

const onClock: Record<number, (clock: OwnClock) => unknown> = {
  [op.giveBack]: (clock) => openPage('pages/work/customPage2', { index: op.giveBack, clock }),
  [op.end]: (clock) => openPage('pages/work/customPage2', { index: op.end, clock }),
  [op.endAndSuspend]: (clock) => openPage('pages/work/customPage2', { index: op.endAndSuspend, clock }),
  [op.report]: (clock) => openPage('pages/work/reportClock', { clock }),
  [op.replaceTechnician]: (clock) => openPage('pages/dispatch/index', { clock }),
  [op.moveTag]: (clock) => openPage('pages/work/roomChange', { clock }),
  [op.add]: (clock) => openPage('pages/work/addClock', { clock }),
  [op.changeItem]: (clock) => openPage('pages/work/replacePro', { clock }),
  [op.moveTechnician]: (clock) => openPage('pages/work/roomChange', { clock }),
  [op.consume]: (clock) => openPage('pages/work/shopping', { clock }),
  [op.call]: (clock) => openPage('pages/work/createCall', { clock }),
  [op.replaceTag]: (clock) => openPage('pages/searchHand/index', { type: 'ghsp', clock }),
}

/** Opens the page of one of `clockOps`, for the own state as it is shown now. */
export async function moreClick(id: number) {
  // The front desk uses these pages, too: they keep the clock with which they open.
  const keepsClock = id === op.replaceTechnician || id === op.replaceTag
  if (keepsClock && !(await ifStillHere(untilKnown().then(() => true)))) return
  const { workData, booking } = useOwnState()
  if (!workData) return
  const { staffPO } = workData
  const clock = ownClockOf(workData)

  if (id === op.book) void openPage('pages/work/preregistration')
  else if (id === op.arrange) void openPage('pages/work/setReportClock', { staffTemp: staffPO })
  else if (id === op.endSuspension || id === op.suspend || id === op.cancelBooking)
    void openPage('pages/work/customPage', { index: id, staffId: staffPO.staffId, bookingId: booking?.id })
  else if (clock) onClock[id]?.(clock)
}
