import { expect, test as base, type BrowserContext, type Page, type Route as Passing } from '@playwright/test'
import { signInAs } from '../../backend/api/account'
import { act } from '../../backend/api'
import { Backend } from '../../backend/backend'
import { Time } from '../../backend/core/time'
import { writePast } from '../../backend/ledger/books'
import { serve } from '../../backend/server'
import { people } from '../../backend/seed/people'
import type { Room } from '../../backend/world'
import type { ParamsOf, Route } from '../../app/frame'
import { STAFF, type Api, type DispatchWish, type Endpoint } from '../../contract'

const ROOM = 'POST /api/staffApplet/room'

/** A Thursday afternoon, in the business day that began in the morning. */
const NOW = '2026-03-05T14:30:00+08:00'

export type Who = keyof typeof people

interface PhoneOptions {
  /** Who is signed in when the app starts; by default nobody. */
  as?: Who
  /** Further values in the phone's storage. */
  stored?: Record<string, unknown>
}

interface Fixtures {
  /** The time at which the test begins, for backend and phones. */
  now: string
  /** A fresh world. */
  backend: Backend
  address: string
  /** Opens the app on another phone. */
  phone: (options?: PhoneOptions) => Promise<Page>
  /** Opens a phone on the workbench of a store; by default of the one with hand tags. */
  desk: (as?: Who, storeId?: number) => Promise<Page>
  room: (code: string, storeId?: number) => Room
  /** Calls an endpoint as another person, without opening a phone. */
  someone: <E extends Endpoint>(who: Who, name: E, params: Api[E]['params']) => Promise<Api[E]['data']>
  /** A colleague sees off whoever is in this room of the store with hand tags, and receives the next guests there. */
  nextGuests: (code: string, remark?: string) => Promise<void>
}

export const test = base.extend<Fixtures>({
  now: [NOW, { option: true }],
  backend: async ({ now }, use) => {
    const time = new Time()
    time.set(now)
    await use(new Backend({ secret: process.env.VITE_SIGN_SECRET!, time }))
  },
  address: async ({ backend }, use) => {
    const server = await serve(backend, { port: 0, app: process.env.APP_DIR! })
    await use(server.address)
    await server.close()
  },
  phone: async ({ browser, contextOptions, address, backend }, use) => {
    const opened: Page[] = []
    await use(async ({ as, stored = {} } = {}) => {
      if (as) writePastFor(backend, as)
      const context = await browser.newContext(contextOptions)
      const page = await context.newPage()
      page.on('pageerror', (error) => console.error('pageerror:', error))
      await page.clock.install({ time: backend.time.now() })
      await prepareStorage(context, { ...(as && signInAs(backend, people[as].phone)), ...stored })
      await page.goto(address)
      await page.locator('#splash').waitFor({ state: 'detached' })
      opened.push(page)
      return page
    })
    for (const page of opened) {
      // A request that a route of the test still holds fails when the phone closes. That isn't an error of
      // the app.
      await page.unrouteAll({ behavior: 'ignoreErrors' })
      await page.context().close()
    }
  },
  desk: async ({ phone, backend }, use) =>
    use(async (as = 'all', storeId = 11) => {
      enterStore(backend, as, storeId)
      const page = await phone({ as })
      await knowsItsStore(page)
      return page
    }),
  room: async ({ backend }, use) =>
    use((code, storeId = 11) =>
      backend.world.rooms.find((one) => one.storeId === storeId && one.code === code)!,
    ),
  someone: async ({ backend }, use) => {
    await use((who, name, params) => act(backend, people[who].phone, name, params))
  },
  nextGuests: async ({ backend, room, someone }, use) =>
    use(async (code, remark) => {
      const { id, openTime } = room(code)
      if (openTime) {
        await someone('both', `${ROOM}/checkOutBatchRoom`, { ids: id })
        await someone('both', `${ROOM}/updateRoomStatus`, { id, status: 0, maintenanceRemark: '' })
      }
      backend.time.advance(60_000)
      await someone('both', `${ROOM}/openRoom`, { roomId: id, roomCode: code, remark })
    }),
})

export { expect, people }

/**
 * Puts these values into the phone's storage before the app starts; only once, because a reload must start from what the
 * app has stored itself.
 */
export const prepareStorage = (context: BrowserContext, stored: object) =>
  context.addInitScript((entries) => {
    if (window !== window.top || location.protocol === 'about:' || localStorage.getItem('prepared')) return
    localStorage.setItem('prepared', '1')
    for (const [key, value] of Object.entries(entries)) localStorage.setItem(key, JSON.stringify(value))
  }, stored)

/** Makes the next login of somebody who works in several stores lead to this one. */
export function enterStore({ world, lastRole }: Backend, who: Who, storeId: number) {
  const { phone } = people[who]
  const { id } = world.staff.find((one) => one.phone === phone && one.storeId === storeId)!
  lastRole.set(phone, { adminType: STAFF, id })
}

/**
 * Generates the past of all stores before an owner's phone starts, because every tab of theirs asks for the whole month.
 * In the middle of a test, which runs in the backend's process, that would hold up both.
 */
