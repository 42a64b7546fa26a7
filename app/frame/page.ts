import { computed, inject, onScopeDispose, shallowRef, type InjectionKey } from 'vue'
import { on, type Events } from './events'
import { closeEntry, topPage, type PageEntry, type PageHook } from './stack'

export const pageKey: InjectionKey<PageEntry> = Symbol('page')

/** The page that a component belongs to. */
export function thisPage(): PageEntry {
  const entry = inject(pageKey)
  if (!entry) throw new Error('only within the setup of a page or one of its components')
  return entry
}

function hook(name: PageHook, fn: (byBrowser: boolean) => unknown) {
  const { hooks } = thisPage()
  hooks[name].add(fn)
  onScopeDispose(() => hooks[name].delete(fn))
}

/** Each time the page comes to light, the first time included. A component that is born later waits for the next time. */
export const onShow = (fn: () => void) => hook('show', fn)
/** Another page was opened over this one, or another tab chosen. */
export const onHide = (fn: () => void) => hook('hide', fn)
/** The page was pulled down; its indicator stays until the promise is done. */
export const onPullDown = (fn: () => unknown) => hook('pullDown', fn)
export const onReachBottom = (fn: () => void) => hook('reachBottom', fn)
/** A way back was asked for, by the browser's own button or otherwise; `true` keeps the page open. */
export const onBack = (fn: (byBrowser: boolean) => boolean) => hook('back', fn)

/**
 * What belongs to a page or to one of its components. Timers and listeners end with the component that started them.
 * Call it in `setup`; what it returns can be used at any time.
 */
export function usePage<Result = unknown>() {
  const entry = thisPage()
  const endings = new Set<() => void>()
  let gone = false
  onScopeDispose(() => {
    gone = true
    for (const end of endings) end()
  })

  /** Runs once, after a while. Returns its cancellation. */
  function later(ms: number, fn: () => void) {
    if (gone) return () => {}
    const id = setTimeout(() => {
      endings.delete(cancel)
      fn()
    }, ms)
    const cancel = () => {
      clearTimeout(id)
      endings.delete(cancel)
    }
    endings.add(cancel)
    return cancel
  }

  function every(ms: number, fn: () => void) {
    if (gone) return () => {}
    const id = setInterval(fn, ms)
    const cancel = () => {
      clearInterval(id)
      endings.delete(cancel)
    }
    endings.add(cancel)
    return cancel
  }

  function listen<K extends keyof Events>(event: K, fn: (value: Events[K]) => void) {
    if (!gone) endings.add(on(event, fn))
  }

  return {
    route: entry.route,
    /** The page lies on top: the one the user is looking at. */
    active: computed(() => topPage() === entry),
    /** The page is shown, and shorter than the screen. */
    hasRoom: () =>
      !!entry.scroller?.clientHeight && entry.scroller.scrollHeight <= entry.scroller.clientHeight,
    setTitle: (title: string) => void (entry.title.value = title),
    closePage: (result?: Result) => closeEntry(entry, result),
    later,
    every,
    listen,
  }
}

/** Drops a reply that a newer request has overtaken: only the latest call gets to `apply`. */
export function latest<Args extends unknown[], T>(
  load: (...args: Args) => Promise<T>,
  apply: (value: T, ...args: Args) => void,
) {
  let newest = 0
  return async (...args: Args) => {
    const mine = ++newest
    const value = await load(...args)
    if (mine === newest) apply(value, ...args)
  }
}

/**
 * A submit that ignores taps until its reply is there. When it answers `true` the work is done, and it stays closed
 * until the page is left (or, where another page was opened, shown again).
 */
export function once<Args extends unknown[]>(submit: (...args: Args) => Promise<boolean | void>) {
  const busy = shallowRef(false)
  onShow(() => (busy.value = false))
  const run = async (...args: Args) => {
    if (busy.value) return
    busy.value = true
    let done: boolean | void = false
    try {
      done = await submit(...args)
    } finally {
      if (done !== true) busy.value = false
    }
  }
  return Object.assign(run, { busy })
}
