import { existsSync, readFileSync } from 'node:fs'
import { compileScript, parse } from 'vue/compiler-sfc'
import type { Route } from '../../app/frame'
import { pages } from '../../app/pages'
import { median, summary, type Figure, type Lab, type Store } from './lab'
import { atRest, homeOf, leave, tapOpen } from './taps'

const moments = ['the first time', 'again'] as const
const states = ['first picture', 'filled'] as const
const budgets = {
  'first picture': { 'the first time': 300, again: 150 },
  filled: { 'the first time': 500, again: 300 },
}

/** The pages with which the app starts; they can't be opened by a tap. */
const starts: Route[] = ['pages/initPage', 'pages/studio']

/** True if the page exists and has no required props. */
function opensAlone(route: Route) {
  const filename = [`app/${route}.vue`, `app/${route}/index.vue`].find(existsSync)
  if (!filename) return false
  const { descriptor } = parse(readFileSync(filename, 'utf8'), { filename })
  return (
    !descriptor.scriptSetup || !compileScript(descriptor, { id: route }).content.includes('required: true')
  )
}

/** Opens a page twice on a new phone, each time when the phone has come to rest on the user's first page. */
async function openTwice(store: Store, route: Route) {
  const home = homeOf(route)
  const { page, slowDown, close } = await store.phone(home.who)
  await page.goto(store.address)
  await page.locator(home.ready).first().waitFor()
  await atRest(page)
  await slowDown()
  const first = await tapOpen(page, route)
  await atRest(page)
  await leave(page, home)
  await atRest(page)
  const again = await tapOpen(page, route)
  await close()
  return { 'the first time': first, again }
}

/**
 * The time that a page takes to open. One run can be off by a third, so near a budget the median of five runs counts.
 */
async function measure(store: Store, route: Route) {
  const runs = [await openTwice(store, route)]
  const isNearBudget = states.some((state) =>
    moments.some((moment) => runs[0]![moment][state] > budgets[state][moment] * 0.75),
  )
  while (isNearBudget && runs.length < 5) runs.push(await openTwice(store, route))
  return {
    route,
    took: (state: (typeof states)[number], moment: (typeof moments)[number]) =>
      median(runs.map((run) => run[moment][state])),
  }
}

/**
 * Measures the time from a tap to the first picture and to the filled page, for every page without required
 * parameters. Yields one figure for each budget, or, with `part`, one for each page whose route contains it.
 */
export async function* openings(lab: Lab, part = ''): AsyncGenerator<Figure> {
  const store = await lab.store()
  const routes = (Object.keys(pages) as Route[]).filter(
    (route) => route.includes(part) && !starts.includes(route) && opensAlone(route),
  )
  const measured: Awaited<ReturnType<typeof measure>>[] = []
  for (const route of routes) measured.push(await measure(store, route))
  for (const state of states)
    for (const moment of moments) {
      const budget = budgets[state][moment]
      const figures = measured.map(({ route, took }) => ({ what: route, measured: took(state, moment) }))
      if (part)
        for (const { what, measured } of figures)
          yield { what: `${what}, ${state} ${moment}`, measured, budget, unit: 'ms' }
      else yield { ...summary(`${state} ${moment}, ${routes.length} pages`, figures), budget, unit: 'ms' }
    }
  await store.close()
}
