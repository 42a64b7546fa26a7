import { computed, inject, onScopeDispose, shallowRef, type InjectionKey } from 'vue'
import { on, type Events } from './events'
import { DOUBLE_TAP } from './secondTap'
import { closeEntry, topPage, type PageEntry, type PageHook } from './stack'
import { beginWait } from './waiting'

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
/** A way back was asked for, by the browser's own button or otherwise; `true` keeps the page open. */
export const onBack = (fn: (byBrowser: boolean) => boolean) => hook('back', fn)

/**
 * What belongs to a page or to one of its components. Timers and listeners end with the component that started them.
 * Call it in `setup`; what it returns can be used at any time.
 */
export function usePage() {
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

  /** Lets a while pass. What waits for it never goes on when the page is left meanwhile. */
  const pause = (ms: number) => new Promise<void>((resolve) => later(ms, resolve))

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

  /**
   * For an overlay that has faded but closes only after a while. The page below takes the taps meanwhile; the first one
   * closes this one, so that whatever it opens finds that page on top.
   */
  function linger(ms: number, close: () => void) {
    if (gone) return
    entry.lingers.value = true
    later(ms, close)
    addEventListener('pointerdown', close, { capture: true })
    endings.add(() => removeEventListener('pointerdown', close, { capture: true }))
  }

  return {
    route: entry.route,
    style: entry.style,
    /** The page lies on top: the one the user is looking at. */
    active: computed(() => topPage() === entry),
    setTitle: (title: string) => void (entry.title.value = title),
    /** Closes the page without a result; one that has a result raises `done`. */
    closePage: () => closeEntry(entry),
    later,
    pause,
    every,
    listen,
    linger,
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
 * until the page is left (or, where another page lay on it after that, shown again).
 */
export function useSubmitLock<Args extends unknown[]>(submit: (...args: Args) => Promise<boolean | void>) {
  const entry = thisPage()
  const busy = shallowRef(false)
  let phase: 'open' | 'running' | 'done' | 'covered' = 'open'
  function enter(next: typeof phase) {
    phase = next
    busy.value = next !== 'open'
  }
  onHide(() => phase === 'done' && enter('covered'))
  onShow(() => phase === 'covered' && enter('open'))

  const run = async (...args: Args) => {
    if (phase !== 'open') return
    enter('running')
    let done: boolean | void = false
    try {
      done = await submit(...args)
    } finally {
      if (done !== true) enter('open')
      else enter(topPage() === entry ? 'done' : 'covered')
    }
  }
  return Object.assign(run, { busy })
}

/**
 * For operations on many subjects, such as the rooms of a board: a repeat is ignored while the first one is under way. So
 * is the second tap of a double tap, which would undo or repeat what the first one has just done.
 */
export function oncePer<Args extends unknown[]>(
  keyOf: (...args: Args) => string,
  run: (...args: Args) => unknown,
) {
  const underWay = new Set<string>()
  let last = { key: '', time: -Infinity }
  return async (...args: Args) => {
    const key = keyOf(...args)
    const time = performance.now()
    const isSecondTap = key === last.key && time - last.time < DOUBLE_TAP
    last = { key, time }
    if (isSecondTap || underWay.has(key)) return
    underWay.add(key)
    try {
      await run(...args)
    } finally {
      underWay.delete(key)
    }
  }
}

/** Waits for what a tap has asked for; when that takes a while, its page shows the loading sign. */
export const waitFor = <T>(answer: Promise<T>) => answer.finally(beginWait(topPage()))
