import type { Id } from '@contract'
import type { WebSocket } from 'ws'

/**
 * Open web sockets in groups: the live links of a store under its id, the phones at the push service under their client
 * id.
 */
export class Links {
  private readonly sockets = new Map<string, Map<WebSocket, () => boolean>>()

  /** `mayHear` is called again before every message, because a login can end while its link is open. */
  add(name: Id, socket: WebSocket, mayHear = () => true) {
    const known = this.sockets.get(String(name)) ?? new Map<WebSocket, () => boolean>()
    this.sockets.set(String(name), known.set(socket, mayHear))
    socket.on('close', () => known.delete(socket))
  }

  isHeard = (name: Id) => !!this.sockets.get(String(name))?.size

  /** Returns true if anybody is connected under this name. */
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
