import {
  computed,
  markRaw,
  shallowReactive,
  shallowRef,
  type Component,
  type ShallowRef,
  type VNode,
} from 'vue'
import type { pages } from '../pages'
import type { PageDef, WindowStyle } from './table'
import { msg } from './toast'

type Table = typeof pages
export type Route = keyof Table
export type ParamsOf<K extends Route> = Table[K] extends PageDef<infer P, infer _R> ? P : never
export type ResultOf<K extends Route> = Table[K] extends PageDef<infer _P, infer R> ? R : never
/** Parameters may be left out where the page asks for none. */
export type ParamsArg<K extends Route> =
  Record<never, never> extends ParamsOf<K> ? [params?: ParamsOf<K>] : [params: ParamsOf<K>]

export type PageHook = 'show' | 'hide' | 'pullDown' | 'reachBottom' | 'back'

/** Something that lies over a page, inside of it: a dialog, a sheet. A way back closes the uppermost. */
export interface Layer {
  key: number
  close: (result?: unknown) => void
  /** Drawn by the frame; a sheet that stands in a page's own template has none. */
  component?: Component
  props?: object
}

/** An open page. */
export interface PageEntry {
  key: number
  route: Route
  params: object
  style: WindowStyle
  component: Component
  /** Its own title, where it changes the one of the table. */
  title: ShallowRef<string | undefined>
  layers: Layer[]
  hooks: Record<PageHook, Set<(byBrowser: boolean) => unknown>>
  mounted: boolean
  scroller?: HTMLElement
  settle: (result?: unknown) => void
}

let table: Table
let nextKey = 1
export const newKey = () => nextKey++

/** All living pages in the order of their creation: a node that moves in the document loses its scroll position. */
export const alive = shallowReactive<PageEntry[]>([])
/** The open pages, bottom first. A tab page that isn't shown lives on outside of it. */
export const stack = shallowReactive<PageEntry[]>([])

/** Dialogs of the app itself: they outlive the page that happens to be open. */
export const appLayers = shallowReactive<Layer[]>([])

/** Keys go to the dialog that has just opened, not to the page behind it. */
export function takeFocus({ el }: VNode) {
  const layer = el as HTMLElement
  layer.tabIndex = -1
  layer.focus({ preventScroll: true })
}

export const topPage = () => stack.at(-1)
/** What the next way back closes before any page. */
export const topLayer = () => appLayers.at(-1) ?? topPage()?.layers.at(-1)

/** Pages that can be seen: the top one, and those under it as long as overlays lie on them. */
export const visiblePages = computed(() => {
  let first = stack.length - 1
  while (first > 0 && stack[first]!.style.overlay) first--
  return new Set(stack.slice(Math.max(first, 0)))
})

export function installPages(pages: Table) {
  table = pages
}

export const runHooks = (entry: PageEntry, hook: PageHook, byBrowser = false) =>
  [...entry.hooks[hook]].map((fn) => fn(byBrowser))

/** Changes the stack, then tells the page that was covered and the one that came to light. */
function rearrange(change: () => void) {
  const before = topPage()
  change()
  const after = topPage()
  if (before === after) return
  if (before && alive.includes(before)) runHooks(before, 'hide')
  // A new page is told once it stands in the document.
  if (after?.mounted) runHooks(after, 'show')
}

function discard(entry: PageEntry, result?: unknown) {
  const at = alive.indexOf(entry)
  if (at < 0) return
  alive.splice(at, 1)
  const place = stack.indexOf(entry)
  if (place >= 0) stack.splice(place, 1)
  for (const layer of [...entry.layers]) layer.close()
  entry.settle(result)
}

let navigation = 0
/** The page that was asked for is long in coming. */
export const awaited = shallowRef(false)
const SLOW = 300
let slow: ReturnType<typeof setTimeout> | undefined
function stopWaiting() {
  clearTimeout(slow)
  awaited.value = false
}
/** Whoever goes somewhere calls off where they were going before. */
function turn() {
  stopWaiting()
  return ++navigation
}
/** A change of the lowest page that is under way; nothing opens before it is done. */
let newRoot: Promise<void> = Promise.resolve()
/** How often the user has left a page: what that page was about to open stays away. */
let departures = 0

