import { frameCodes, HEARTBEAT, type SocketFrame } from '@contract'
import { onScopeDispose, shallowRef, watch, type Ref } from 'vue'
import { checkLogin } from '@/common/request'
import { device } from '@/device'
import { onShow, usePage } from '@/frame'

/** Milliseconds before each of the first attempts after a drop. */
const RETRIES = [1000, 2000, 4000, 8000, 16_000]
/** Milliseconds before every further attempt. They go on, because a backend that is back doesn't announce it. */
const KEEP_TRYING = 10_000
const BETWEEN_HEARTBEATS = 25_000
/**
 * How long a connection may take to open, a heartbeat may wait for its reply, and a board may be out of date before
 * it says so.
 */
const PATIENCE = 10_000
/** If the link takes longer to open, what the board has loaded meanwhile may be out of date. */
const SLOW = 1000
const MINUTE = 60_000
/** What this phone has changed comes back as a frame, at the latest so long after the reply. */
const ECHO = 1500

interface Board {
  /** Called at every start. While it returns undefined, there is no link, and it is called again. */
  address: () => string | undefined
  frame: (frame: SocketFrame) => void
  /**
   * Loads the board again in the background, because it may have missed something. If that fails, the board keeps its
   * tiles, shows no toast and sets `failed`. The promise settles when the load has ended.
   */
  reload: () => unknown
  loading: Readonly<Ref<boolean>>
  /** Why the board's last load failed, wholly or in part; "" after a successful one. */
  failed: Readonly<Ref<string>>
}

/**
 * Keeps a board up to date from `start` until its component ends. One link to the store's live frames reconnects by
 * itself, and the board loads again after every gap. `stale` is true while the board may be out of date.
 */
export function useLiveLink({ address, frame, reload, loading, failed }: Board) {
  const page = usePage()
  const link = liveLink({ address, frame, reopened: reload, wanted: () => page.active.value })
  onScopeDispose(link.end)

  const stale = shallowRef(false)
  let stopWaiting = () => {}
  watch(
    () => link.lost.value || !!failed.value || loading.value,
    (behind) => {
      stopWaiting()
      if (behind) stopWaiting = page.later(PATIENCE, () => (stale.value = true))
      else stale.value = false
    },
  )
  page.every(MINUTE, () => link.lost.value && reload())
  watch(page.active, (shown) => {
    if (!shown) return
    if (link.lost.value || failed.value) reload()
    if (link.lost.value) link.start()
  })

  // A link may be dead without knowing it: after a sleep or a change of network, when the user has acted on a tile that
  // was no longer true, and when it brings nothing back of what this phone has changed.
  onShow((woken) => woken && link.doubt())
  onScopeDispose(
    device().onWake(() => {
      link.doubt()
      if (failed.value) reload()
    }),
  )
  page.listen('ownChange', (sentAt) => {
    // A covered board loads as soon as it shows again, and doesn't hold up the page above it until then.
    if (link.lost.value) return void (page.active.value && reload())
    // Not all that concerns guests or tags shows on a board and brings a frame. But a link that lives answers this.
    link.greet()
    // On a slow line, its answer takes about as long as the reply to the change did.
    const wait = Math.min(Math.max(ECHO, 2 * (Date.now() - sentAt)), PATIENCE)
    page.later(wait, () => link.heardAt() < sentAt && !link.lost.value && link.doubt())
  })
  return { start: link.start, stale }
}

interface Connection extends Pick<Board, 'address' | 'frame'> {
  /** Called when it is open again, and live frames may have been missed. */
  reopened: () => void
  /** After its first attempts, it only goes on trying while this returns true. */
  wanted: () => boolean
}

function liveLink({ address, frame, reopened, wanted }: Connection) {
  /** True if there should be a link, but none is open. */
  const lost = shallowRef(false)
  let socket: WebSocket | undefined
  let leadsTo: string | undefined
  let retries = 0
  let openedAt = 0
  let heardAt = 0
  /** True if live frames may have been missed. */
  let missed = false
  /** Whether this backend replies to heartbeats at all; undefined until that is known. */
  let answers: boolean | undefined
  /**
   * One timer is enough, because the link only ever waits for one thing: to open, to send a heartbeat, to get its
   * reply, or to try again.
   */
  let timer: ReturnType<typeof setTimeout> | undefined
  function after(ms: number, next: () => void) {
    clearTimeout(timer)
    timer = setTimeout(next, ms)
  }

  /** Opens a link, unless there is one with the same address. */
  function start() {
    const to = address()
    if (socket && leadsTo === to) return
    close()
    leadsTo = to
    lost.value = true
    if (!to) return tryAgain()
    const link = (socket = new WebSocket(to))
    const asked = (openedAt = Date.now())
    after(PATIENCE, () => tryAgain(PATIENCE))

    link.onopen = () => {
      lost.value = false
      retries = 0
      after(BETWEEN_HEARTBEATS, beat)
      if (missed || Date.now() - asked > SLOW) reopened()
      missed = false
    }
    link.onmessage = ({ data }) => {
      heardAt = Date.now()
      const received = read(String(data))
      if (received?.code === frameCodes.heartbeatReply) {
        answers = true
        after(BETWEEN_HEARTBEATS, beat)
      } else if (received) frame(received)
    }
    link.onclose = () => {
      // The backend may have refused the link because the login has ended. A socket isn't told the reason, so this
      // asks for it.
      if (lost.value) checkLogin()
      tryAgain()
    }
  }

  function beat() {
    if (answers !== false) after(PATIENCE, unanswered)
    greet()
  }

  const greet = () => socket?.send(HEARTBEAT)

  function unanswered() {
    // No heartbeat has had a reply yet. Either this link is dead, or the backend never replies: it is replaced once,
    // and after that the backend counts as one that never replies.
    answers ??= false
    tryAgain()
  }

  /** `waited` is the time that a hanging attempt has already taken, which counts towards the wait. */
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

  /**
   * For when the link may be dead: opens a new one at once, because to test the old one takes longer. One that has only
   * just been opened is in no doubt: there are often several signs of the same gap.
   */
  function doubt() {
    if (!leadsTo || Date.now() - openedAt < SLOW) return
    close()
    missed = true
    retries = 0
    start()
  }

  return { lost, heardAt: () => heardAt, greet, start, doubt, end: close }
}

function read(text: string): SocketFrame | undefined {
  if (!text.includes('code')) return undefined
  try {
    return JSON.parse(text) as SocketFrame
  } catch {
    return undefined
  }
}
