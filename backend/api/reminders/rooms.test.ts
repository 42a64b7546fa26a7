import { reminderKinds, type RoomReminderSettings } from '@contract'
import { beforeEach, expect, test } from 'vitest'
import { Backend } from '../../backend'
import { MINUTE } from '../../core/time'
import { contextWith, type StaffContext } from '../../endpoints'
import type { Room, ServiceClock } from '../../world'
import { remindersFor } from './rooms'
import { roomReminderSettings } from './settings'

const LIMIT = 10
let context: StaffContext
let room: Room
let now: number

beforeEach(() => {
  const backend = new Backend({ secret: '' })
  const { world, time } = backend
  const store = world.stores[0]!
  const staff = world.staff.find((one) => one.storeId === store.id)!
  context = contextWith(backend, { token: '', store, staff })
  time.set('2026-03-05T14:30:00+08:00')
  now = time.now()
  room = world.rooms.find((one) => one.storeId === store.id && one.status === 0)!
})

function remind(settings: RoomReminderSettings = {}) {
  const limits = Object.fromEntries(reminderKinds.map(({ minutes }) => [minutes, LIMIT]))
  const all = { ...roomReminderSettings(context.world, context.store), ...limits, ...settings }
  return remindersFor(context, all).filter(({ object }) => object.roomCode === room.code)
}

const service = (clock: Partial<ServiceClock>) => {
  const [known] = context.world.clocks
  context.world.clocks.push({ ...known!, id: 1, roomId: room.id, handId: undefined, minutes: 60, ...clock })
}
const call = (waiter: boolean, createdAt: number) =>
  context.world.calls.push({
    id: 1,
    storeId: room.storeId,
    roomId: room.id,
    waiter,
    text: '',
    count: 1,
    createdAt,
  })

const since: [kind: number, name: string, begin: (at: number) => void][] = [
  [
    1,
    'a waiting guest',
    (createdAt) => context.world.waiting.push({ ...context.world.waiting[0]!, roomId: room.id, createdAt }),
  ],
  [2, 'a technician who has not reported', (createdAt) => service({ serviceStatus: 0, createdAt })],
  [3, 'a service over time', (at) => service({ serviceStatus: 1, startedAt: at - 60 * MINUTE })],
  [
    4,
    'an unpaid bill',
    (at) => {
      Object.assign(room, { status: 6, since: at })
      service({ serviceStatus: 2, endedAt: at })
    },
  ],
  [6, 'a call for a waiter', (at) => call(true, at)],
  [7, 'a call for tea', (at) => call(false, at)],
  [8, 'guests who have paid', (at) => Object.assign(room, { status: 6, since: at })],
]

test.each(since)('kind %i: %s counts from its minutes on', (kind, _, begin) => {
  begin(now - (LIMIT - 1) * MINUTE)
  expect(remind()).toEqual([])
  context.time.advance(MINUTE)
  expect(remind().map(({ type }) => type)).toEqual([kind])
  expect(remind({ [reminderKinds[kind - 1]!.see]: false })).toEqual([])
})

test('a booked room is on the list until its time is up', () => {
  Object.assign(room, { status: 5, booking: { endTime: now + 2 * MINUTE, saleId: context.staff.id } })
  expect(remind()).toMatchObject([{ type: 5, object: { formattedEndTime: '14:32', minutesSinceEnd: 2 } }])
  context.time.advance(2 * MINUTE)
  expect(remind()).toEqual([])
})

test('only rooms of the chosen scope are watched', () => {
  call(true, now - LIMIT * MINUTE)
  const seen = (roomType: number, ...roomTypeList: (number | string)[]) =>
    remind({ roomType, roomTypeList }).length === 1
  expect(seen(1)).toBe(false)
  room.openStaffId = context.staff.id
  expect(seen(1)).toBe(true)
  expect([seen(2, room.areaId), seen(2)]).toEqual([true, false])
  expect([seen(3, String(room.typeId)), seen(3, room.typeId + 1)]).toEqual([true, false])
  expect([seen(4, room.floor), seen(4, '99')]).toEqual([true, false])
})
