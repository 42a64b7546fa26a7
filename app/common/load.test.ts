import { expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { heldRequests, onPage, settled } from '@/testing/page'
import { useLoad, usePagedList, type ListPage } from './load'

vi.mock('./config', () => ({}))
const lost = new Error('网络异常')

it('keeps an answer through a failed reload, and never under another question', async () => {
  const { sent, request } = heldRequests<string, [string]>()
  const store = ref('A')
  const { data, failed, reload } = await onPage(() => useLoad(request, () => store.value))
  void reload()
  await sent[0]!.answer('of A')
  void reload()
  await sent[1]!.fail(lost)
  expect([data.value, failed.value]).toEqual(['of A', '网络异常'])

  void reload()
  store.value = 'B'
  await settled()
  await sent[2]!.answer('of A, late')
  expect([data.value, failed.value, sent[3]!.args]).toEqual([undefined, '', ['B']])
  await sent[3]!.answer('of B')
  expect(data.value).toBe('of B')
})

async function listWithFirstPage() {
  const { sent, request } = heldRequests<ListPage<string>, [number, string]>()
  const filter = ref('A')
  const list = await onPage(() => usePagedList(request, () => filter.value, String))
  void list.reload()
  await sent[0]!.answer({ items: ['a1', 'a2'], more: true })
  return { sent, filter, list }
}

it('asks for each page once, repeats one that failed, and shows a shifted row once', async () => {
  const { sent, list } = await listWithFirstPage()
  void list.loadMore()
  void list.loadMore()
  await sent[1]!.fail(lost)
  expect([list.data.value, list.moreFailed.value]).toEqual([['a1', 'a2'], true])
  void list.loadMore()
  await sent[2]!.answer({ items: ['a2', 'a3'], more: false })
  void list.loadMore()
  expect(sent.map(({ args }) => args[0])).toEqual([1, 2, 2])
  expect(list.data.value).toEqual(['a1', 'a2', 'a3'])
})

it('begins anew with another question, whatever is still on its way or fails', async () => {
  const { sent, filter, list } = await listWithFirstPage()
  void list.loadMore()
  filter.value = 'B'
  await settled()
  await sent[1]!.answer({ items: ['a3'], more: true })
  await sent[2]!.fail(lost)
  void list.loadMore()
  expect([list.data.value, list.moreFailed.value, list.loading.value]).toEqual([undefined, false, false])

  void list.reload()
  await sent[3]!.answer({ items: ['b1'], more: true })
  expect(list.data.value).toEqual(['b1'])
  expect(sent.map(({ args }) => args.join(''))).toEqual(['1A', '2A', '1B', '1B'])
})
