import { booksOf } from '../ledger/books'
import type { Task } from '../ledger/records'
import { find, ofStore, type Call, type Store, type World } from '../world'
import type { Floor } from './floor'

/** What a handled call earns, in yuan for each unit that was called for. */
const CALL_PAY = 2

/** The record for the books when a call is handled, without who did it. */
export function callTask(
  world: World,
  store: Store,
  { text, count, roomId }: Pick<Call, 'text' | 'count' | 'roomId'>,
): Omit<Task, 'id' | 'staffId' | 'doneAt'> {
  const service = ofStore(world.callServices, store).find(({ name }) => name === text)
  const category = service ? find(world.callTypes, service.typeId, '呼叫类型').name : '其他'
  return { kind: 'call', category, name: text, count, roomId, money: CALL_PAY * count }
}

/** Marks a call as handled. Only the first person who does so earns by it. */
export function handleCall({ world, store, time, staff, changed }: Floor, call: Call) {
  changed.rooms.add(find(world.rooms, call.roomId, '房间'))
  if (call.handledAt) return
  call.handledAt = time.now()
  const done = { id: world.newId(), staffId: staff.id, doneAt: call.handledAt }
  booksOf(world, store).enter('tasks', { ...callTask(world, store, call), ...done })
}
