import { beforeEach, expect, it, vi } from 'vitest'
import type { pages } from '../pages'
import { routeToURL, urlToObj } from './address'
import {
  alive,
  awaited,
  back,
  closeEntry,
  installPages,
  openPage,
  relaunch,
  requestBack,
  stack,
  stranded,
  tellPages,
  switchTab,
  type Route,
} from './stack'
import { page, type WindowStyle } from './table'

/** Routes whose code loads only when the test says so. */
const arrivals = new Map<string, () => void>()
const slow = new Set<string>()
const fake = (style: WindowStyle, route: string) =>
  page(
    () =>
      slow.has(route)
        ? new Promise<{ default: object }>((ok) => arrivals.set(route, () => ok({ default: {} })))
        : Promise.resolve({ default: {} }),
    style,
  )

const [home, other, list, detail] = [
  'pages/studio',
  'pages/data/index',
  'pages/mine/changeStore',
  'pages/common/tipsPage',
] as const
installPages({
  [home]: fake({ tab: true }, home),
  [other]: fake({ tab: true }, other),
  [list]: fake({}, list),
  [detail]: fake({ overlay: true }, detail),
} as unknown as typeof pages)

const open = (route: Route) => openPage(route as 'pages/mine/changeStore')
const routes = () => stack.map((entry) => entry.route)
const settled = () => new Promise((resolve) => setTimeout(resolve))

beforeEach(async () => {
  slow.clear()
  await relaunch(home)
})

it('hands a result to the page that opened it, also when the same page lies there twice', async () => {
  const first = open(list)
  await settled()
  const second = open(list)
  await settled()
  closeEntry(stack[2]!, 'second')
  expect(await second).toBe('second')
  back()
  expect(await first).toBeUndefined()
  back()
  expect(routes()).toEqual([home])
})

it('opens the page that was asked for last', async () => {
  slow.add(list)
  const overtaken = open(list)
  void open(detail)
  await settled()
  arrivals.get(list)!()
  expect(await overtaken).toBeUndefined()
  expect(routes()).toEqual([home, detail])
})

it('opens nothing for a page that the user has left meanwhile', async () => {
  void open(list)
  await settled()
  slow.add(detail)
  const late = open(detail)
  await settled()
  requestBack()
  arrivals.get(detail)!()
  expect(await late).toBeUndefined()
  expect(routes()).toEqual([home])
})

it('closes its own page from below, and nothing once it is gone', async () => {
  void open(list)
  await settled()
  const own = stack[1]!
  void open(detail)
  await settled()
  closeEntry(own)
  closeEntry(own)
  expect(routes()).toEqual([home, detail])
})

it('keeps tab pages alive and closes the others', async () => {
  const tab = stack[0]!
  void open(list)
  await settled()
  await switchTab(other)
  expect(routes()).toEqual([other])
  expect(alive).toHaveLength(2)
  const shown = vi.fn()
  tab.mounted = true
  tab.hooks.show.add(shown)
  await switchTab(home)
  expect(stack[0]).toBe(tab)
  expect(shown).toHaveBeenCalledOnce()
})

it('goes back through dialogs, then the page itself, then the pages', async () => {
  void open(list)
  await settled()
  const entry = stack[1]!
  const close = vi.fn(() => entry.layers.pop())
  entry.layers.push({ key: 1, close })
  expect(requestBack()).toBe(true)
  expect(close).toHaveBeenCalledOnce()
  const stay = () => true
  entry.hooks.back.add(stay)
  requestBack()
  expect(routes()).toEqual([home, list])
  entry.hooks.back.delete(stay)
  requestBack()
  expect(routes()).toEqual([home])
  expect(requestBack()).toBe(false)
})

it('writes and reads addresses whatever the values hold', () => {
  const params = { name: 'a&b=c?#%', storeId: 7 }
  expect(decodeURIComponent(routeToURL('pages/studio'))).toBe('/pages/studio')
  expect(urlToObj(routeToURL('pages/studio', params))).toEqual({
    path: 'pages/studio',
    query: { ...params, storeId: '7' },
  })
})

it('calls off a page that is long in coming', async () => {
  vi.useFakeTimers()
  slow.add(list)
  const result = open(list)
  await vi.advanceTimersByTimeAsync(300)
  expect(awaited.value).toBe(true)
  expect(requestBack()).toBe(true)
  expect(awaited.value).toBe(false)
  arrivals.get(list)!()
  expect(await result).toBeUndefined()
  expect(routes()).toEqual([home])

  // Once another page has opened, the late one isn't awaited either.
  void open(list)
  void open(detail)
  await vi.advanceTimersByTimeAsync(300)
  expect([awaited.value, ...routes()]).toEqual([false, home, detail])
  vi.useRealTimers()
})

it('never shows a page that only passes a result on', async () => {
  const answer = open(list)
  await settled()
  const middle = stack[1]!
  middle.mounted = true
  tellPages()
  void open(detail).then((result) => closeEntry(middle, result))
  await settled()
  const shown = vi.fn()
  middle.hooks.show.add(shown)
  closeEntry(stack[2]!, 'paid')
  expect(await answer).toBe('paid')
  await settled()
  expect(routes()).toEqual([home])
  expect(shown).not.toHaveBeenCalled()
})

it('goes on when the code of a tab never comes, and offers another try when that of the lowest page fails', async () => {
  vi.useFakeTimers()
  slow.add(other)
  void switchTab(other)
  await vi.advanceTimersByTimeAsync(300)
  expect(awaited.value).toBe(true)
  requestBack()
  void open(list)
  await vi.advanceTimersByTimeAsync(0)
  expect([stranded.value, ...routes()]).toEqual([undefined, home, list])

  void relaunch(other)
  await vi.advanceTimersByTimeAsync(15_000)
  expect(awaited.value).toBe(false)
  slow.clear()
  stranded.value!()
  await vi.advanceTimersByTimeAsync(0)
  expect([stranded.value, ...routes()]).toEqual([undefined, other])
  vi.useRealTimers()
})
