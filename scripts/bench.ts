/*
 * Builds the app, serves it from a backend in this same process and drives it in Chromium as a
 * phone, to hold script size, start time, memory and the smoothness of live boards against
 * budgets. The measurements run one after the other and share the build and the browser, but open
 * browser contexts of their own. Each puts its figure into `results` through `note`. Printing
 * waits until the end, where a figure over its budget turns the exit code to 1.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { chromium, type BrowserContext, type Page } from '@playwright/test'
import { build } from 'vite'
import { signInAs } from '../backend/account'
import { act } from '../backend/api'
import { Backend } from '../backend/backend'
import { serve } from '../backend/server'
import { people } from '../backend/seed/people'
import { findChromium } from './browser.mjs'

/** Measures a production build in Chromium, slowed down four times, and fails where it is over a budget. */
const SLOWDOWN = 4
/**
 * Must be set before the build, because Vite writes `VITE_` variables into the bundle. The
 * backends get the same value, so both sides agree on it.
 */
const secret = (process.env.VITE_SIGN_SECRET = 'bench')
const outDir = mkdtempSync(join(tmpdir(), 'store-floor-bench-'))
await build({ envDir: false, logLevel: 'warn', build: { outDir } })
const backend = new Backend({ secret })
/**
 * Port 0 lets the system pick a free port, so pages have to take the address from the server.
 */
const server = await serve(backend, { port: 0, app: outDir })
/**
 * Without precise memory info Chromium reports `usedJSHeapSize` in coarse steps, which would blur
 * a comparison in per cent.
 */
const browser = await chromium.launch({
  executablePath: findChromium(),
  args: ['--js-flags=--expose-gc', '--enable-precise-memory-info'],
})

const results: { what: string; measured: number; budget: number; unit: string }[] = []
const note = (what: string, measured: number, budget: number, unit: string) =>
  results.push({ what, measured, budget, unit })

/**
 * `home` has to be the backend whose server the page will open, since the login is made there.
 */
async function newPhone(signedIn: boolean, home = backend): Promise<{ page: Page; context: BrowserContext }> {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
  })
  const page = await context.newPage()
  // The throttling belongs to this page's session, so it has to be set for each new page, before
  // the page loads anything.
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
  if (signedIn) {
    const login = signInAs(home, people.all.phone)
    // An init script runs before the page's own scripts, so the app finds the login in
    // `localStorage` when it starts.
    await context.addInitScript((entries) => {
      for (const [key, value] of Object.entries(entries)) localStorage.setItem(key, JSON.stringify(value))
    }, login)
  }
  return { page, context }
}

async function loginScript() {
  const { page, context } = await newPhone(false)
  let bytes = 0
  const bodies: Promise<void>[] = []
  // Listens before the navigation, so that the first scripts count too. The sizes come from
  // compressing the bodies here, whatever encoding the server uses.
  page.on('response', (response) => {
    if (response.url().endsWith('.js'))
      bodies.push(response.body().then((body) => void (bytes += gzipSync(body).length)))
  })
  await page.goto(server.address)
  await page.getByRole('button', { name: '登录' }).waitFor()
  // The button can appear while bodies are still being read; without this wait their bytes would
  // be missing from the sum.
  await Promise.all(bodies)
  note('script before the login page can be used', bytes / 1024, 120, 'KB compressed')
  await context.close()
}

async function coldStart() {
  const times: number[] = []
  for (let run = 0; run < 5; run++) {
    // A new context has an empty cache, which keeps each run a cold start.
    const { page, context } = await newPhone(true)
    const start = performance.now()
    await page.goto(server.address, { waitUntil: 'commit' })
    await page.locator('.studio-head').getByText('滨江店').waitFor()
    times.push(performance.now() - start)
    await context.close()
  }
  // Takes the median, so one slow run doesn't decide: 900, 950, 1000, 1400 and 3000 ms give 1000.
  note('cold start to a usable workbench', times.sort((a, b) => a - b)[2]!, 2000, 'ms')
}

