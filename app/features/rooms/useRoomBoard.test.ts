import { frameCodes, type RoomTile } from '@contract'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useLiveLink } from '@/features/boardParts/liveLink'
import { onPage } from '@/testing/page'
import { toast } from '@/frame/toast'
import { useRoomBoard } from './useRoomBoard'

const { request } = vi.hoisted(() => ({ request: vi.fn() }))
vi.mock('@/common/config', () => ({}))
vi.mock('@/store/session', () => ({ useSession: () => ({ userInfo: {} }) }))
vi.mock('@/common/request', async (real) => ({ ...(await real()), sendGet: request, sendPost: request }))
vi.mock('@/features/boardParts/colours', () => ({ roomColours: { read: () => ({}) } }))
vi.mock('@/features/boardParts/liveLink', () => ({ useLiveLink: vi.fn(() => ({})) }))

const room = (id: number, status = '1') => ({ id, status }) as RoomTile
/** The rooms that the backend sends, by their type. A type without a list fails to load. */
let types: Record<string, RoomTile[] | undefined>
let waits: object[]
/** The callbacks that wait for the screen's next frame. */
let painters: (() => void)[]
const paint = () => painters.splice(0).forEach((painter) => painter())

async function loadedBoard() {
  const board = await onPage(() => useRoomBoard(() => {}))
  await board.load()
  const link = vi.mocked(useLiveLink).mock.lastCall![0]
  return { ...board, link, statusOf: (id: number) => board.rooms.get(String(id))!.tile.status }
}

beforeEach(() => {
  vi.useFakeTimers()
  painters = []
  waits = []
  vi.stubGlobal('requestAnimationFrame', (painter: () => void) => painters.push(painter))
  types = { small: [room(1), room(2), room(3)], large: [room(4)] }
  request.mockImplementation(async (path: string, { roomTypeId }: { roomTypeId: string }) => {
    if (path.endsWith('Condition'))
      return { errCode: 0, data: { roomType: [{ id: 'small' }, { id: 'large' }] } }
    const data = path.endsWith('pageWait') ? waits : types[roomTypeId]
    return { errCode: data ? 0 : 1, data }
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('keeps the rooms of a type that fails in the background; the user’s own load says so instead', async () => {
  const { link, shown, state, load, statusOf } = await loadedBoard()
  types = { large: [room(4, '0')] }
  await link.reload()
  expect([shown.value, statusOf(4), toast.value]).toEqual([['1', '2', '3', '4'], '0', undefined])
  expect(state.failed.value).toBe('获取房态信息失败')
  await load()
  expect([shown.value, toast.value?.text]).toEqual([['4'], '获取房态信息失败'])
})

it('knows that there are no rooms only from a whole load', async () => {
  const { choose, load, state } = await loadedBoard()
  types = { small: [] }
  await choose('0')
  expect(state.data.value).toBeUndefined()
  types.large = []
  await load()
  void load()
  expect([state.data.value, state.failed.value]).toEqual([[], ''])
})

it('drops a frame that waited on a hidden phone when a load brings its room', async () => {
  const { link, load, statusOf } = await loadedBoard()
  link.frame({ code: frameCodes.roomChanged, data: room(1, '0') })
  await load()
  paint()
  expect(statusOf(1)).toBe('1')
})

it('draws news before minutes, and counts its age from its arrival', async () => {
  const { link, rooms, statusOf } = await loadedBoard()
  vi.advanceTimersByTime(60_000)
  link.frame({ code: frameCodes.roomChanged, data: room(4, '6') })
  vi.advanceTimersByTime(5000)
  paint()
  expect(statusOf(4)).toBe('6')
  paint()
  expect([...rooms.values()].map(({ at, now }) => now - at)).toEqual([65_000, 65_000, 65_000, 5000])
})

it('adds no minutes of an older record to a wait that has just been read', async () => {
  const { link, rooms } = await loadedBoard()
  vi.advanceTimersByTime(30 * 60_000)
  for (let i = 0; i < 4; i++) paint()
  const { small } = types
  const waited = () => {
    const { at, now, wait } = rooms.get('1')!
    return wait && wait.waitTimeNum + (now - at) / 60_000
  }
  waits = [{ roomId: 1, waitTimeNum: 5 }]
  types.small = undefined
  await link.reload()
  expect(waited()).toBeUndefined()
  types.small = small
  await link.reload()
  expect(waited()).toBe(5)
})
