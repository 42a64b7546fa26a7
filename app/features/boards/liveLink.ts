import { frameCodes, HEARTBEAT, type SocketFrame } from '@contract'
import { onScopeDispose, shallowRef, watch, type Ref } from 'vue'
import { checkLogin } from '@/common/request'
import { device } from '@/device'
import { latest, usePage } from '@/frame'

/** The waits before the first tries after a drop. */
const RETRIES = [1000, 2000, 4000, 8000, 16_000]
/** The wait before every further try: a backend that is back sends no word of it. */
const KEEP_TRYING = 10_000
const BETWEEN_HEARTBEATS = 25_000
/** How long a connection may take to open, a heartbeat to be answered, and a board to be behind without saying so. */
const PATIENCE = 10_000
/** What a board has loaded may be older than a link that took longer to open. */
const SLOW = 1000
const MINUTE = 60_000

interface Board {
  /** Asked at every start; no link without one. */
  address: () => string | undefined
  frame: (frame: SocketFrame) => void
  /**
   * The board may have missed something: it loads again, in the background. When that fails it keeps its tiles, shows
   * no toast and sets `failed`. Its promise tells when that load has ended.
   */
  reopened: () => unknown
  /** Why the board's last load failed, in whole or in part. It holds until a load has succeeded. */
  failed: Readonly<Ref<string>>
}

/**
 * Keeps a board true, from `start` until the board ends: one link to the store's live frames that comes back by itself,
 * and another load after every gap and every failure. While `stale`, the board shows `NotLive`.
 */
export function useLiveLink({ address, frame, reopened, failed }: Board) {
  const page = usePage()
  const catchingUp = shallowRef(false)
  const catchUp = latest(
    async () => {
      catchingUp.value = true
      await reopened()
    },
    () => (catchingUp.value = false),
  )
  const link = liveLink({ address, frame, reopened: catchUp, wanted: () => page.active.value })
  onScopeDispose(link.end)

  const stale = shallowRef(false)
  let stopWaiting = () => {}
  watch(
    () => link.lost.value || catchingUp.value || !!failed.value,
    (behind) => {
      stopWaiting()
      if (behind) stopWaiting = page.later(PATIENCE, () => (stale.value = true))
      else stale.value = false
    },
  )
  page.every(MINUTE, () => failed.value && catchUp())
  watch(page.active, (shown) => shown && link.lost.value && link.start())

  // Nothing tells whether a link has outlived a sleep or a change of network, and asking it takes longer than a new one.
  onScopeDispose(
    device().onWake(() => {
      link.renew()
      if (failed.value) void catchUp()
    }),
  )
  return { start: link.start, stale }
}

/** The connection itself. After its first retries it goes on trying for as long as it is `wanted`. */
function liveLink({ address, frame, reopened, wanted }: Omit<Board, 'failed'> & { wanted: () => boolean }) {
  /** There should be a link, and none is open. */
  const lost = shallowRef(false)
  let socket: WebSocket | undefined
  let leadsTo: string | undefined
  let retries = 0
  /** Frames may have gone by unheard. */
  let missed = false
  /** Whether this backend answers heartbeats at all; unknown before the first one. */
  let answers: boolean | undefined
  /** The link waits for one thing at a time: its opening, the next heartbeat, that one's answer, or the next try. */
  let timer: ReturnType<typeof setTimeout> | undefined
  function after(ms: number, next: () => void) {
    clearTimeout(timer)
    timer = setTimeout(next, ms)
  }

  /** Keeps the present link when it leads to the same address. */
  function start() {
    const to = address()
    if (socket && leadsTo === to) return
    close()
    leadsTo = to
    lost.value = !!to
    if (!to) return
    const link = (socket = new WebSocket(to))
    const asked = Date.now()
    after(PATIENCE, () => tryAgain(PATIENCE))

    link.onopen = () => {
      lost.value = false
      retries = 0
      after(BETWEEN_HEARTBEATS, beat)
      if (missed || Date.now() - asked > SLOW) reopened()
      missed = false
    }
    link.onmessage = ({ data }) => {
      const received = read(String(data))
      if (received?.code === frameCodes.heartbeatReply) {
        answers = true
        after(BETWEEN_HEARTBEATS, beat)
      } else if (received) frame(received)
    }
    link.onclose = () => {
      // A link that is turned away isn't told why.
      if (lost.value) checkLogin()
      tryAgain()
    }
  }

  function beat() {
    if (answers !== false) after(PATIENCE, unanswered)
    socket?.send(HEARTBEAT)
  }

  function unanswered() {
    // The very first link may have died young: it is replaced once, before the backend counts as one that never answers.
    answers ??= false
    tryAgain()
  }

  /** `waited`: the part of the wait that a hanging attempt has used up. */
  function tryAgain(waited = 0) {
    close()
    lost.value = missed = true
    const wait = RETRIES[retries++]
    if (wait) after(Math.max(wait - waited, 0), start)
    else after(KEEP_TRYING - waited, () => wanted() && start())
  }

  function close() {
    clearTimeout(timer)
    if (!socket) return
    socket.onopen = socket.onmessage = socket.onclose = null
    socket.close()
    socket = undefined
  }

  /** A new connection at once, whatever became of the old one. */
  function renew() {
    if (!leadsTo) return
    close()
    missed = true
    retries = 0
    start()
  }

  return { lost, start, renew, end: close }
}

function read(text: string): SocketFrame | undefined {
  if (!text.includes('code')) return undefined
  try {
    return JSON.parse(text) as SocketFrame
  } catch {
    return undefined
  }
}
