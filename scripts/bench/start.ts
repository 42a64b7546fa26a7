import { gzipSync } from 'node:zlib'
import { median, type Figure, type Lab, type Store } from './lab'

async function loginScript(store: Store): Promise<Figure> {
  const { page, close } = await store.phone()
  const bodies: Promise<Buffer>[] = []
  page.on('response', (response) => response.url().endsWith('.js') && bodies.push(response.body()))
  await page.goto(store.address)
  await page.getByRole('button', { name: '登录' }).waitFor()
  const bytes = (await Promise.all(bodies)).reduce((sum, body) => sum + gzipSync(body).length, 0)
  await close()
  const what = 'script before the login page can be used'
  return { what, measured: bytes / 1024, budget: 120, unit: 'KB compressed' }
}

/** Measures the time from requesting the app's address until the workbench shows its operations. */
async function coldStart(store: Store) {
  const { page, slowDown, close } = await store.phone('all')
  await slowDown()
  await page.goto(store.address, { waitUntil: 'commit' })
  const took = await page.evaluate(async () => {
    const usable = () => document.querySelector('.operation-tile') && !document.querySelector('#splash')
    do await new Promise(requestAnimationFrame)
    while (!usable())
    await new Promise((drawn) => setTimeout(drawn))
    return performance.now()
  })
  await close()
  return took
}

export async function* start(lab: Lab): AsyncGenerator<Figure> {
  const store = await lab.store()
  yield await loginScript(store)
  const times: number[] = []
  for (let run = 0; run < 5; run++) times.push(await coldStart(store))
  yield { what: 'cold start to a usable workbench', measured: median(times), budget: 1500, unit: 'ms' }
  await store.close()
}
