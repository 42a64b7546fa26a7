import type { Page } from '@playwright/test'
import type { Route } from '../../app/frame'
import { pages } from '../../app/pages'

/** What the tests' build lets be called from outside. */
type App = Record<'openPage' | 'switchTab', (route: string) => unknown>

/** Waits until the phone has nothing to do: no request for a while, and time to spare between its frames. */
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
 * Taps a button that opens this page. Answers the milliseconds from the lifted finger to the end of the first frame that
 * shows something of the page (`picture`), and of the first in which none of its lists is loading (`filled`).
 */
export async function tapOpen(page: Page, route: Route) {
  const way = pages[route].style.tab ? 'switchTab' : 'openPage'
  const watch = await page.evaluateHandle(watchOpening, { route, way } as const)
  // Sooner after the tap before, this one would count as the second of a double tap, and hit nothing.
  await page.waitForTimeout(400)
  await page.touchscreen.tap(5, 5)
  const times = await watch.evaluate(({ times }) => times)
  await watch.dispose()
  return times
}

/** Runs in the page. */
function watchOpening({ route, way }: { route: string; way: keyof App }) {
  const GIVE_UP = 5000

  const hasWords = ({ childNodes }: Element) =>
    [...childNodes].some((node) => node instanceof Text && node.data.trim())
  /** Words, a field or a framed page that can be seen. The bar with the title and a loading sign leave a page blank. */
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
      // A message from within a frame arrives when that frame is drawn.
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
    void (window as unknown as App)[way](route)
    const hasPicture = (shell: Element) => [...shell.querySelectorAll('*')].some(isSeen)
    const [picture, filled] = await Promise.all([
      frameWhere(hasPicture, timeStamp),
      frameWhere((shell) => !shell.querySelector('[aria-busy=true]') && hasPicture(shell), timeStamp),
    ])
    return { picture, filled }
  })
  return { times }
}

/** Back to the workbench, as the user goes. */
export async function leave(page: Page) {
  const home = page.locator('.page-shell[data-route="pages/studio"]:not([inert])')
  const tab = page.locator('.page-shell:not([inert]) .z-tabbar').getByText('首页')
  while (!(await home.count())) {
    if (await tab.count()) await tab.tap()
    else await page.goBack()
    await atRest(page, 100)
  }
}
