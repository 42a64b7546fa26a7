import { readFile } from 'node:fs/promises'
import { createServer, type IncomingMessage, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join, normalize } from 'node:path'
import { frameCodes, HEARTBEAT, LIVE_PATH } from '@contract'
import { getRequestListener } from '@hono/node-server'
import { Hono } from 'hono'
import { WebSocketServer } from 'ws'
import { api, LONGEST_BODY } from './api'
import type { Backend } from './backend'
import { tellWhatTimeChanged } from './api/changes'
import { medium } from './site/media'
import { agreementPage, merchantPage } from './site/pages'
import { voiceClip } from './site/voice'

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
}

/** The path of a live link, with the ids of the store and of the person. */
const boardLink = new RegExp(`^${LIVE_PATH}([^/-]+)-([^/-]+)$`)

export interface Running {
  address: string
  close(): Promise<void>
}

export interface ServeOptions {
  port: number
  host?: string
  /** The folder of the built app, or the handler that serves it in development. */
  app: string | RequestListener
}

/** Serves the app and its backend on one port. */
export async function serve(
  backend: Backend,
  { port, app, host = '127.0.0.1' }: ServeOptions,
): Promise<Running> {
  const site = new Hono()
  // The app on a phone isn't loaded from this server, so it needs the full URL of a picture or a clip.
  site.use('/api/*', async (c, next) => {
    await next()
    const whole = `"${new URL(c.req.url).origin}/media/`
    c.res = new Response((await c.res.text()).replaceAll('"/media/', whole), c.res)
  })
  site.route('/api', api(backend))
  site.get('/mp3/:clip', (c) => {
    const clip = voiceClip(Number(/^audio(\d+)\.mp3$/.exec(c.req.param('clip'))?.[1]))
    return clip ? c.body(clip, 200, { 'content-type': 'audio/wav' }) : c.notFound()
  })
  site.get('/media/:name', async (c) => {
    const found = await medium(c.req.param('name'))
    return found ? c.body(found.body, 200, { 'content-type': found.type }) : c.notFound()
  })
  site.get('/agreement/*', (c) => c.html(agreementPage))
  site.get('/merchant', (c) => c.html(merchantPage))
  site.get('*', async (c) => {
    if (typeof app !== 'string') return c.notFound()
    const path = normalize(c.req.path).replace(/^[/\\.]+/, '')
    const file = extname(path) ? path : 'index.html'
    const body = await readFile(join(app, file)).catch(() => undefined)
    if (!body) return c.notFound()
    const cache = file === 'index.html' ? 'no-cache' : 'max-age=31536000, immutable'
    return c.body(new Uint8Array(body), 200, {
      'content-type': types[extname(file)] ?? 'application/octet-stream',
      'cache-control': cache,
    })
  })

  const answer = getRequestListener(site.fetch)
  const own = /^\/(api|mp3|media|agreement|merchant)\b/
  const server = createServer((request, response) =>
    typeof app === 'string' || own.test(request.url ?? '')
      ? void answer(request, response)
      : app(request, response),
  )
  const sockets = new WebSocketServer({ noServer: true, maxPayload: LONGEST_BODY })
  server.on('upgrade', (request, socket, head) => {
    // Without a handler, the error of one lost connection would end the whole server.
    socket.on('error', () => socket.destroy())
    const path = request.url ?? ''
    const [, store = '', person = ''] = boardLink.exec(path) ?? []
    const phone = /^\/push\/([\da-f]{32})$/.exec(path)?.[1]
    const mayHear = () => backend.mayListen(store, person)
    if (!sameOrigin(request) || !(phone || mayHear())) {
      socket.end('HTTP/1.1 403 Forbidden\r\n\r\n')
      return
    }
    sockets.handleUpgrade(request, socket, head, (client) => {
      client.on('error', () => client.terminate())
      if (phone) return backend.phones.add(phone, client)
      backend.live.add(store, client, mayHear)
      const reply = JSON.stringify({ code: frameCodes.heartbeatReply })
      client.on('message', (text) => String(text) === HEARTBEAT && client.send(reply))
    })
  })

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, host, resolve)
  })
  let told = backend.time.now()
  const watch = setInterval(() => (told = tellWhatTimeChanged(backend, told)), 5000)
  return {
    address: `http://localhost:${(server.address() as AddressInfo).port}`,
    close: () =>
      new Promise((resolve) => {
        clearInterval(watch)
        for (const client of sockets.clients) client.terminate()
        server.close(() => resolve())
        server.closeAllConnections()
      }),
  }
}

/** Origins of the phone apps' pages: Android, Android with a backend without https, iPhone. */
const shellOrigins = ['https://localhost', 'http://localhost', 'capacitor://localhost']

/** False for a page of another host: it must not listen in. */
function sameOrigin({ headers: { origin, host } }: IncomingMessage) {
  return !origin || shellOrigins.includes(origin) || origin.replace(/^https?:\/\//, '') === host
}
