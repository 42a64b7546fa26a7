import { computed, inject, onScopeDispose, shallowRef, type InjectionKey } from 'vue'
import { on, type Events } from './events'
import { DOUBLE_TAP } from './secondTap'
import { closeEntry, topPage, type PageEntry, type PageHook } from './stack'
import { beginWait } from './waiting'

export const pageKey: InjectionKey<PageEntry> = Symbol('page')

/** The page that the current component belongs to. */
export function thisPage(): PageEntry {
  const entry = inject(pageKey)
  if (!entry) throw new Error('only within the setup of a page or one of its components')
  return entry
}

function hook(name: PageHook, fn: (flag: boolean) => unknown) {
  const { hooks } = thisPage()
  hooks[name].add(fn)
  onScopeDispose(() => hooks[name].delete(fn))
}

/**
 * Runs each time the page becomes visible, the first time included. A component that is created later waits for the
 * next time. `woken` tells that what the page shows may be out of date: the app was out of sight for a while (see
 * `showAfterSleep`), or the user has acted on something that has changed (see `showAnew`).
 */
export const onShow = (fn: (woken: boolean) => void) => hook('show', fn)
/** Runs when another page opens over this one, or another tab is chosen. */
export const onHide = (fn: () => void) => hook('hide', fn)
/**
 * Runs when the user pulls the page down, but only if the page's entry in `app/pages.ts` has `pullDown: true`. The
 * indicator stays until the returned promise has settled.
 */
export const onPullDown = (fn: () => unknown) => hook('pullDown', fn)
/**
 * Runs when the user wants to leave the page; `byBrowser` tells the browser's back button from the others. Return
 * `true` to stay.
 */
export const onBack = (fn: (byBrowser: boolean) => boolean) => hook('back', fn)

/**
 * Tools for a page or one of its components. Timers and listeners end with the component that started them. Call it
 * in `setup`; what it returns can be used at any time.
 */
export function usePage() {
  const entry = thisPage()
  const endings = new Set<() => void>()
  let gone = false
  onScopeDispose(() => {
    gone = true
    for (const end of endings) end()
  })

  /** Runs `fn` once after `ms`. Returns a function that cancels it. */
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

  /** Resolves after `ms`, but never if the page is left before: the code behind it then doesn't run. */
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
   * For an overlay that has faded out but closes only after `ms`. Until then the page below takes the taps; the first
   * one closes the overlay, so that whatever the tap opens finds the right page on top.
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
    /** True while this page is the uppermost one. */
    active: computed(() => topPage() === entry),
    /** An overlay sets it when it fades out. */
    leaving: entry.leaving,
    setTitle: (title: string) => void (entry.title.value = title),
    /** Closes the page without a result. A page that has one emits `done`. */
    closePage: () => closeEntry(entry),
    later,
    pause,
    every,
    listen,
    linger,
  }
}

/** Only the latest call gets to `apply`: a reply that a newer request has overtaken is dropped. */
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
 * Guards a submit against repeated taps: they are ignored until it has ended. If it returned `true`, the work is done
 * and it stays locked until the page is left, or until the page is shown again after another one lay on it.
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
 * Guards an operation on one of many things, such as the rooms of a board. A repeat for the same thing is ignored
 * while the first is running. So is the second tap of a double tap, which would undo or repeat what the first has
 * just done.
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

/** Waits for the request behind a tap; if that takes long, the page shows the loading sign. */
export const waitFor = <T>(answer: Promise<T>) => answer.finally(beginWait(topPage()))
