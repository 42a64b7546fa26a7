import { expect, it, vi } from 'vitest'
import { back, openPage, page, relaunch, stack } from '@/frame'
import { installPages } from '@/frame/stack'
import type { pages } from '@/pages'
import { finishQuickOperation } from './finishQuickOperation'

const fake = () => page(async () => ({ default: {} }))
installPages({
  'pages/studio': fake(),
  'pages/speedy/index': fake(),
  'pages/searchHouse/index': fake(),
  'pages/dispatch/index': fake(),
} as unknown as typeof pages)

async function openAll(...routes: (keyof typeof pages)[]) {
  for (const route of routes) {
    void openPage(route as 'pages/speedy/index')
    await vi.waitFor(() => expect(stack.at(-1)!.route).toBe(route))
  }
}

it('leads back to the quick operations where they were the start, else past the finished page', async () => {
  await relaunch('pages/studio')
  await openAll('pages/speedy/index', 'pages/searchHouse/index', 'pages/dispatch/index')
  finishQuickOperation(back)
  expect(stack.map(({ route }) => route)).toEqual(['pages/studio', 'pages/speedy/index'])

  back()
  await openAll('pages/searchHouse/index', 'pages/dispatch/index')
  finishQuickOperation(back)
  expect(stack.map(({ route }) => route)).toEqual(['pages/studio', 'pages/searchHouse/index'])
})
