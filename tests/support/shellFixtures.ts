import { spawnSync } from 'node:child_process'
import { cpSync, mkdtempSync, readFileSync, rmSync, symlinkSync } from 'node:fs'
import { request } from 'node:http'
import { tmpdir } from 'node:os'
import { extname, join, resolve } from 'node:path'
import type { BrowserContext, Page } from '@playwright/test'
import { WebSocket } from 'ws'
import { signInAs } from '../../backend/api/account'
import { enterStore, people, prepareStorage, test as base, writePastFor, type Who } from './fixtures'
import { pluginHeaders, type Platform } from './pluginHeaders'

/* Runs the built app as on a phone, on Capacitor's own bridge. The test plays the native side. */

const root = resolve(import.meta.dirname, '../..')
/** The backend address that is built into the app. Requests to it are sent to the test's own backend. */
const BACKEND = 'https://demo.example'
/**
 * An iPhone's pages have an origin that this browser doesn't support, so both platforms use Android's; the bridge is
 * the same.
 */
const SHELL = 'https://localhost'
const types: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.wasm': 'application/wasm',
}

interface Call {
  callbackId: string
  pluginId: string
  methodName: string
  options: Record<string, unknown>
}
/** The options of `CapacitorHttp.request`. */
interface NativeRequest {
  url: string
  method: string
  headers: Record<string, string>
  data?: string
}
/** A plugin's reply to a call, or a function that returns it; `never` leaves the call without a reply. */
type Reply = unknown | ((options: never) => unknown)
export const never = new Promise<never>(() => {})

/** The replies of a phone that has granted all rights and is in the first store. */
const usual: Record<string, Reply> = {
  'LocalNotifications.checkPermissions': { display: 'granted' },
  'LocalNotifications.requestPermissions': { display: 'granted' },
  'CapacitorWifi.requestPermissions': { location: 'granted' },
}

interface Shell {
  page: Page
  /** Replies by plugin and method, such as "Badge.set". */
  replies: Record<string, Reply>
  /** The options of all calls of a method. */
  calls: (name: string) => Record<string, unknown>[]
  /** Sends the app an event of the phone. */
  tell: (pluginId: string, eventName: string, data?: object) => Promise<void>
  /** Requests that the native side has sent for the app. */
  sent: { path: string; headers: Record<string, string> }[]
}

interface ShellOptions {
  platform: Platform
  as?: Who
  storeId?: number
  replies?: Record<string, Reply>
  /** Browser functions that this web view lacks. */
  lacking?: string[]
}

interface Fixtures {
  shell: (options: ShellOptions) => Promise<Shell>
}

