const RETRY = 5000

/** Push messages over a socket of the backend. Without an address there is no push. */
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
    // A browser opens one socket at a time: an attempt that hangs would hold up the live link of the boards.
    setTimeout(() => socket.readyState === WebSocket.CONNECTING && socket.close(), RETRY)
    socket.onclose = () => setTimeout(() => socket === current && connect(), RETRY)
  }

  return {
    clientId: async () => (address ? phoneId() : ''),
    onReceive(listener: (message: unknown) => void) {
      if (address && !receivers.size) connect()
      receivers.add(listener)
    },
    /** The socket of a phone that has slept may be dead without a sign of it. */
    reopen() {
      if (!current) return
      const old = current
      connect()
      old.close()
    },
  }
}

/** An id that this phone or browser has made up for itself. */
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
