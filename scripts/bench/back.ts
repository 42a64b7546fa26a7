import type { Page } from '@playwright/test'
import type { Route } from '../../app/frame'
import { median, type Figure, type Lab, type Phone } from './lab'
import { atRest, staffHome, tapBack, tapOpen } from './taps'

/** Any page that has a back arrow and covers the page below entirely. */
const above: Route = 'pages/mine/changeStore'

async function backTo(page: Page, route: Route) {
  const times: number[] = []
  for (let run = 0; run < 5; run++) {
    await tapOpen(page, above)
    await atRest(page)
    times.push(await tapBack(page, route))
    await atRest(page)
  }
  return median(times)
}

async function fiveHundredRows(page: Page) {
  const route: Route = 'pages/staffCommission/commissionDetails'
  const today = new Date()
  const daysAgo = (days: number) => new Date(+today - days * 86_400_000).toISOString().slice(0, 10)
  const period = { activeDate: 4, timeStart: daysAgo(80), timeEnd: daysAgo(1) }
  await tapOpen(page, route, { activeStatus: 1, ...period })
  const rows = page.locator(`[data-route="${route}"] .detail-row`)
  while ((await rows.count()) < 500) {
    await rows.last().scrollIntoViewIfNeeded()
    await atRest(page, 50)
  }
  return route
}

async function openedBoard(page: Page) {
  const route: Route = 'pages/quickItem/roomTech/index'
  await tapOpen(page, route)
  await page.locator('.list-view[aria-busy=false] .room-tile').nth(299).waitFor({ state: 'attached' })
  return route
}

const below: [what: string, open: (page: Page) => Promise<Route>, rooms?: number][] = [
  ['the workbench', async () => staffHome.route],
  ['a board of 300 rooms', openedBoard, 300],
  ['a list of 500 rows', fiveHundredRows],
]

/** Measures the time from the tap on a page's arrow until the page below is visible. */
export async function* back(lab: Lab): AsyncGenerator<Figure> {
  for (const [what, openBelow, rooms] of below) {
    const store = await lab.store(rooms)
    const { page, slowDown, close }: Phone = await store.phone('all')
    await page.goto(store.address)
    await page.locator(staffHome.ready).first().waitFor()
    await atRest(page)
    const route = await openBelow(page)
    await atRest(page)
    await slowDown()
    yield { what: `back to ${what}`, measured: await backTo(page, route), budget: 100, unit: 'ms' }
    await close()
    await store.close()
  }
}
