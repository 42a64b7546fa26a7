import { computed, markRaw, shallowReactive, shallowRef, type Component, type ShallowRef } from 'vue'
import type { pages } from '../pages'
import type { PageDef, ParamsOfComponent, ResultOfComponent, WindowStyle } from './table'
import { msg } from './toast'
import { beginWait } from './waiting'

type Table = typeof pages
export type Route = keyof Table
export type ParamsOf<K extends Route> = Table[K] extends PageDef<infer Page> ? ParamsOfComponent<Page> : never
export type ResultOf<K extends Route> = Table[K] extends PageDef<infer Page> ? ResultOfComponent<Page> : never
/** The parameters may be left out if the page requires none. */
export type ParamsArg<K extends Route> =
  Record<never, never> extends ParamsOf<K> ? [params?: ParamsOf<K>] : [params: ParamsOf<K>]

export type PageHook = 'show' | 'hide' | 'pullDown' | 'back'

/** A dialog or a sheet that lies over a page. The back button closes the uppermost one. */
export interface Layer {
  key: number
  close: (result?: unknown) => void
  /** Drawn by the frame. A sheet that stands in a page's own template has none. */
  component?: Component
  props?: object
  /** Lies above the other layers of its page, even above later ones. */
  onTop?: boolean
  /** The back button doesn't close it: see `holdApp`. */
  holds?: boolean
}

/** An open page. */
export interface PageEntry {
  key: number
  route: Route
  params: object
  style: WindowStyle
  component: Component
  /** Replaces the title of the page table, once the page has set one. */
  title: ShallowRef<string | undefined>
  /** An overlay that fades out. */
  leaving: ShallowRef<boolean>
  /** It has faded out and is about to close: see `linger`. */
  lingers: ShallowRef<boolean>
  layers: Layer[]
  hooks: Record<PageHook, Set<(flag: boolean) => unknown>>
  mounted: boolean
  settle: (result?: unknown) => void
}

let table: Table
let nextKey = 1
export const newKey = () => nextKey++

/**
 * All living pages in the order of their creation, which never changes: an element that is moved in the document
 * loses its scroll position.
 */
export const alive = shallowReactive<PageEntry[]>([])
/** The open pages, lowest first. A tab page that isn't shown is missing here, but stays in `alive`. */
export const stack = shallowReactive<PageEntry[]>([])

/** Dialogs over the app itself: they stay open when the page below changes. */
export const appLayers = shallowReactive<Layer[]>([])

export const topPage = () => stack.at(-1)
/** The dialog or sheet that the back button closes next, before any page. */
export function topLayer() {
  const layers = topPage()?.layers ?? []
  return appLayers.at(-1) ?? layers.find((layer) => layer.onTop) ?? layers.at(-1)
}

/** The pages that can be seen: the uppermost, and those below it as long as only overlays cover them. */
export const visiblePages = computed(() => {
  let first = stack.length - 1
  while (first > 0 && stack[first]!.style.overlay) first--
  return new Set(stack.slice(Math.max(first, 0)))
})

export function installPages(pages: Table) {
  table = pages
}

/** True if a link from outside may open this page. */
export const isShareable = (route?: string): route is Route =>
  !!route && Object.hasOwn(table, route) && !!table[route as Route].style.shareable

/** `flag` is the parameter of `onBack` and `onShow`. */
export const runHooks = (entry: PageEntry, hook: PageHook, flag = false) =>
  [...entry.hooks[hook]].map((fn) => fn(flag))

/** Pages that show something old, as after a sleep. Each loads anew when it is on top. */
const outdated = new Set<PageEntry>()
/** For when the user has acted on something that is no longer true: this page loads anew, and so do those below it. */
export function showAnew() {
  for (const page of alive) outdated.add(page)
  const top = topPage()
  if (top?.mounted) runHooks(top, 'show', outdated.delete(top))
}

/** The page whose `show` hooks ran last. */
let shown: PageEntry | undefined

/**
 * Runs the `hide` hooks of the page that was covered and the `show` hooks of the one now on top. A new page's hooks
 * run only once it is mounted.
 */
export function tellPages() {
  const before = shown
  const top = topPage()
  if (before === top) return
  shown = top?.mounted ? top : undefined
  if (before && alive.includes(before)) runHooks(before, 'hide')
  if (top?.mounted && shown === top) runHooks(top, 'show', outdated.delete(top))
}

function rearrange(change: () => void) {
  change()
  tellPages()
}

function discard(entry: PageEntry, result?: unknown) {
  const at = alive.indexOf(entry)
  if (at < 0) return
  alive.splice(at, 1)
  outdated.delete(entry)
  const place = stack.indexOf(entry)
  if (place >= 0) stack.splice(place, 1)
  for (const layer of [...entry.layers]) layer.close()
  entry.settle(result)
}

/** True while the code of the page that the user opened is slow to load. */
export const awaited = shallowRef(false)
/** Set when `relaunch` couldn't load its page. There is no other page to show, so a dialog offers this second try. */
export const stranded = shallowRef<() => void>()
const GIVE_UP = 15_000
/** Ends the wait for the page that is loading. */
let callOff: (why: 'overtaken' | 'left') => void = () => {}
/** Settles when the lowest page has been replaced; no page opens before that. */
let newRoot: Promise<void> = Promise.resolve()
/** How often the user has gone back. If it changes while a page loads, that page doesn't open any more. */
let departures = 0

