import { expect, it, vi } from 'vitest'
import { useSubmitLock, waitFor } from './page'
import { back } from './stack'
import { longWaits } from './waiting'
import { cover, heldRequests, onPage } from '@/testing/page'

it('keeps a submit closed while its request is out and after its success, until another page lay on it', async () => {
  const { sent, request } = heldRequests<boolean>()
  const submit = await onPage(() => useSubmitLock(request))
  void submit()
  await cover()
  back()
  void submit()
  expect(sent).toHaveLength(1)

  await sent[0]!.answer(false)
  void submit()
  await sent[1]!.answer(true)
  void submit()
  expect(sent).toHaveLength(2)

  await cover()
  back()
  void submit()
  expect(sent).toHaveLength(3)
})

it('keeps the loading sign while one slow request follows another', async () => {
  const { sent, request } = heldRequests<void>()
  const work = waitFor(request()).then(() => waitFor(request()))
  await vi.waitFor(() => expect(longWaits.size).toBe(1))
  await sent[0]!.answer()
  expect(longWaits.size).toBe(1)
  await sent[1]!.answer()
  await work
  expect(longWaits.size).toBe(0)
})
