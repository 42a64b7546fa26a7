import type { Api, DispatchWish, Endpoint, Id, QueueMove, RoomTile } from '@contract'
import { act } from '../api'
import { Backend } from '../backend'
import { MINUTE, stoppedAt, Time } from '../core/time'
import { contextWith } from '../endpoints'
import { billLines, sumsOf } from '../ledger/openBills'
import { methodOf } from '../ledger/records'
import { settle } from '../rules/bills'
import type { Floor } from '../rules/floor'
import { people } from '../seed/people'
import { change } from '../api/changes/index'

export { MINUTE }

const EVENING = Date.parse('2026-03-05T20:30:00+08:00')

/** A live frame: a room's tile, or moves in the queues. */
interface Frame {
  code: number
  data: RoomTile & { groupList: QueueMove[] }
}

/** A store in the evening, with somebody at the front desk and a phone on the live link. */
export function floorOf(storeId = 11, { rooms, stopped }: { rooms?: number; stopped?: boolean } = {}) {
  const time = stopped ? stoppedAt(EVENING) : new Time()
  time.set(EVENING)
  const backend = new Backend({ secret: 'x', time, rooms })
  const { world } = backend
  const store = world.storeOf(storeId)
  const frames: Frame[] = []
  const phone = { send: (text: string) => frames.push(JSON.parse(text)), on: () => {}, terminate: () => {} }
  backend.live.add(storeId, phone as never)

  const as =
    (phone: string) =>
    <E extends Endpoint>(name: E, params: Partial<Api[E]['params']> = {}, store: Id = storeId) =>
      act(backend, phone, name, params as Api[E]['params'], store)
  const does = as(people.all.phone)

  const groups = world.queueGroups.filter((group) => group.storeId === storeId)
  const room = (code: string) => world.rooms.find((one) => one.storeId === storeId && one.code === code)!
  const staff = (cardNo: string) =>
    world.staff.find((one) => one.storeId === storeId && one.cardNo === cardNo)!
  /** Runs a rule as the person at the front desk. */
  const rule = <Result>(run: (floor: Floor) => Result) =>
    change(contextWith(backend, { token: '', store, staff: staff('901') }), run)
  const lines = (code: string) => billLines(world, store, { rooms: [room(code)] })
  return {
    backend,
    store,
    rule,
    lines,
    /** The guests of a room pay all that is due, in cash. */
    pay(code: string) {
      const due = lines(code).filter(({ bill }) => !bill)
      return rule((floor) => settle(floor, due, [{ methodId: methodOf('现金'), money: sumsOf(due).due }]))
    },
    world,
    time,
    frames,
    does,
    as,
    groups,
    staff,
    room,
    info: (code: string) => does('POST /api/staffApplet/room/getRoomInfo', { roomId: room(code).id }),
    queue: (group = groups[0]!) =>
      does('POST /api/staffApplet/room/getStaffListByGroupId', { id: '', groupId: group.id }),
    /** Dispatches technicians of the first queue group. */
    send: (code: string, wish: Partial<DispatchWish>) =>
      does('POST /api/staffApplet/room/dispatchTechnician', {
        roomId: room(code).id,
        groupId: groups[0]!.id,
        itemId: groups[0]!.itemIds[0]!,
        ...wish,
      }),
  }
}