export const test = base.extend<Fixtures, { project: string }>({
  /** A copy of the repository in which `npm run phone` has filled both projects. */
  project: [
    async ({}, use) => {
      const copy = mkdtempSync(join(tmpdir(), 'store-floor-phone-'))
      const left = ['node_modules', '.git', '.cache', 'dist'].map((name) => join(root, name))
      cpSync(root, copy, { recursive: true, filter: (path) => !left.includes(path) })
      symlinkSync(join(root, 'node_modules'), join(copy, 'node_modules'))
      const env = {
        ...process.env,
        VITE_API_URL: BACKEND,
        VITE_PUSH_URL: '/',
        VITE_CHAT_APP_ID: 'wx0123456789',
        VITE_CHAT_APP_LINK: `${BACKEND}/app/`,
        VITE_INVITATION_PROGRAM_ID: 'gh_0123',
        VITE_INVITATION_PICTURE: `${BACKEND}/invitation.png`,
        // Without this, the projects would contain the path of the folder that the link leads to.
        NODE_OPTIONS: '--preserve-symlinks',
      }
      const built = spawnSync(
        process.execPath,
        ['--import', 'tsx', join(copy, 'scripts/phone.ts'), '--mode', 'test'],
        { cwd: copy, env, encoding: 'utf8' },
      )
      if (built.status !== 0) throw new Error(built.stdout + built.stderr)
      await use(copy)
      rmSync(copy, { recursive: true, force: true })
    },
    { scope: 'worker', timeout: 600_000 },
  ],

  shell: async ({ browser, contextOptions, backend, address, project }, use) => {
    const assets = join(project, 'android/app/src/main/assets')
    const forward = forwardingTo(address)
    const opened: Page[] = []
    await use(async ({ platform, as, storeId, replies: own = {}, lacking = [] }) => {
      if (as && storeId) enterStore(backend, as, storeId)
      if (as) writePastFor(backend, as)
      const context = await browser.newContext(contextOptions)
      const page = await context.newPage()
      opened.push(page)
      page.on('pageerror', (error) => console.error('pageerror:', error))
      await page.clock.install({ time: backend.time.now() })

      const sent: Shell['sent'] = []
      const replies: Record<string, Reply> = {
        ...usual,
        'Device.getInfo':
          platform === 'ios'
            ? { platform, model: 'iPhone15,4', manufacturer: 'Apple', osVersion: '17.5' }
            : { platform, model: 'Mate 60', manufacturer: 'HUAWEI', osVersion: '12', androidSDKVersion: 31 },
        'CapacitorHttp.request': async ({ url, method, headers, data }: NativeRequest) => {
          const target = new URL(url)
          sent.push({ path: target.pathname, headers })
          const reply = await forward(target, method, headers, data)
          return { ...reply, url, data: JSON.parse(String(reply.body)), body: undefined }
        },
        ...own,
      }
      await serveFiles(context, join(assets, 'public'), forward, sent)
      await connectSockets(context, address, platform === 'ios' ? 'capacitor://localhost' : SHELL)
      const calls = await playNativeSide(page, replies)
      const { plugins } = JSON.parse(readFileSync(join(assets, 'capacitor.config.json'), 'utf8'))
      await installBridge(context, platform, plugins.CapacitorHttp.enabled, lacking)
      await prepareStorage(context, as ? signInAs(backend, people[as].phone) : {})

      await page.goto(SHELL)
      await page.locator('#splash').waitFor({ state: 'detached' })
      return {
        page,
        replies,
        sent,
        calls: (name) =>
          calls
            .filter(({ pluginId, methodName }) => `${pluginId}.${methodName}` === name)
            .map(({ options }) => options),
        async tell(pluginId, eventName, data = {}) {
          for (const call of calls)
            if (
              call.pluginId === pluginId &&
              call.methodName === 'addListener' &&
              call.options.eventName === eventName
            )
              await answerCall(page, { ...call, save: true, success: true, data })
        },
      }
    })
    for (const page of opened) {
      await page.unrouteAll({ behavior: 'ignoreErrors' })
      await page.context().close()
    }
  },
})

interface Answer {
  status: number
  headers: Record<string, string>
  body: Buffer
}

/**
 * Returns a function that sends a request of the native side or the web view to the test's backend, but with the host name
 * of the real one.
 */
const forwardingTo =
  (address: string) =>
  (url: URL, method: string, headers: Record<string, string>, body?: string): Promise<Answer> =>
    new Promise((answer, fail) => {
      const { port } = new URL(address)
      const asking = request(
        { port, path: url.pathname + url.search, method, headers: { ...headers, host: url.host } },
        (reply) => {
          const parts: Buffer[] = []
          reply.on('data', (part: Buffer) => parts.push(part))
          reply.on('end', () =>
            answer({
              status: reply.statusCode!,
              headers: reply.headers as Record<string, string>,
              body: Buffer.concat(parts),
            }),
          )
        },
      )
      asking.on('error', fail)
      asking.end(body)
    })
type Forward = ReturnType<typeof forwardingTo>

/** Serves the built app, and what the web view loads from the backend by itself. */
async function serveFiles(context: BrowserContext, app: string, forward: Forward, sent: Shell['sent']) {
  await context.route(`${SHELL}/**`, async (route) => {
    const url = new URL(route.request().url())
    if (url.pathname.startsWith('/_capacitor_http_interceptor_')) {
      const target = new URL(url.searchParams.get('u')!)
      const headers = await route.request().allHeaders()
      sent.push({ path: target.pathname, headers })
      return route.fulfill(await forward(target, 'GET', headers))
    }
    const file = extname(url.pathname) ? url.pathname : '/index.html'
    return route.fulfill({ path: join(app, file), contentType: types[extname(file)] })
  })
  // The web view may load pictures and clips by itself, but the API doesn't allow pages of another origin.
  await context.route(/^https?:\/\/demo\.example\//, async (route) => {
    const url = new URL(route.request().url())
    if (url.pathname.startsWith('/api/')) return route.abort()
    return route.fulfill(await forward(url, 'GET', {}))
  })
}