/** Loads a page's code, or says why there is none. Opening a page cancels the one that was still loading. */
function codeOf(route: Route) {
  callOff('overtaken')
  stranded.value = undefined
  return new Promise<Component | 'overtaken' | 'left' | 'failed'>((resolve) => {
    const endWait = beginWait(undefined, () => (awaited.value = true))
    const timer = setTimeout(() => end('failed'), GIVE_UP)
    function end(outcome: Parameters<typeof resolve>[0]) {
      if (callOff !== end) return
      callOff = () => {}
      endWait()
      clearTimeout(timer)
      awaited.value = false
      resolve(outcome)
    }
    callOff = end
    const { load } = table[route] as PageDef
    load().then(
      (loaded) => end(loaded.default),
      (error: unknown) => {
        console.error(`page ${route}:`, error)
        end('failed')
      },
    )
  })
}

const idle = () => new Promise((go) => (globalThis.requestIdleCallback ?? setTimeout)(go))

/**
 * Loads the code of pages that the user may open soon, one by one while the phone is idle. Stops at the first
 * failure.
 */
export async function fetchAhead(routes: Route[]) {
  try {
    for (const route of new Set(routes)) await idle().then((table[route] as PageDef).load)
  } catch {
    // Opening the page loads it again, and tells the user if that fails.
  }
}

/** Loads a page. Returns `undefined` if the user has gone elsewhere meanwhile, or if its code can't be loaded. */
async function create(route: Route, params: object, settle: PageEntry['settle'] = () => {}) {
  const code = await codeOf(route)
  if (code === 'failed') msg('页面加载失败')
  return typeof code === 'string' ? undefined : entryOf(route, code, params, settle)
}

function entryOf(route: Route, code: Component, params: object, settle: PageEntry['settle']): PageEntry {
  return {
    key: newKey(),
    route,
    params,
    style: table[route].style,
    component: markRaw(code),
    title: shallowRef(),
    leaving: shallowRef(false),
    lingers: shallowRef(false),
    layers: shallowReactive([]),
    hooks: { show: new Set(), hide: new Set(), pullDown: new Set(), back: new Set() },
    mounted: false,
    settle,
  }
}

/** Opens a page over the present one. Resolves with its result, or with `undefined` if the user left it without one. */
export function openPage<K extends Route>(
  route: K,
  ...[params]: ParamsArg<K>
): Promise<ResultOf<K> | undefined> {
  const before = departures
  return new Promise((resolve) => {
    void newRoot
      .then(() => create(route, params ?? {}, (result) => resolve(result as ResultOf<K>)))
      .then((entry) => {
        if (!entry || before !== departures) return resolve(undefined)
        rearrange(() => {
          alive.push(entry)
          stack.push(entry)
        })
      })
  })
}

/** Closes all pages and starts again with this one. */
export const relaunch = <K extends Route>(route: K, ...[params]: ParamsArg<K>) =>
  (newRoot = startFrom(route, params ?? {}))

async function startFrom(route: Route, params: object): Promise<void> {
  const code = await codeOf(route)
  if (code === 'overtaken') return
  if (typeof code === 'string') {
    await new Promise<void>((tryAgain) => (stranded.value = tryAgain))
    return startFrom(route, params)
  }
  const entry = entryOf(route, code, params, () => {})
  rearrange(() => {
    const old = [...alive]
    alive.push(entry)
    stack.push(entry)
    old.forEach((page) => discard(page))
  })
}

/** Shows a tab page as the user left it. Closes every page that isn't a tab page. */
export const switchTab = (route: Route) => (newRoot = toTab(route))

async function toTab(route: Route) {
  const parked = alive.find((entry) => entry.route === route && entry.style.tab)
  if (parked) callOff('overtaken')
  const entry = parked ?? (await create(route, {}))
  if (!entry) return
  rearrange(() => {
    const old = [...stack]
    stack.splice(0)
    if (!alive.includes(entry)) alive.push(entry)
    stack.push(entry)
    old.filter((page) => page !== entry && !page.style.tab).forEach((page) => discard(page))
  })
}

/** Closes the upper `count` pages, but never the lowest one. */
export function back(count = 1) {
  rearrange(() => {
    for (const entry of stack.slice(Math.max(1, stack.length - count)).reverse()) discard(entry)
  })
}

/**
 * Closes this page, wherever it lies in the stack, and hands its result to the page that opened it. That page gets
 * the result before its `show` hooks run: if it passes the result on and closes too, they never run and nothing is
 * loaded.
 */
export function closeEntry(entry: PageEntry, result?: unknown) {
  if (stack[0] === entry || !alive.includes(entry)) return
  discard(entry, result)
  if (result === undefined) tellPages()
  else setTimeout(tellPages)
}

/**
 * Does what the user expects of the header's arrow, the phone's back key and the browser's back button: closes the
 * open dialog; or cancels the page that is loading; or lets the present page decide (`onBack`); or leaves it. Returns
 * false if there is nothing to go back to.
 */
export function requestBack(byBrowser = false): boolean {
  const layer = topLayer()
  const entry = topPage()
  if (layer) layer.close()
  else if (awaited.value) callOff('left')
  else if (!entry) return false
  else if (!runHooks(entry, 'back', byBrowser).includes(true)) {
    if (stack.length < 2) return false
    departures++
    back()
  }
  return true
}
