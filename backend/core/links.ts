import type { Id } from '@contract'
import type { WebSocket } from 'ws'

/** Open sockets under a name: the live links of a store, the phones at the push service. */
export class Links {
  private readonly sockets = new Map<string, Map<WebSocket, () => boolean>>()

  /** `mayHear` is asked again before every message: a login can end while its link is open. */
  add(name: Id, socket: WebSocket, mayHear = () => true) {
    const known = this.sockets.get(String(name)) ?? new Map<WebSocket, () => boolean>()
    this.sockets.set(String(name), known.set(socket, mayHear))
    socket.on('close', () => known.delete(socket))
  }

  isHeard = (name: Id) => !!this.sockets.get(String(name))?.size

  /** True when somebody listened. */
  send(name: Id, message: unknown): boolean {
    const known = this.sockets.get(String(name))
    for (const [socket, mayHear] of known ?? [])
      if (mayHear()) socket.send(JSON.stringify(message))
      else socket.terminate()
    return !!known?.size
  }

  /** Cuts all sockets under a name, as a lost connection would. */
  cut(name: Id) {
    for (const socket of this.sockets.get(String(name))?.keys() ?? []) socket.terminate()
  }
}
