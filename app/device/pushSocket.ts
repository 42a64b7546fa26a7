const RETRY = 5000

/** Receives push messages over a socket of the backend. Without an address there are none. */
export function pushSocket(address: string) {
  const receivers = new Set<(message: unknown) => void>()
  let current: WebSocket | undefined

  function connect() {
    const socket = new WebSocket(`${address}/push/${phoneId()}`)
    current = socket
    socket.onmessage = ({ data }) => {
      const message: unknown = JSON.parse(String(data))
      receivers.forEach((receive) => receive(message))
    }
    // A browser connects its sockets one after the other, so one that hangs would hold up the boards' live link.
    setTimeout(() => socket.readyState === WebSocket.CONNECTING && socket.close(), RETRY)
    socket.onclose = () => setTimeout(() => socket === current && connect(), RETRY)
  }

  return {
    clientId: async () => (address ? phoneId() : ''),
    onReceive(listener: (message: unknown) => void) {
      if (address && !receivers.size) connect()
      receivers.add(listener)
    },
    /** For a phone that has slept: its socket may be dead without having closed. */
    reopen() {
      if (!current) return
      const old = current
      connect()
      old.close()
    },
  }
}

/** A random id that this phone or browser keeps. */
export function phoneId() {
  const key = 'pushClientId'
  const known = localStorage.getItem(key)
  if (known) return known
  const fresh = [...crypto.getRandomValues(new Uint8Array(16))]
    .map((byte) => byte.toString(16).padStart(2, '0'))
    .join('')
  localStorage.setItem(key, fresh)
  return fresh
}