export function writePastFor({ world }: Backend, who: Who) {
  if (world.owners.some(({ phone }) => phone === people[who].phone)) writePast(world)
}

/** Sends these technicians of the store with hand tags into a room. */
export function wishFor({ world }: Backend, { id: roomId }: Room, cardNo: string) {
  const { id: groupId, itemIds } = world.queueGroups[0]!
  return { roomId, groupId, itemId: itemIds[0], cardNo, clockType: '1' } as DispatchWish
}

/** Waits until the phone has the store's settings. */
export const knowsItsStore = (page: Page) =>
  expect.poll(() => page.evaluate(() => localStorage.getItem('storeSettings'))).toContain('storeModel')

/** Signs in on the login page, as people do. */
export async function signIn(page: Page, { logins }: Backend, who: Who) {
  await page.getByPlaceholder('请输入手机号码').fill(people[who].phone)
  const sent = logins.outbox.length
  await page.getByRole('button', { name: '获取验证码' }).click()
  await page.getByLabel('已阅读并同意').check()
  await expect.poll(() => logins.outbox.length).toBe(sent + 1)
  await page.getByPlaceholder('请输入验证码').fill(logins.outbox.at(-1)!.code)
  await page.getByRole('button', { name: '登录' }).click()
}

/** Waits until this person's phone receives pushes: it connects two seconds after its start. */
export async function listening(page: Page, { world, clientIds, phones }: Backend, who: Who) {
  await page.clock.runFor(2000)
  const accounts = [...world.staff, ...world.owners].filter(({ phone }) => phone === people[who].phone)
  const isHeard = () => accounts.some(({ id }) => phones.isHeard(clientIds.get(String(id)) ?? ''))
  await expect.poll(isHeard, { timeout: 15_000 }).toBe(true)
}

/** Opens a page as another page would, and returns once it is shown. Awaiting `result` waits until it has closed. */
export async function open<K extends Route>(page: Page, route: K, params?: ParamsOf<K>) {
  const [twin] = await top(page)
    .and(page.locator(`[data-route="${route}"]`))
    .elementHandles()
  const result = page.evaluate(
    ([to, given]) =>
      (window as unknown as { openPage: (route: string, params?: object) => Promise<unknown> }).openPage(
        to,
        given,
      ),
    [route, params as object | undefined] as const,
  )
  result.catch(() => {})
  // If a page of the same route was already on top, wait until it no longer is.
  if (twin)
    await page.waitForFunction((shell) => !shell.isConnected || (shell as Element).matches('[inert]'), twin)
  // Loading the page can take long: the backend that serves it may be generating its past.
  await expect(top(page)).toHaveAttribute('data-route', route, { timeout: 15_000 })
  return { result }
}

/** The page that the user is looking at. */
export const top = (page: Page) => page.locator('.page-shell:not([inert])').last()

/** The app's toast. */
export const toast = (page: Page) => page.getByRole('status')

/** A finger that can touch the screen, move and lift. */
export async function finger(page: Page) {
  const session = await page.context().newCDPSession(page)
  return (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
}

export async function pullDown(page: Page) {
  const touch = await finger(page)
  await touch('touchStart', { x: 30, y: 80 })
  for (const y of [120, 200, 300]) await touch('touchMove', { x: 30, y })
  await touch('touchEnd')
}

/** Holds up a request or a reply: it awaits `released`, and the test calls `release`. */
export function gate() {
  let release = () => {}
  const released = new Promise<void>((resolve) => (release = resolve))
  return { release, released }
}

/**
 * After a request to this address, holds up all further requests to the address `look`, until the returned function is
 * called: the phone doesn't hear what has come of it.
 */
export async function holdAfter(page: Page, address: string, look: string) {
  const { release, released } = gate()
  await page.route(address, async (route) => {
    await page.route(look, (held) => released.then(() => held.continue()))
    await route.continue()
  })
  return release
}

/**
 * For `page.route`: the request reaches the backend, but its reply is lost. `meanwhile` can cut more of the network.
 */
export const replyLost = (meanwhile?: () => Promise<unknown>) => async (route: Passing) => {
  await route.fetch()
  await meanwhile?.()
  await route.abort()
}

/** Loses the reply to the next request to this address. */
export const loseReply = (page: Page, address: string | RegExp) =>
  page.route(address, replyLost(), { times: 1 })

/**
 * Holds back the reply to the next request to this address. The backend answers at once (`asked`); the page gets the
 * reply only with `arrived`.
 */
export async function holdReply(page: Page, address: string) {
  const [asked, held, delivered] = [gate(), gate(), gate()]
  let taken = false
  // Don't limit the route with `times`: when the last route of a page ends, Playwright also lets go what
  // other routes hold.
  await page.route(address, async (route) => {
    if (taken) return route.fallback()
    taken = true
    const response = await route.fetch()
    asked.release()
    await held.released
    await route.fulfill({ response })
    await (await route.request().response())?.finished()
    delivered.release()
  })
  return {
    asked: asked.released,
    arrived() {
      held.release()
      return delivered.released
    },
  }
}
