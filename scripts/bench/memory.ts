import type { Route } from '../../app/frame'
import type { Figure, Lab } from './lab'
import { atRest, leave, tapOpen } from './taps'

/** Pages of every kind: boards with live links and timers, charts, lists and forms. Three rounds make 30 pages. */
const round: Route[] = [
  'pages/quickItem/roomTech/index',
  'pages/quickItem/roomTech/room',
  'pages/quickItem/roomTech/tech',
  'pages/storeOperations/handManagement',
  'pages/storeOperations/realData',
  'pages/setStudio/index',
  'pages/storeOperations/appointmentInfo',
  'pages/storeOperations/memberQuery',
  'pages/staffCommission/staffCommissionClassify',
  'pages/mine/changeStore',
]

export async function* memory(lab: Lab): AsyncGenerator<Figure> {
  const store = await lab.store()
  const { page, session, close } = await store.phone('all')
  await page.goto(store.address)
  await page.locator('.operation-tile').first().waitFor()

  async function after30Pages() {
    for (const route of [...round, ...round, ...round]) {
      await tapOpen(page, route)
      await atRest(page, 100)
      await leave(page)
    }
    await atRest(page)
    for (let i = 0; i < 3; i++) await session.send('HeapProfiler.collectGarbage')
    const { usedSize } = await session.send('Runtime.getHeapUsage')
    return { usedSize, ...(await session.send('Memory.getDOMCounters')) }
  }
  // The first 30 pages don't count: their code, and what the browser compiles for it, stays in memory for good.
  const before = await after30Pages()
  const after = await after30Pages()
  yield {
    what: 'memory after opening and closing 30 pages',
    measured: (after.usedSize / before.usedSize - 1) * 100,
    budget: 10,
    unit: '% more',
    remark: `${(after.usedSize / 2 ** 20).toFixed(1)} MB; ${before.nodes} nodes before, ${after.nodes} after`,
  }
  await close()
  await store.close()
}
