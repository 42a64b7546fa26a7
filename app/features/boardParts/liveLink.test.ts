import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { getCurrentScope, nextTick, ref } from 'vue'
import { checkLogin } from '@/common/request'
import { installDevice, type Device } from '@/device'
import { back, emit, showAnew } from '@/frame'
import { cover, onPage } from '@/testing/page'
import { useLiveLink } from './liveLink'

vi.mock('@/common/request', () => ({ checkLogin: vi.fn() }))

class FakeSocket {
  static all: FakeSocket[] = []
  readonly madeAt = Date.now()
  closed = false
  sent: string[] = []
  onopen?: () => void
  onclose?: () => void
  onmessage?: (event: { data: string }) => void
  constructor() {
    FakeSocket.all.push(this)
  }
  open = () => this.onopen?.()
  hear = (data: string) => this.onmessage?.({ data })
  send = (text: string) => void this.sent.push(text)
  close() {
    this.closed = true
    this.onclose?.()
  }
}

let wake = () => {}
const last = () => FakeSocket.all.at(-1)!
const frame = vi.fn()
const reload = vi.fn()
const pass = async (seconds: number) => {
  await nextTick()
  await vi.advanceTimersByTimeAsync(seconds * 1000)
}
/** The start of each connection attempt, in seconds after the first. */
const attempts = () =>
  FakeSocket.all.map(({ madeAt }) => Math.round((madeAt - FakeSocket.all[0]!.madeAt) / 1000))
async function refuseFor(seconds: number) {
  for (let second = 0; second < seconds; second++) {
    if (!last().closed) last().close()
    await pass(1)
  }
}

