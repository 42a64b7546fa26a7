import { expect, it } from 'vitest'
import { useSubmitLock } from './page'
import { back } from './stack'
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
