import { createServer, request } from 'node:http'
import type { AddressInfo } from 'node:net'

/**
 * A gateway between phone and backend that breaks the connection once the backend has done what was asked, in place of
 * handing on the first reply to this path. A browser then repeats the request by itself. `arrived` counts what has come.
 */
export async function brokenGateway(backend: string, path: string) {
  const arrived = { count: 0 }
  const server = createServer((from, to) => {
    const isHit = from.url?.startsWith(path) && ++arrived.count === 1
    const on = request(backend + from.url, { method: from.method, headers: from.headers }, (reply) => {
      if (isHit) {
        reply.resume().on('end', () => from.socket.destroy())
        return
      }
      to.writeHead(reply.statusCode!, reply.headers)
      reply.pipe(to)
    })
    on.on('error', () => from.socket.destroy())
    from.pipe(on)
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  return {
    address: `http://localhost:${(server.address() as AddressInfo).port}`,
    arrived,
    close() {
      server.closeAllConnections()
      server.close()
    },
  }
}
