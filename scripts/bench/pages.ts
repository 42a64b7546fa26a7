import { existsSync, readFileSync } from 'node:fs'
import { compileScript, parse } from 'vue/compiler-sfc'
import type { Route } from '../../app/frame'
import { pages } from '../../app/pages'
import { median, type Figure, type Lab, type Store } from './lab'
import { atRest, leave, tapOpen } from './taps'

const FIRST = 300
const AGAIN = 150

/** No tap opens these: the app starts with them. */
const starts: Route[] = ['pages/initPage', 'pages/studio']

/** Whether the page is built, and has no prop that it must be given. */
function opensAlone(route: Route) {
  const filename = `${process.cwd()}/app/${route}.vue`
  if (!existsSync(filename)) return false
  const { descriptor } = parse(readFileSync(filename, 'utf8'), { filename })
  return (
    !descriptor.scriptSetup || !compileScript(descriptor, { id: route }).content.includes('required: true')
  )
}

/** A new phone comes to rest on the workbench; then the page is opened twice. */
async function openTwice(store: Store, route: Route) {
  const { page, slowDown, close } = await store.phone('all')
  await page.goto(store.address)
  await page.locator('.operation-tile').first().waitFor()
  await atRest(page)
  await slowDown()
  const first = await tapOpen(page, route)
  await atRest(page)
  await leave(page)
  await atRest(page)
  const again = await tapOpen(page, route)
  await close()
  return { first, again }
}

/** From the tap to the first picture, for every page that opens without parameters and has `part` in its route. */
export async function* openings(lab: Lab, part = ''): AsyncGenerator<Figure> {
  const store = await lab.store()
  const routes = (Object.keys(pages) as Route[]).filter(
    (route) => route.includes(part) && !starts.includes(route) && opensAlone(route),
  )
  for (const route of routes) {
    const runs = [await openTwice(store, route)]
    // One run can be off by a third: near a budget, the middle one of five decides.
    if (runs[0]!.first.picture > FIRST * 0.75 || runs[0]!.again.picture > AGAIN * 0.75)
      while (runs.length < 5) runs.push(await openTwice(store, route))
    for (const [time, budget] of [
      ['first', FIRST],
      ['again', AGAIN],
    ] as const)
      yield {
        what: `${route}, ${time}`,
        measured: median(runs.map((run) => run[time].picture)),
        budget,
        unit: 'ms',
        remark: `filled after ${median(runs.map((run) => run[time].filled)).toFixed()}`,
      }
  }
  await store.close()
}
