import { punchProofs, workStates, type PunchSettings } from '@contract'
import { randomFor } from '../core/random'
import { MINUTE } from '../core/time'
import { booksOf } from '../ledger/books'
import { ofStore, type Staff, type Stay, type WorkShift, type World } from '../world'
import { momentIn, plannedShift, rosterOf, workDateOf } from '../world/attendance'
import { people } from './people'
import type { SeedContext } from './context'

const { offDuty, onLeave, onBreak } = workStates

const shifts: Omit<WorkShift, 'id' | 'storeId'>[] = [
  { name: '早班', onTime: '09:00', offTime: '18:00', queuesOnPunch: true, overtimeLate: 0 },
  {
    name: '中班',
    onTime: '11:00',
    offTime: '23:00',
    queuesOnPunch: true,
    rest: { from: '17:00', to: '18:00', queuesOnPunch: false },
    overtimeLate: 30,
  },
  {
    name: '晚班',
    onTime: '14:00',
    offTime: '02:00',
    queuesOnPunch: false,
    overtimeEarly: 15,
    overtimeLate: 30,
  },
]

/** People who try the demo aren't near its stores, so the first store accepts punches from anywhere on the globe. */
const proofs: Record<number, PunchSettings> = {
  11: { isPunch: punchProofs.position, punchRange: 20_100_000 },
  12: { isPunch: punchProofs.position, punchRange: 100 },
  13: { isPunch: punchProofs.wifi, punchRange: 100, wifiName: 'Yunxi-Staff', bssId: '00:1a:2b:03:4d:5e' },
}

/** How long before now the evening's events begin at the earliest. */
const EVENING = 130 * MINUTE
/** How long technicians are at work before and after a service. */
const MARGIN = 5 * MINUTE

/** Shifts, plans and the punches that put everybody on the duty that they have. */
export function seedAttendance({ world, time, store, random }: SeedContext) {
  Object.assign(store.settings, {
    mapAddress: `${store.name},${store.address}`,
    latitude: 121.478223,
    longitude: 31.228458,
    ...proofs[store.id],
  })
  const own = shifts.map((shift, i) => ({ ...shift, id: store.id * 1000 + 951 + i, storeId: store.id }))
  world.shifts.push(...own)
  const now = time.now()
  const date = workDateOf(now)
  const lastMonth = time.day().add(1, 'month').format('YYYY-MM')

  for (const staff of ofStore(world.staff, store)) {
    // She hasn't come to work yet, so that a first punch can be tried.
    const isToCome = staff.phone === people.all.phone
    if (isToCome) Object.assign(staff, { workStatus: offDuty, shift: '晚班' })
    else if (staff.workStatus === offDuty) staff.shift = '早班'
    const at = own.findIndex(({ name }) => name === staff.shift)
    const shift = own[at]!
    const round = roundOf(shift, own.at(at - 1)!, staff.workStatus === onLeave)
    world.rosters.push({ staffId: staff.id, round, firstDate: date, lastMonth })
    if (isToCome || staff.workStatus === onLeave) continue

    const came = momentIn(shift, date, shift.onTime) - random.int(2, 14) * MINUTE
    const stay: Stay = { staffId: staff.id, shiftId: shift.id, date, starts: [Math.min(came, now - EVENING)] }
    if (staff.workStatus === onBreak) stay.restFrom = now - MARGIN
    if (staff.workStatus === offDuty) stay.endedAt = now - MARGIN
    world.stays.push(stay)
  }
}

/** The cycle of two weeks that begins today: six days of each shift and two days off. The shift changes tomorrow. */
function roundOf(present: WorkShift, next: WorkShift, isAway: boolean) {
  const days = ({ id }: WorkShift, count: number) => Array<number>(count).fill(id)
  const today = isAway ? null : present.id
  return [today, ...days(next, 3), null, ...days(next, 3), ...days(present, 3), null, ...days(present, 2)]
}

/**
 * Returns a function that gives somebody's stays on a date. Stays from before the world began aren't stored: they
 * follow from the plan and from the books. Whoever served a guest was at work then, on a day off, too.
 */
export function staysOf(world: World, staff: Staff): (date: string) => Stay[] {
  const roster = rosterOf(world, staff)
  const services = booksOf(world, world.storeOf(staff.storeId))
    .kept('lines')
    .filter(({ staffId }) => staffId === staff.id)
    .map(({ startedAt, endedAt }) => ({ date: workDateOf(startedAt!), from: startedAt!, to: endedAt! }))

  return (date) => {
    const served = services.filter((service) => service.date === date)
    const earliest = Math.min(...served.map(({ from }) => from - MARGIN))
    if (!roster || date >= roster.firstDate) {
      const [first, ...later] = world.stays.filter((stay) => stay.staffId === staff.id && stay.date === date)
      if (!first) return []
      return [{ ...first, starts: first.starts.with(0, Math.min(first.starts[0]!, earliest)) }, ...later]
    }

    const usual = world.shifts.find(({ id }) => id === roster.round.at(-1))
    const shift = plannedShift(world, staff, date) ?? (served.length ? usual : undefined)
    if (!shift) return []
    const random = randomFor('attendance', staff.id, date)
    const near = (timeOfDay: string, sign: number) =>
      momentIn(shift, date, timeOfDay) + sign * random.int(1, 12) * MINUTE
    const starts = [Math.min(near(shift.onTime, -1), earliest)]
    const endedAt = Math.max(near(shift.offTime, 1), ...served.map(({ to }) => to + MARGIN))
    const rest = shift.rest && { restFrom: near(shift.rest.from, 1), restTo: near(shift.rest.to, -1) }
    const hasRested = rest && !served.some(({ from, to }) => from < rest.restTo && to > rest.restFrom)
    return [{ staffId: staff.id, shiftId: shift.id, date, starts, endedAt, ...(hasRested && rest) }]
  }
}
