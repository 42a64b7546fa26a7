import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { sendGet, sendPost } from '@/common/request'
import { useCheckoutLock } from './checkoutLock'

vi.mock('@/common/request', () => ({ sendGet: vi.fn(), sendPost: vi.fn() }))
beforeEach(() => vi.resetAllMocks())

/** Opens a checkout, leaves it, and tells what was asked of the backend. */
async function leave(bill: Parameters<typeof useCheckoutLock>[0], paid: boolean) {
  const scope = effectScope()
  const lock = scope.run(() => useCheckoutLock(bill))!
  if (paid) lock.settled()
  scope.stop()
  await new Promise((resolve) => setTimeout(resolve))
  return [...vi.mocked(sendPost).mock.calls, ...vi.mocked(sendGet).mock.calls].map(([path, params]) => [
    path.split('/').at(-1),
    params,
  ])
}

it('frees what it has locked when the bill was not paid', async () => {
  vi.mocked(sendPost)
    .mockRejectedValueOnce(new Error('no answer'))
    .mockResolvedValue({} as never)
  expect(await leave({ roomIds: [1, 2] }, false)).toEqual([
    ['updateBatchStatus', { ids: [1, 2], isOpen: true }],
    ['updateBatchStatus', { ids: [1, 2], isOpen: false }],
  ])
})

it('locks the tags in a hand-tag store, and leaves a paid bill alone', async () => {
  vi.mocked(sendGet).mockResolvedValue({} as never)
  const bill = { roomIds: [1], handCodes: ['A1', 'A2'] }
  expect(await leave(bill, true)).toEqual([['lockHands', { handCodeList: 'A1,A2' }]])
  expect(await leave(bill, false)).toContainEqual(['unlockHands', { handCodeList: 'A1,A2' }])
})
