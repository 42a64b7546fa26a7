/*
 * Builds the state of a store's rooms by replaying a made-up evening. Each room gets a scene, a
 * list of events that are dated in minutes before now. The events of all rooms are merged, sorted
 * from the oldest to the newest and run one by one through the rules, with the time stopped at the
 * moment of each. Later events depend on what earlier ones left in the world, such as free
 * technicians, open rooms and hand tags, so the order matters throughout.
 */
import { clockTypes, roomStates, staffTypes, storeModels } from '@contract'
import { MINUTE } from '../core/time'
import { billLines, sumsOf } from '../ledger/openBills'
import { methodOf } from '../ledger/records'
import { settle } from '../rules/bills'
import { addClocks, assign, endClock, report } from '../rules/clocks'
import type { Floor } from '../rules/floor'
import { lockRooms, lockTags } from '../rules/leaving'
import { book, callWaiter, openRoom, setRest, setStatus } from '../rules/rooms'
import { suspend } from '../rules/rotation'
import { find, ofStore, type Room, type ServiceClock } from '../world'
import { clocksIn, freeSeats, hasTags, tagsIn } from '../world/derive'
import { earlier, type SeedContext } from './context'

/** Something that happened so many minutes ago. */
type Event = [minutesAgo: number, happens: (floor: Floor) => void]
type Scene = (room: Room) => Event[]

interface Service {
  /** Minutes ago: when the technician was sent, and when the service began and ended. */
  sent: number
  /**
   * Left out while the technician has been sent but hasn't started.
   */
  begun?: number
  ended?: number
  /** The index of the item in the first queue group. */
  item?: number
  /**
   * Also minutes ago, not an amount: the moment when one more clock of the same item was added.
   */
  added?: number
}

const arrive =
  (room: Room, guests = 1) =>
  (floor: Floor) => {
    const { world, store } = floor
    // Looked up when the event runs, so tags handed out by earlier arrivals are no longer offered.
    // If fewer are free than there are guests, the room gets just those.
    const free = ofStore(world.handTags, store).filter((tag) => !tag.status)
    openRoom(floor, room, {
      tags: hasTags(store) ? free.slice(0, guests) : [],
      card: store.storeModel === storeModels.roomCards ? `K${room.code}` : null,
    })
    room.guests = guests
  }

/**
 * Turns one service into its events. An item index beyond the group's list finds no id to look up,
 * so it must fit the first queue group.
 */
function serve(room: Room, { sent, begun, ended, item = 0, added }: Service): Event[] {
  // Set by the first event and read by the later ones, which share it through this closure. So the
  // technician must be sent longer ago than the service began, was extended or ended.
  let clock: ServiceClock
  const events: Event[] = [
    [
      sent,
      (floor) => {
        const { world, store, staff } = floor
        const group = ofStore(world.queueGroups, store)[0]!
        // The technician is the first free seat at that past moment. Who serves a room therefore
        // depends on the events of the other rooms, and moving one time can change the technicians
        // elsewhere.
        clock = assign(floor, {
          staff: find(world.staff, freeSeats(world, group, floor.time.now())[0], '技师'),
          room,
          item: find(world.items, group.itemIds[item], '项目'),
          group,
          clockType: clockTypes.rotation,
          overtime: false,
          saleId: staff.id,
        })
      },
    ],
  ]
  if (begun)
    events.push([
      begun,
      (floor) => {
        // With several guests in a room, each service gets the first tag that no clock there holds
        // yet. Without a tag to give, undefined is passed on.
        const taken = clocksIn(floor.world, room).map(({ handId }) => handId)
        report(floor, clock, tagsIn(floor.world, room).find((tag) => !taken.includes(tag.id))?.code)
      },
    ])
  if (added)
    events.push([added, (floor) => addClocks(floor, clock, find(floor.world.items, clock.itemId, '项目'), 1)])
  if (ended) events.push([ended, (floor) => endClock(floor, clock)])
  return events
}

const status =
  (room: Room, to: number, remark = '') =>
  (floor: Floor) =>
    setStatus(floor, room, to, remark)

/**
 * The minutes count from the event, not from now: a hold made 15 minutes ago for 55 minutes ahead
 * falls 40 minutes from now.
 */
const hold = (room: Room, minutes: number) => (floor: Floor) =>
  book(floor, room, roomStates.free, floor.time.now() + minutes * MINUTE, floor.staff.id)

const call = (room: Room, text: string) => (floor: Floor) => {
  callWaiter(floor, room)
  // This relies on the new call being the last in the list, so nothing may be added to the calls
  // between the two steps.
  Object.assign(floor.world.calls.at(-1)!, { waiter: false, text })
}