async function memoryOfPages() {
  const { page, context } = await newPhone(true)
  await page.goto(server.address)
  const session = await context.newCDPSession(page)
  const openAndClose = async (times: number) => {
    for (let i = 0; i < times; i++) {
      await page.locator('.studio-head').getByRole('button').click()
      await page.locator('.store-row').first().waitFor()
      await page.getByRole('button', { name: '返回' }).click()
    }
  }
  const heap = async () => {
    // Collects several times, since one collection can release objects that only the next one
    // clears away.
    for (let i = 0; i < 3; i++) await session.send('HeapProfiler.collectGarbage')
    return page.evaluate(
      () => (performance as unknown as { memory: { usedJSHeapSize: number } }).memory.usedJSHeapSize,
    )
  }
  // What the engine compiles and keeps on the first rounds isn't the pages'.
  await openAndClose(30)
  const before = await heap()
  await openAndClose(30)
  // Growth in per cent of the heap after the warm-up: from 20 MB to 21 MB is 5.
  note('memory after opening and closing 30 pages', ((await heap()) / before - 1) * 100, 10, '% more')
  await context.close()
}

interface Board {
  boardLink?: WebSocket
}

/** The boards of a store with 300 rooms and 286 technicians, their link in reach. */
async function largeBoards() {
  // Signs with the same secret as the first backend, because the same build is served here.
  const large = new Backend({ secret, rooms: 300 })
  const host = await serve(large, { port: 0, app: outDir })
  const { page, context } = await newPhone(true, large)
  // The board's link; notices have one of their own.
  const content = `const construct = (Native, [address]) => {
      const link = new Native(address)
      if (address.includes('/newWs/')) window.boardLink = link
      return link
    }
    window.WebSocket = new Proxy(WebSocket, { construct })`
  await context.addInitScript({ content })
  await page.goto(host.address)
  await page.getByText('房态技师').tap()
  await linked(page)
  return { large, page, close: () => context.close().then(host.close) }
}

/** A board whose link was slow to open loads once more, and would undo what the frames bring. */
const linked = (page: Page) =>
  page.waitForFunction(() => (window as unknown as Board).boardLink?.readyState === 1)

/** The longest frame of the screen while a board takes these live frames. */
function longestFrame(page: Page, frames: string[]) {
  // They come from within the page: each frame that Chromium reports to a debugger costs more than the board does.
  return page.evaluate(async (texts) => {
    const link = (window as unknown as Board).boardLink!
    // Messages of a channel arrive as separate tasks, as frames from a socket do, so the browser
    // can draw between them. Dispatching them in a loop would make one long task.
    const { port1, port2 } = new MessageChannel()
    port2.onmessage = ({ data }) => link.dispatchEvent(new MessageEvent('message', { data }))
    await new Promise((done) => setTimeout(done, 500))
    for (const text of texts) port1.postMessage(text)
    let longest = 0
    let last = await new Promise<number>(requestAnimationFrame)
    // `end` is fixed once, two seconds after the first animation frame, while `last` moves on.
    // Frames at 1000, 1017 and 1050 ms give a longest of 33.
    for (const end = last + 2000; last < end;) {
      const now = await new Promise<number>(requestAnimationFrame)
      longest = Math.max(longest, now - last)
      last = now
    }
    return longest
  }, frames)
}

