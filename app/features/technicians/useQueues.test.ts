import type { CompaneStaff, TechQueueEntry } from '@contract'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { useQueues } from './useQueues'

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => setTimeout(draw, 16))
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const GROUP = 9
const list = (status: string) =>
  ['1', '2', '3'].map((id) => ({ id, code: id, staffName: '', status }) as TechQueueEntry)
const toTail = (staffId: string) => ({
  groupId: GROUP,
  seatIndex: 2,
  companeStaff: { staffId, cardNo: staffId, status: '3' } as CompaneStaff,
})

function board() {
  const queues = effectScope().run(useQueues)!
  queues.setGroups([{ groupId: GROUP, name: '足疗组' }])
  queues.setQueue(GROUP, list('0'), [])
  /** Job numbers with their states, once everything is drawn. */
  function drawn() {
    vi.runAllTimers()
    const { seats } = queues.groups.value[0]!
    return seats.map(({ id, tech }) => `${tech.code}:${queues.techOn(id)?.status}`).join(' ')
  }
  return { ...queues, drawn }
}

it('makes every move of a burst, also several of one technician', () => {
  const { move, drawn } = board()
  for (const staffId of ['1', '2', '1']) move(toTail(staffId))
  expect(drawn()).toBe('3:0 2:3 1:3')
})

it('lets a load win over frames that a sleeping phone hasn’t drawn, but not over those that overtook it', () => {
  const { move, setQueue, drawn } = board()
  move(toTail('1'))
  setQueue(GROUP, list('1'), [toTail('2')])
  expect(drawn()).toBe('1:1 3:1 2:3')
})
