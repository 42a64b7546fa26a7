import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { installDevice, type Device } from '@/device'
import { liveLink, useLiveLink } from './liveLink'

class FakeSocket {
  static readonly OPEN = 1
  static all: FakeSocket[] = []
  readyState = 0
  sent: string[] = []
  onopen = () => {}
  onclose = () => {}
  onmessage: (event: { data: string }) => void = () => {}
  constructor(readonly address: string) {
    FakeSocket.all.push(this)
  }
  open() {
    this.readyState = 1
    this.onopen()
  }
  drop() {
    this.readyState = 3
    this.onclose()
  }
  send = (text: string) => void this.sent.push(text)
  close() {
    if (this.readyState !== 3) this.drop()
  }
}

let wake = () => {}
const last = () => FakeSocket.all.at(-1)!
const frame = vi.fn()
const reopened = vi.fn()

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
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('holds one link, retries with growing waits, and stops for good at the end', () => {
  const link = liveLink({ address: () => 'ws://store', frame, reopened })
  link.start()
  link.start()
  last().open()
  link.start()
  expect(FakeSocket.all).toHaveLength(1)

  last().drop()
  for (const wait of [1, 2, 4, 8, 16]) {
    const before = FakeSocket.all.length
    vi.advanceTimersByTime(wait * 1000 - 1)
    expect(FakeSocket.all).toHaveLength(before)
    vi.advanceTimersByTime(1)
    expect(FakeSocket.all).toHaveLength(before + 1)
    last().drop()
  }
  vi.advanceTimersByTime(600_000)
  expect(FakeSocket.all).toHaveLength(6)

  wake()
  expect(reopened).not.toHaveBeenCalled()
  last().open()
  expect(reopened).toHaveBeenCalledOnce()
  last().drop()
  link.end()
  vi.advanceTimersByTime(600_000)
  expect(FakeSocket.all).toHaveLength(7)
})

it('beats once after each opening and each answer, and hands on what is a frame', () => {
  const link = liveLink({ address: () => 'ws://store', frame, reopened })
  link.start()
  last().open()
  vi.advanceTimersByTime(120_000)
  expect(last().sent).toEqual(['heartbeat'])
  last().onmessage({ data: '{"code":120}' })
  vi.advanceTimersByTime(25_000)
  expect(last().sent).toHaveLength(2)
  for (const data of ['hello', '{code', '{"code":1100,"data":{"id":1}}']) last().onmessage({ data })
  expect(frame.mock.calls).toEqual([[{ code: 1100, data: { id: 1 } }]])
})

it('asks for another load when the link was slow to open', () => {
  const link = liveLink({ address: () => 'ws://store', frame, reopened })
  link.start()
  vi.advanceTimersByTime(3000)
  last().open()
  expect(reopened).toHaveBeenCalledOnce()
})

it('takes a link that slept for a lost one', () => {
  const link = liveLink({ address: () => 'ws://store', frame, reopened })
  link.start()
  last().open()
  vi.advanceTimersByTime(10_000)
  wake()
  expect(FakeSocket.all).toHaveLength(1)
  vi.advanceTimersByTime(60_000)
  wake()
  last().open()
  expect(FakeSocket.all).toHaveLength(2)
  expect(reopened).toHaveBeenCalledOnce()
})

it('tries a failed load again when the network returns, also where the link has held', () => {
  const failed = ref('')
  const scope = effectScope()
  scope.run(() => useLiveLink({ address: () => 'ws://store', frame, reopened, failed }).start())
  last().open()
  wake()
  expect(reopened).not.toHaveBeenCalled()
  failed.value = '网络异常'
  wake()
  expect(reopened).toHaveBeenCalledOnce()
  scope.stop()
})