let endBoard = () => {}
/** A board that has started its link. */
async function board(address = (): string | undefined => 'ws://store') {
  const [loading, failed] = [ref(false), ref('')]
  async function load() {
    loading.value = true
    await reload()
    loading.value = false
  }
  const link = await onPage(() => ({
    ...useLiveLink({ address, frame, reload: load, loading, failed }),
    scope: getCurrentScope()!,
  }))
  link.start()
  endBoard = () => link.scope.stop()
  return { ...link, failed }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  installDevice({
    onWake: (listener: () => void) => ((wake = listener), () => (wake = () => {})),
  } as Partial<Device> as Device)
  FakeSocket.all = []
  vi.clearAllMocks()
})
afterEach(() => {
  endBoard()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('holds one link, retries with growing waits and then steadily, and stops for good at the end', async () => {
  const { start, scope, stale } = await board()
  last().open()
  start()
  await refuseFor(9)
  expect(stale.value).toBe(false)
  await refuseFor(42)
  expect(attempts()).toEqual([0, 1, 3, 7, 15, 31, 41, 51])
  expect(stale.value).toBe(true)
  expect(checkLogin).toHaveBeenCalled()
  expect(reload).not.toHaveBeenCalled()

  reload.mockReturnValueOnce(new Promise((loaded) => setTimeout(loaded, 100)))
  last().open()
  await pass(0)
  expect(stale.value).toBe(true)
  await pass(0.1)
  expect(stale.value).toBe(false)
  expect(reload).toHaveBeenCalledOnce()
  await refuseFor(2)
  expect(attempts().slice(8)).toEqual([52])
  scope.stop()
  wake()
  await pass(600)
  expect(FakeSocket.all).toHaveLength(9)
})

it('rests after its retries while another page covers the board', async () => {
  await board()
  await Promise.all([cover(), pass(0)])
  await refuseFor(120)
  expect(attempts()).toEqual([0, 1, 3, 7, 15, 31])
  back()
  await pass(0)
  expect(attempts().at(-1)).toBe(120)
})

it('leaves a weak line to the page that covers the board, and loads when the board shows again', async () => {
  await board()
  await Promise.all([cover(), pass(0)])
  emit('ownChange', Date.now())
  expect(reload).not.toHaveBeenCalled()
  back()
  await pass(0)
  expect(reload).toHaveBeenCalledOnce()
})

it('gives up connections that hang, and at once on a wake-up', async () => {
  await board()
  await pass(70)
  wake()
  expect(attempts()).toEqual([0, 10, 20, 30, 40, 56, 66, 70])
  expect(FakeSocket.all.filter(({ closed }) => !closed)).toEqual([last()])
})

it('takes a heartbeat without an answer for a dead link', async () => {
  await board()
  last().open()
  await pass(25)
  last().hear('{"code":120}')
  await pass(34)
  expect(last()).toMatchObject({ sent: ['heartbeat', 'heartbeat'], closed: false })
  await pass(2)
  last().open()
  expect(reload).toHaveBeenCalledOnce()
  // This backend has answered a heartbeat before, so a second silent link isn't taken for one that never answers.
  await pass(36)
  expect(attempts()).toEqual([0, 61, 97])
})

it('stays with a backend that never answers a heartbeat, once a second link has shown it', async () => {
  await board()
  last().open()
  await pass(36)
  last().open()
  await pass(600)
  expect(FakeSocket.all.map(({ sent }) => sent)).toEqual([['heartbeat'], ['heartbeat']])
})

it('isn’t live while its address is unknown, and catches up once it has one', async () => {
  let known = ''
  const { stale } = await board(() => known || undefined)
  await pass(11)
  expect(stale.value).toBe(true)
  known = 'ws://store'
  await pass(4)
  last().open()
  await pass(0)
  expect(stale.value).toBe(false)
  expect(reload).toHaveBeenCalledOnce()
})

it('hands on what is a frame', async () => {
  await board()
  last().open()
  for (const data of ['hello', '{code', '{"code":120}', '{"code":1100,"data":{"id":1}}']) last().hear(data)
  expect(frame.mock.calls).toEqual([[{ code: 1100, data: { id: 1 } }]])
})

it('asks for another load when the link was slow to open, and after a sleep', async () => {
  await board()
  await pass(3)
  last().open()
  expect(reload).toHaveBeenCalledOnce()
  wake()
  last().open()
  expect(reload).toHaveBeenCalledTimes(2)
})

it('owns up to a failed load, and repeats it at a wake-up', async () => {
  const { failed, stale } = await board()
  last().open()
  await pass(2)
  failed.value = '网络异常'
  await pass(9)
  expect(stale.value).toBe(false)
  await pass(2)
  expect(stale.value).toBe(true)
  wake()
  expect(reload).toHaveBeenCalledOnce()
})

it('is replaced once for all signs of the same gap, and when it is silent about an own change', async () => {
  await board()
  last().open()
  await pass(2)
  wake()
  showAnew()
  expect(attempts()).toEqual([0, 2])
  last().open()
  expect(reload).toHaveBeenCalledOnce()

  const frame = '{"code":1100,"data":{"id":1}}'
  /** This phone learns that it has changed something, so many seconds after it has sent it. */
  const change = (after: number) => emit('ownChange', Date.now() - after * 1000)
  await pass(2)
  // The frame of a change may come long before the reply, or after it.
  last().hear(frame)
  await pass(3)
  change(4)
  await pass(6)
  change(4)
  await pass(3)
  last().hear(frame)
  await pass(5)
  // What doesn't show on the board brings no frame, but the link answers.
  change(0)
  expect(last().sent).toContain('heartbeat')
  last().hear('{"code":120}')
  await pass(5)
  // On a slow line, its answer takes about as long as the reply to the change did.
  change(3)
  await pass(3.2)
  last().hear('{"code":120}')
  await pass(5)
  expect(attempts()).toEqual([0, 2])
  change(0)
  await pass(2)
  expect(attempts()).toHaveLength(3)
  // One that is still opening isn't given up: that would only take longer.
  change(0)
  await pass(5)
  expect(attempts()).toHaveLength(3)
})
