import type { Page } from '@playwright/test'
import type { people } from '../../backend/seed/people'
import type { Route } from '../../app/frame'
import { pages } from '../../app/pages'

/** The functions that the build for tests makes available on `window`. */
type App = Record<'openPage' | 'switchTab', (route: string, params?: object) => unknown>

/** The user's first page, on which a phone rests between two measurements. `ready` appears when it is loaded. */
interface Home {
  who: keyof typeof people
  route: Route
  ready: string
  /** The text of its tab in the tab bar. */
  tab: string
}
export const staffHome: Home = { who: 'all', route: 'pages/studio', ready: '.operation-tile', tab: '首页' }
const ownersHome: Home = { who: 'owner', route: 'pages/initPage', ready: '.z-tabbar', tab: '我的' }

/** Some pages are for owners; all others are opened as staff. */
export const homeOf = (route: Route) =>
  /^pages\/(index|report|store|mine|todo|mrwPage\/.*)$/.test(route) ? ownersHome : staffHome

/** Waits until the phone is idle: no request and no long task for a while, and no list loading. */
export const atRest = (page: Page, quiet = 300) =>
  page.evaluate(async (quiet) => {
    let last = performance.now()
    const requests = new PerformanceObserver(() => (last = performance.now()))
    requests.observe({ entryTypes: ['resource', 'longtask'] })
    while (
      performance.now() - last < quiet ||
      document.querySelector('.page-shell:not([inert]) [aria-busy=true]')
    )
      await new Promise((on) => setTimeout(on, 50))
    requests.disconnect()
  }, quiet)

/**
 * Taps a button that opens this page. Returns the milliseconds from lifting the finger to the end of the first frame
 * that shows something of the page (`first picture`), and of the first one in which no list is loading (`filled`).
 */
export async function tapOpen(page: Page, route: Route, params?: object) {
  const way = pages[route].style.tab ? 'switchTab' : 'openPage'
  const watch = await page.evaluateHandle(watchOpening, { route, way, params } as const)
  // A tap within 350 ms of the last one would count as the second of a double tap and be ignored.
  await page.waitForTimeout(400)
  await page.touchscreen.tap(5, 5)
  const times = await watch.evaluate(({ times }) => times)
  await watch.dispose()
  return times
}

/** Runs in the browser's page. */
function watchOpening({ route, way, params }: { route: string; way: keyof App; params?: object }) {
  const GIVE_UP = 5000

  const hasWords = ({ childNodes }: Element) =>
    [...childNodes].some((node) => node instanceof Text && node.data.trim())
  /**
   * True for visible text, fields and iframes. The header and a loading sign don't count: with these alone, a page is
   * still blank.
   */
  const isSeen = (element: Element) =>
    (element.matches('input, textarea, iframe') || hasWords(element)) &&
    !element.closest('.page-header, .van-loading, .van-pull-refresh__head, .z-tabbar') &&
    element.checkVisibility({ opacityProperty: true, visibilityProperty: true }) &&
    element.getBoundingClientRect().top < innerHeight

  async function frameWhere(holds: (shell: Element) => boolean, tapped: number) {
    while (performance.now() - tapped < GIVE_UP) {
      await new Promise(requestAnimationFrame)
      const shell = document.querySelector(`.page-shell[data-route="${route}"]:not([inert])`)
      if (!shell || !holds(shell)) continue
      // A message that is sent within a frame arrives after that frame has been drawn.
      const { port1, port2 } = new MessageChannel()
      port1.postMessage('')
      await new Promise((drawn) => (port2.onmessage = drawn))
      return performance.now() - tapped
    }
    return Infinity
  }

  const button = document.body.appendChild(document.createElement('button'))
  button.style.cssText = 'position: fixed; top: 0; left: 0; width: 10px; height: 10px; z-index: 9999'
  const times = new Promise<Event>((tapped) => (button.onclick = tapped)).then(async ({ timeStamp }) => {
    button.remove()
    void (window as unknown as App)[way](route, params)
    const hasPicture = (shell: Element) => [...shell.querySelectorAll('*')].some(isSeen)
    const [picture = NaN, filled = NaN] = await Promise.all([
      frameWhere(hasPicture, timeStamp),
      frameWhere((shell) => !shell.querySelector('[aria-busy=true]') && hasPicture(shell), timeStamp),
    ])
    return { 'first picture': picture, filled }
  })
  return { times }
}

/** Returns to the first page the way a user would. */
export async function leave(page: Page, { route, tab }: Home = staffHome) {
  const home = page.locator(`.page-shell[data-route="${route}"]:not([inert])`)
  const inTabBar = page.locator('.page-shell:not([inert]) .z-tabbar').getByText(tab)
  while (!(await home.count())) {
    if (await inTabBar.count()) await inTabBar.tap()
    else await page.goBack()
    await atRest(page, 100)
  }
}

/**
 * Taps the back arrow of the open page. Returns the milliseconds until the end of the first frame that shows the page
 * below, which must have finished loading.
 */
export async function tapBack(page: Page, to: Route) {
  // A tap within 350 ms of the last one would count as the second of a double tap and be ignored.
  await page.waitForTimeout(400)
  const watch = await page.evaluateHandle((route) => {
    const times = new Promise<Event>((tapped) =>
      addEventListener('click', tapped, { capture: true, once: true }),
    ).then(async ({ timeStamp }) => {
      const below = `.page-shell[data-route="${route}"]:not([inert])`
      do await new Promise(requestAnimationFrame)
      while (!document.querySelector(below))
      // A message that is sent within a frame arrives after that frame has been drawn.
      const { port1, port2 } = new MessageChannel()
      port1.postMessage('')
      await new Promise((drawn) => (port2.onmessage = drawn))
      return performance.now() - timeStamp
    })
    return { times }
  }, to)
  await page.locator('.page-shell:not([inert]) .page-header button').first().tap()
  const took = await watch.evaluate(({ times }) => times)
  await watch.dispose()
  return took
}
