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
import type { PageDef, ParamsOfPage, ResultOfPage, WindowStyle } from './table'
import { msg } from './toast'
import { beginWait } from './waiting'

type Table = typeof pages
export type Route = keyof Table
export type ParamsOf<K extends Route> = Table[K] extends PageDef<infer Page> ? ParamsOfPage<Page> : never
export type ResultOf<K extends Route> = Table[K] extends PageDef<infer Page> ? ResultOfPage<Page> : never
/** Parameters may be left out where the page asks for none. */
export type ParamsArg<K extends Route> =
  Record<never, never> extends ParamsOf<K> ? [params?: ParamsOf<K>] : [params: ParamsOf<K>]

export type PageHook = 'show' | 'hide' | 'pullDown' | 'back'

/** Something that lies over a page, inside of it: a dialog, a sheet. A way back closes the uppermost. */
export interface Layer {
  key: number
  close: (result?: unknown) => void
  /** Drawn by the frame; a sheet that stands in a page's own template has none. */
  component?: Component
  props?: object
  /** Lies above the other layers of its page, whenever they were opened. */
  onTop?: boolean
  /** No way back closes it: see `holdApp`. */
  holds?: boolean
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
  /** It has faded, and waits to be closed: see `linger`. */
  lingers: ShallowRef<boolean>
  layers: Layer[]
  hooks: Record<PageHook, Set<(byBrowser: boolean) => unknown>>
  mounted: boolean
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
export function topLayer() {
  const layers = topPage()?.layers ?? []
  return appLayers.at(-1) ?? layers.find((layer) => layer.onTop) ?? layers.at(-1)
}

/** Pages that can be seen: the top one, and those under it as long as overlays lie on them. */
export const visiblePages = computed(() => {
  let first = stack.length - 1
  while (first > 0 && stack[first]!.style.overlay) first--
  return new Set(stack.slice(Math.max(first, 0)))
})

export function installPages(pages: Table) {
  table = pages
}

/** Whether an address from outside may open this page. */
export const isShareable = (route?: string): route is Route =>
  !!route && Object.hasOwn(table, route) && !!table[route as Route].style.shareable

export const runHooks = (entry: PageEntry, hook: PageHook, byBrowser = false) =>
  [...entry.hooks[hook]].map((fn) => fn(byBrowser))

/** The page that was last told that it is shown. */
let shown: PageEntry | undefined

/** Tells the page that was covered and the one that came to light; a new one once it stands in the document. */
export function tellPages() {
  const before = shown
  const top = topPage()
  if (before === top) return
  shown = top?.mounted ? top : undefined
  if (before && alive.includes(before)) runHooks(before, 'hide')
  if (top?.mounted && shown === top) runHooks(top, 'show')
}

function rearrange(change: () => void) {
  change()
  tellPages()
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

/** The page that was asked for is long in coming. */
export const awaited = shallowRef(false)
/** The app was to start again from a page that didn't come: all that the user can do is this other try. */
export const stranded = shallowRef<() => void>()
const GIVE_UP = 15_000
/** Ends the wait for the page that was asked for last. */
let callOff: (why: 'overtaken' | 'left') => void = () => {}
/** A change of the lowest page that is under way; nothing opens before it is done. */
let newRoot: Promise<void> = Promise.resolve()
/** How often the user has left a page: what that page was about to open stays away. */
let departures = 0

/** A page's code, or why it didn't come. Whoever goes somewhere calls off where they were going before. */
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

/** Fetches the code of pages that may be opened soon, one by one while the phone is idle. It ends quietly where one fails. */
export async function fetchAhead(routes: Route[]) {
  try {
    for (const route of new Set(routes)) await idle().then((table[route] as PageDef).load)
  } catch {
    // Whoever opens the page asks for it anew, and is told.
  }
}

/** A page that is ready to be shown. Nothing comes back when the user has gone elsewhere meanwhile, or when it can't be had. */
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
    lingers: shallowRef(false),
    layers: shallowReactive([]),
    hooks: { show: new Set(), hide: new Set(), pullDown: new Set(), back: new Set() },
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

/** Closes everything and starts again from one page. */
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

/** Shows a page of the tab bar as it was left; every page that isn't one closes. */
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

/** Closes the upper `count` pages; the lowest one always stays. */
export function back(count = 1) {
  rearrange(() => {
    for (const entry of stack.slice(Math.max(1, stack.length - count)).reverse()) discard(entry)
  })
}

/**
 * Closes this page, wherever it lies, and hands its result to the page that opened it. That one acts on a result before
 * it is told that it is shown: where it passes the result on and closes too, it is never told, and loads nothing.
 */
export function closeEntry(entry: PageEntry, result?: unknown) {
  if (stack[0] === entry || !alive.includes(entry)) return
  discard(entry, result)
  if (result === undefined) tellPages()
  else setTimeout(tellPages)
}

/**
 * The header's arrow, the phone's back key and the browser's back button: closes the pop-up that is open, else calls off
 * the page that is awaited, else asks the present one, else leaves it. False when there is nothing to go back to.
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