const pay = (room: Room) => (floor: Floor) => {
  // The lines are worked out at the time of the event, and cash covers exactly the sum that is due
  // then.
  const lines = billLines(floor.world, floor.store, { rooms: [room] })
  settle(floor, lines, [{ methodId: methodOf('现金'), money: sumsOf(lines).due }])
}

const { toClean, cleaning, repair } = roomStates

/** What has happened in each room, floor by floor. A larger store repeats it. */
const scenes: Scene[] = [
  (room) => [[6, arrive(room)], ...serve(room, { sent: 3 })],
  () => [],
  (room) => [
    [76, arrive(room, 2)],
    ...serve(room, { sent: 73, begun: 71, item: 1 }),
    ...serve(room, { sent: 46, begun: 43, added: 10 }),
    [2, (floor) => callWaiter(floor, room)],
  ],
  (room) => [[20, arrive(room, 2)]],
  () => [],
  (room) => [[25, status(room, toClean)]],
  (room) => [[200, status(room, repair, '空调漏水')]],
  (room) => [[15, hold(room, 55)]],
  (room) => [
    [90, arrive(room)],
    ...serve(room, { sent: 88, begun: 85, ended: 23 }),
    [22, (floor) => setRest(floor, room, true)],
  ],
  () => [],
  (room) => [
    [30, arrive(room, 3)],
    ...serve(room, { sent: 26, begun: 23 }),
    ...serve(room, { sent: 26, begun: 22, item: 2 }),
    [1, call(room, '加茶水')],
  ],
  (room) => [[11, arrive(room, 2)]],
  (room) => [[72, arrive(room)], ...serve(room, { sent: 70, begun: 67 })],
  (room) => [
    [30, status(room, toClean)],
    [4, status(room, cleaning)],
  ],
  () => [],
  (room) => [
    [110, arrive(room)],
    ...serve(room, { sent: 107, begun: 104, ended: 24, item: 1 }),
    [
      3,
      (floor) => {
        // Stores with hand tags lock the tags of the room's guests, the others lock the room
        // itself.
        if (hasTags(floor.store)) lockTags(floor, tagsIn(floor.world, room))
        else lockRooms(floor, [room])
      },
    ],
  ],
  (room) => [[75, arrive(room)], ...serve(room, { sent: 72, begun: 69, ended: 7 })],
  (room) => [
    [95, arrive(room)],
    ...serve(room, { sent: 91, begun: 88, ended: 26, item: 2 }),
    [10, pay(room)],
  ],
  (room) => [[9, arrive(room, 2)], ...serve(room, { sent: 8, item: 1 }), [8, () => (room.joined = 1)]],
  (room) => [
    [9, arrive(room, 2)],
    [8, () => (room.joined = 1)],
  ],
  () => [],
  (room) => [[5, status(room, toClean)]],
  (room) => [
    [50, arrive(room, 3)],
    ...serve(room, { sent: 21, begun: 18, item: 1 }),
    [50, ({ time }) => (room.billing = { startedAt: time.now(), endsAt: time.now() + 180 * MINUTE })],
  ],
  (room) => [[60, hold(room, 85)]],
]

/** Brings a store to its state this evening, by running everything that has happened through the rules in order. */
export function seedEvening(context: SeedContext) {
  const { world, store } = context
  const staff = ofStore(world.staff, store)
  const front = staff.find((one) => one.staffType === staffTypes.manager)!
  // At least one such person is needed, since every fourth room is received by somebody from this
  // list.
  const others = staff.filter(
    (one) => (one.staffType === staffTypes.waiter || one.staffType === staffTypes.cashier) && !one.withheld,
  )
  const events = ofStore(world.rooms, store).flatMap((room, i) => {
    // Most guests are received by the first person at the front desk, so that "my rooms" shows something.
    const by = i % 4 === 3 ? others[i % others.length]! : front
    // There are 24 scenes, so the 25th room starts again with the first one.
    return scenes[i % scenes.length]!(room).map(([minutesAgo, happens]) => ({ minutesAgo, happens, by }))
  })
  const group = ofStore(world.queueGroups, store)[0]!
  events.push({
    minutesAgo: 35,
    // The seat is chosen when the event runs, 35 minutes ago. It is the last free one, while
    // services take theirs from the front of the same list.
    happens: (floor) => suspend(floor, freeSeats(world, group, floor.time.now()).at(-1)!),
    by: front,
  })

  // More minutes ago means earlier, so descending order is chronological. The sort is stable, and
  // events of the same minute keep their order in the scene: where a room is opened and its
  // billing set 50 minutes ago, the opening comes first because it is listed first.
  for (const { minutesAgo, happens, by } of events.sort((a, b) => b.minutesAgo - a.minutesAgo))
    earlier(context, minutesAgo, by, happens)
}
