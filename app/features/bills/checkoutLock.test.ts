import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { NoAnswer } from '@/common/request'
import { installDevice, type Device } from '@/device'
import { onPage } from '@/testing/page'
import { freeOpenCheckouts, onLockRelease, useCheckoutLock, whenFree } from './checkoutLock'

const { session, request } = vi.hoisted(() => ({ session: { token: '' }, request: vi.fn() }))
vi.mock('@/common/config', () => ({}))
vi.mock('@/store/session', () => ({ useSession: () => session }))
vi.mock('@/common/request', async (real) => ({ ...(await real()), sendGet: request, sendPost: request }))

const accepted = { errCode: 0 }
const refused = { errCode: 1, errMsg: 'A1正在由他人结账' }
const lost = new NoAnswer('网络异常')
const told = vi.fn()
let wake = () => {}
const pass = (seconds = 0) => vi.advanceTimersByTimeAsync(seconds * 1000)
const sent = () =>
  request.mock.calls.map(([path, params]) => `${path.split('/').at(-1)} ${Object.values(params).join(' ')}`)

function checkout(handCodes?: string[]) {
  const scope = effectScope()
  return { ...scope.run(() => useCheckoutLock({ roomIds: [1, 2], handCodes }))!, leave: () => scope.stop() }
}
/** A checkout that the user has left, and whose first release got no reply. */
async function leftOffline(handCodes: string[]) {
  const { locked, leave } = checkout(handCodes)
  await locked
  request.mockRejectedValueOnce(lost)
  leave()
  await pass()
  request.mockClear()
}

beforeEach(async () => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  request.mockResolvedValue(accepted)
  session.token += 'another'
  installDevice({
    onWake: (listener: () => void) => ((wake = listener), () => (wake = () => {})),
  } as Partial<Device> as Device)
  const page = effectScope()
  await onPage(() => page.run(() => onLockRelease(told)))
  return () => page.stop()
})
afterEach(() => vi.useRealTimers())

it('frees a paid bill once, before its page goes', async () => {
  const { locked, held, release, leave } = checkout()
  expect([await locked, held.value]).toEqual([true, true])
  expect([await release(), held.value]).toEqual([true, false])
  leave()
  await pass(600)
  expect(sent()).toEqual(['updateBatchStatus 1,2 true', 'updateBatchStatus 1,2 false'])
  expect(told.mock.calls).toEqual([[true]])
})

it('tells why a lock was refused, and frees nothing that a colleague holds', async () => {
  request.mockResolvedValue(refused)
  const { locked, held, failed, leave } = checkout(['A1'])
  expect([await locked, held.value, failed.value]).toEqual([false, false, refused.errMsg])
  leave()
  await pass()
  expect(sent()).toEqual(['lockHands A1'])
})

it('gets the lock at another try', async () => {
  request.mockRejectedValueOnce(lost)
  const { locked, lock, failed } = checkout(['A1'])
  expect([await locked, failed.value]).toEqual([false, '网络异常'])
  expect([await lock(), failed.value]).toEqual([true, ''])
})

it('frees a lock whose reply never came, and repeats that until the backend accepts', async () => {
  request.mockRejectedValue(lost)
  checkout(['A1', 'A2']).leave()
  await pass(5)
  expect(told.mock.calls).toEqual([[false]])
  request.mockResolvedValueOnce(refused).mockResolvedValue(accepted)
  await pass(30)
  expect(told).toHaveBeenCalledOnce()
  wake()
  await pass()
  expect(told.mock.calls).toEqual([[false], [true]])
  await pass(600)
  expect(sent()).toEqual(['lockHands A1,A2', ...Array<string>(4).fill('unlockHands A1,A2')])
})

it('leaves alone what this phone has locked again, and frees the rest', async () => {
  await leftOffline(['A1', 'A2'])
  checkout(['A2'])
  await pass(600)
  expect(sent()).toEqual(['lockHands A2', 'unlockHands A1'])
})

it('still frees the former lock when the new one is refused', async () => {
  await leftOffline(['A1'])
  request.mockResolvedValueOnce(refused)
  checkout(['A1', 'A2']).leave()
  await pass(600)
  expect(sent()).toEqual(['lockHands A1,A2', 'unlockHands A1'])
})

it('locks again only after a slow release has arrived', async () => {
  const first = checkout(['A1'])
  await first.locked
  request.mockReturnValueOnce(new Promise((answer) => setTimeout(answer, 3000, accepted)))
  first.leave()
  await pass()
  const second = checkout(['A1'])
  await pass(2)
  expect(sent()).toEqual(['lockHands A1', 'unlockHands A1'])
  await pass(1)
  expect(second.held.value).toBe(true)
  second.leave()
  await pass()
  expect(sent().slice(2)).toEqual(['lockHands A1', 'unlockHands A1'])
})

it('frees nothing under another login', async () => {
  await leftOffline(['A1'])
  session.token = 'of another store'
  await pass(600)
  expect(sent()).toEqual([])
})

it('lets go of an open checkout before the login changes, which can lock again where that fails', async () => {
  const { locked, lock, held } = checkout(['A1'])
  await locked
  request.mockRejectedValueOnce(lost)
  expect([await freeOpenCheckouts(), await freeOpenCheckouts(), held.value]).toEqual([false, true, false])
  expect([await lock(), held.value]).toEqual([true, true])
  expect(sent()).toEqual(['lockHands A1', 'unlockHands A1', 'unlockHands A1', 'lockHands A1'])
})

it('tells when a paid bill is free, be it at a later try', async () => {
  await leftOffline(['A1', 'A2'])
  const free = vi.fn()
  void whenFree({ roomIds: [], handCodes: ['A2'] }).then(free)
  await pass(4)
  expect(free).not.toHaveBeenCalled()
  await pass(1)
  expect(free).toHaveBeenCalledOnce()
})