/** A burst of live frames on a large board, each of which changes a room. */
async function burstOfRooms() {
  const { large, page, close } = await largeBoards()
  await page.locator('.list-view[aria-busy=false] .room-tile').nth(299).waitFor()

  const [store] = large.world.stores
  const rooms = large.world.rooms.filter((room) => room.storeId === store!.id)
  const query = {
    id: 1,
    staffId: '',
    roomTypeId: rooms[0]!.typeId,
    roomFloorName: '',
    roomAreaId: '',
    bedNumber: '',
  }
  const taken = await act(large, people.all.phone, 'POST /api/staffApplet/room/getHomeInfo', query)
  // An occupied room without an open call is the template; each frame puts its guests into another
  // room.
  const guests = taken.find((room) => room.staffList.length && !room.callNum)!
  let longest = 0
  for (let burst = 0; burst < 5; burst++) {
    const frames = Array.from({ length: 100 }, (_, i) => {
      // The index wraps around: with 300 rooms, burst 3 starts at room 0 again, and its remark
      // "3-0" in place of "0-0" still makes it a change.
      const { id, code, name } = rooms[(burst * 100 + i) % rooms.length]!
      return JSON.stringify({ code: 1100, data: { ...guests, id, code, name, remark: `${burst}-${i}` } })
    })
    longest = Math.max(longest, await longestFrame(page, frames))
    // The remark of the burst's last frame proves that the board has taken the frames before the
    // next burst starts.
    await page.getByText(`备注:${burst}-99`).waitFor()
  }
  // The screen counts in sixtieths of a second: 50.1 are three of them.
  note('longest frame of the screen while 100 of 300 rooms change', Math.round(longest), 50, 'ms')
  await close()
}

/** The same among the technicians: each frame changes the head of the first queue, and sends them to its tail. */
async function burstOfTechnicians() {
  const { large, page, close } = await largeBoards()
  await page.getByRole('tab', { name: '技师' }).tap()
  await page.getByText('全部(286)').waitFor()
  const head = page.locator('.list-view[aria-busy=false] .tech-tile').first()
  await head.waitFor()
  await linked(page)
  // Clearing away the 300 rooms of the other tab isn't this board's work.
  await page.requestGC()

  const { id: groupId } = large.world.queueGroups[0]!
  const query = { id: '', groupId, roomTypeId: '', storeId: '' }
  const queue = await act(large, people.all.phone, 'POST /api/staffApplet/room/getStaffListByGroupId', query)
  // A technician with minutes on a running clock is the template for the moved ones.
  const serving = queue.find(({ time }) => time)!
  let longest = 0
  for (let burst = 0; burst < 5; burst++) {
    const frames = Array.from({ length: 100 }, (_, i) => {
      const { id, code, staffName } = queue[(burst * 100 + i) % queue.length]!
      const companeStaff = {
        ...serving,
        staffId: id,
        cardNo: code,
        name: staffName,
        shifts: `${burst}-${i}班`,
      }
      // The last seat is the tail. As the frames follow the queue's order, each one moves whoever
      // is at the head by then.
      const move = { groupId, seatIndex: queue.length - 1, companeStaff }
      return JSON.stringify({ code: 1000, data: { groupList: [move] } })
    })
    longest = Math.max(longest, await longestFrame(page, frames))
    // Who must be at the head after the burst: with 286 technicians, burst 2 moves 200 to 285 and
    // then 0 to 13, so 14 is next (300 % 286). The tile may show the number or the name, so either
    // will do.
    const { code, staffName } = queue[((burst + 1) * 100) % queue.length]!
    await head.getByText(new RegExp(`^(${code}|${staffName})$`)).waitFor()
  }
  note('longest frame of the screen while 100 of 286 technicians move', Math.round(longest), 50, 'ms')
  await close()
}

// One at a time, as measurements running side by side would slow each other down.
await loginScript()
await coldStart()
await memoryOfPages()
await burstOfRooms()
await burstOfTechnicians()

await browser.close()
await server.close()
rmSync(outDir, { recursive: true, force: true })
for (const { what, measured, budget, unit } of results)
  console.log(
    `${measured <= budget ? ' ok ' : 'OVER'}  ${what}: ${measured.toFixed(1)} ${unit} (at most ${budget})`,
  )
// A figure equal to its budget passes: 50 ms of 50 is fine, 51 gives exit code 1.
process.exit(results.some(({ measured, budget }) => measured > budget) ? 1 : 0)