/** Leads the app's sockets to the test's backend, which sees the origin that the phone would send. */
const connectSockets = (context: BrowserContext, address: string, origin: string) =>
  context.routeWebSocket(/^wss:\/\/demo\.example\//, (socket) => {
    const { pathname } = new URL(socket.url())
    const real = new WebSocket(address.replace('http', 'ws') + pathname, { origin })
    const waiting: (string | Buffer)[] = []
    real.on('open', () => waiting.forEach((text) => real.send(text)))
    real.on('message', (text) => socket.send(String(text)))
    real.on('close', () => void socket.close())
    real.on('error', () => void socket.close())
    socket.onMessage((text) => (real.readyState === real.OPEN ? real.send(text) : waiting.push(text)))
    socket.onClose(() => real.close())
  })

/** Answers the app's calls of plugins. Returns all calls so far, a list that grows. */
async function playNativeSide(page: Page, replies: Shell['replies']) {
  const calls: Call[] = []
  await page.context().exposeBinding('callNative', async (_, call: Call) => {
    calls.push(call)
    const { pluginId, methodName } = call
    // Listeners get no reply now, only later events.
    if (['addListener', 'removeListener'].includes(methodName)) return
    const reply = replies[`${pluginId}.${methodName}`]
    const answer = { ...call, save: false }
    try {
      const data = typeof reply === 'function' ? await reply(call.options as never) : await reply
      await answerCall(page, { ...answer, success: true, data: data ?? {} })
    } catch (error) {
      await answerCall(page, { ...answer, success: false, error: { message: (error as Error).message } })
    }
  })
  return calls
}

/** Makes the page a web view of this platform, with Capacitor's own bridge to the native side. */
async function installBridge(
  context: BrowserContext,
  platform: Platform,
  isHttpEnabled: boolean,
  lacking: string[],
) {
  await context.addInitScript(
    ([platform, isHttpEnabled, lacking]) => {
      const surroundings = window as unknown as Record<string, unknown>
      const post = surroundings.callNative as (call: unknown) => void
      surroundings.Capacitor = { Plugins: {} }
      surroundings.WEBVIEW_SERVER_URL = location.origin
      if (platform === 'ios') {
        surroundings.webkit = { messageHandlers: { bridge: { postMessage: post } } }
        surroundings.CapacitorNativeConfig = { httpEnabled: isHttpEnabled }
      } else {
        surroundings.androidBridge = { postMessage: (text: string) => post(JSON.parse(text)) }
        surroundings.CapacitorHttpAndroidInterface = { isEnabled: () => isHttpEnabled }
      }
      for (const path of lacking) {
        const [owner, name] = /^(?:(.*)\.)?(\w+)$/.exec(path)!.slice(1)
        const holder = (owner ?? '')
          .split('.')
          .filter(Boolean)
          .reduce((place, step) => place[step] as Record<string, unknown>, surroundings)
        delete holder[name!]
      }
    },
    [platform, isHttpEnabled, lacking] as const,
  )
  await context.addInitScript({
    path: join(root, 'node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js'),
  })
  await context.addInitScript((headers) => {
    const { Capacitor } = window as unknown as { Capacitor: Record<string, unknown> }
    Capacitor.PluginHeaders = headers
  }, pluginHeaders(platform))
}

const answerCall = (page: Page, answer: object) =>
  page
    .evaluate(
      (result) =>
        (window as unknown as { Capacitor: { fromNative: (result: object) => void } }).Capacitor.fromNative(
          result,
        ),
      answer,
    )
    // The page may be closed already.
    .catch(() => {})
