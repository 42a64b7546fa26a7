import type { Id } from '@contract'
import type { WebSocket } from 'ws'

/** Open sockets under a name: the live links of a store, the phones at the push service. */
export class Links {
  private readonly sockets = new Map<string, Set<WebSocket>>()

  add(name: Id, socket: WebSocket) {
    const set = this.sockets.get(String(name)) ?? new Set()
    this.sockets.set(String(name), set.add(socket))
    socket.on('close', () => set.delete(socket))
  }

  isHeard = (name: Id) => !!this.sockets.get(String(name))?.size

  /** True when somebody listened. */
  send(name: Id, message: unknown): boolean {
    const set = this.sockets.get(String(name))
    for (const socket of set ?? []) socket.send(JSON.stringify(message))
    return !!set?.size
  }

  /** Cuts all sockets under a name, as a lost connection would. */
  cut(name: Id) {
    for (const socket of this.sockets.get(String(name)) ?? []) socket.terminate()
  }
}