/** Loads a page's code. Nothing comes back when the user has gone elsewhere meanwhile, or when it can't be had. */
async function create(
  route: Route,
  params: object,
  settle: (result?: unknown) => void,
): Promise<PageEntry | undefined> {
  const mine = turn()
  const def: PageDef<never, unknown> = table[route]
  const loaded = await def.load().catch((error: unknown) => console.error(`page ${route}:`, error))
  if (mine !== navigation) return undefined
  stopWaiting()
  if (!loaded) {
    msg('页面加载失败')
    return undefined
  }
  return {
    key: newKey(),
    route,
    params,
    style: def.style,
    component: markRaw(loaded.default),
    title: shallowRef(),
    layers: shallowReactive([]),
    hooks: { show: new Set(), hide: new Set(), pullDown: new Set(), reachBottom: new Set(), back: new Set() },
    mounted: false,
    settle,
  }
}

/** Opens a page over the present one; answers with its result, or with nothing when it was left without one. */
export function openPage<K extends Route>(
  route: K,
  ...[params]: ParamsArg<K>
): Promise<ResultOf<K> | undefined> {
  const before = departures
  return new Promise((resolve) => {
    void newRoot
      .then(() => {
        const entry = create(route, params ?? {}, (result) => resolve(result as ResultOf<K>))
        slow = setTimeout(() => (awaited.value = true), SLOW)
        return entry
      })
      .then((entry) => {
        if (!entry || before !== departures) return resolve(undefined)
        rearrange(() => {
          alive.push(entry)
          stack.push(entry)
        })
      })
  })
}

/** Puts a page in the place of the present one. */
export async function replacePage<K extends Route>(route: K, ...[params]: ParamsArg<K>) {
  const leaving = topPage()
  const entry = await create(route, params ?? {}, () => {})
  if (!entry) return
  rearrange(() => {
    alive.push(entry)
    stack.push(entry)
    if (leaving) discard(leaving)
  })
}

/** Closes everything and starts again from one page. */
export const relaunch = <K extends Route>(route: K, ...[params]: ParamsArg<K>) =>
  (newRoot = create(route, params ?? {}, () => {}).then((entry) => {
    if (!entry) return
    rearrange(() => {
      const old = [...alive]
      alive.push(entry)
      stack.push(entry)
      old.forEach((page) => discard(page))
    })
  }))

/** Shows a page of the tab bar as it was left; every page that isn't one closes. */
export const switchTab = (route: Route) => (newRoot = toTab(route))

async function toTab(route: Route) {
  const parked = alive.find((entry) => entry.route === route && entry.style.tab)
  if (parked) turn()
  const entry = parked ?? (await create(route, {}, () => {}))
  if (!entry) return
  rearrange(() => {
    const old = [...stack]
    stack.splice(0)
    if (!alive.includes(entry)) alive.push(entry)
    stack.push(entry)
    old.filter((page) => page !== entry && !page.style.tab).forEach((page) => discard(page))
  })
}

/** Closes the upper `count` pages; the lowest one always stays. */
export function back(count = 1) {
  rearrange(() => {
    for (const entry of stack.slice(Math.max(1, stack.length - count)).reverse()) discard(entry)
  })
}

/** Closes this page, wherever it lies, and hands its result to the page that opened it. */
export function closeEntry(entry: PageEntry, result?: unknown) {
  if (stack[0] === entry || !alive.includes(entry)) return
  rearrange(() => discard(entry, result))
}

/**
 * The header's arrow, the phone's back key and the browser's back button: closes the pop-up that is open, else calls off
 * the page that is awaited, else asks the present one, else leaves it. False when there is nothing to go back to.
 */
export function requestBack(byBrowser = false): boolean {
  const layer = topLayer()
  const entry = topPage()
  if (layer) layer.close()
  else if (awaited.value) turn()
  else if (!entry) return false
  else if (!runHooks(entry, 'back', byBrowser).includes(true)) {
    if (stack.length < 2) return false
    departures++
    back()
  }
  return true
}
