import { onScopeDispose, shallowRef, type Ref } from 'vue'
import { device } from '@/device'

const MAX_RETRIES = 5
const HEARTBEAT = 25_000
/** An open link that has been silent for longer slept through its heartbeats, and frames with them. */
const SILENCE = 30_000
/** What a board has loaded may be older than a link that took longer to open. */
const SLOW = 1000

/** A message of the link: what changed, and its new record. */
export interface SocketFrame {
  code: number
  data?: unknown
}

interface Listener {
  /** Asked at every start; no link without one. */
  address: () => string | undefined
  frame: (frame: SocketFrame) => void
  /** The link is there after it was lost, or at last: frames sent meanwhile are gone, so load again. */
  reopened: () => void
}

/** One link to the store's live frames. It comes back by itself after a drop, and at once when the phone wakes up. */
export function liveLink({ address, frame, reopened }: Listener) {
  const connected = shallowRef(false)
  let socket: WebSocket | undefined
  let openAddress: string | undefined
  let retries = 0
  let dropped = false
  let lastWord = 0
  let heartbeat: ReturnType<typeof setTimeout> | undefined
  let retry: ReturnType<typeof setTimeout> | undefined

  /** Keeps the present link when it leads to the same address. */
  function start() {
    const wanted = address()
    if (socket && openAddress === wanted) return
    close()
    if (!wanted) return
    openAddress = wanted
    const mine = (socket = new WebSocket(wanted))
    const asked = Date.now()

    mine.onopen = () => {
      if (mine !== socket) return
      connected.value = true
      retries = 0
      arm(mine)
      if (dropped || Date.now() - asked > SLOW) reopened()
      dropped = false
    }
    mine.onmessage = ({ data }) => {
      if (mine !== socket) return
      lastWord = Date.now()
      const received = read(String(data))
      if (received?.code === 120) arm(mine)
      else if (received) frame(received)
    }
    mine.onclose = () => {
      if (mine !== socket) return
      close()
      dropped = true
      if (retries >= MAX_RETRIES) return console.info('live link: given up')
      retry = setTimeout(start, 1000 * 2 ** retries++)
    }
  }

  /** One heartbeat, a while after the link has opened or answered. */
  function arm(link: WebSocket) {
    lastWord = Date.now()
    clearTimeout(heartbeat)
    heartbeat = setTimeout(() => link.readyState === WebSocket.OPEN && link.send('heartbeat'), HEARTBEAT)
  }

  function close() {
    clearTimeout(heartbeat)
    clearTimeout(retry)
    const old = socket
    socket = undefined
    connected.value = false
    old?.close()
  }

  function wake() {
    if (connected.value && Date.now() - lastWord > SILENCE) {
      close()
      dropped = true
    }
    // Before the first start there is nothing to bring back.
    if (!dropped) return
    retries = 0
    start()
  }
  const sleepWell = device().onWake(wake)

  return {
    connected,
    start,
    end() {
      sleepWell()
      close()
    },
  }
}

/** A live link that ends with its board. What the board couldn't load it tries again when the network returns. */
export function useLiveLink({ failed, ...listener }: Listener & { failed: Ref<string> }) {
  const link = liveLink(listener)
  onScopeDispose(link.end)
  onScopeDispose(device().onWake(() => void (failed.value && listener.reopened())))
  return link
}

function read(text: string): SocketFrame | undefined {
  if (!text.includes('code')) return undefined
  try {
    return JSON.parse(text) as SocketFrame
  } catch {
    return undefined
  }
}
