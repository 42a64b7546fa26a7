import { livePathOf, type Id, type SocketFrame } from '@contract'
import { computed, shallowRef, type Ref } from 'vue'
import { ws_config } from '@/common/config'
import type { LoadState } from '@/common/load'
import { readTwice } from '@/common/looks'
import { reasonOf } from '@/common/request'
import { usePage } from '@/frame'
import { notePlaces } from '@/frame/places'
import { useSession } from '@/store/session'
import { useLiveLink } from './liveLink'

/** A part of the board without a reply for so long is asked for once more. */
const PATIENCE = 10_000
/** How long after a failure the board loads again. The wait grows up to a minute. */
const AGAIN = 5000
const MINUTE = 60_000

/** What a board needs to know of a load that is under way. */
export interface BoardLoad {
  /** True once a newer load has begun: this one must then change nothing any more. */
  isOvertaken: () => boolean
  /**
   * Loads a part of the board: calls `show` with the reply, and returns true. If the request fails twice, it returns
   * false. A load in the background then leaves the part as it is; any other calls `show` without a reply.
   */
  showPart: <Reply>(ask: () => Promise<Reply>, show: (reply?: Reply) => void) => Promise<boolean>
}

interface Board<Lists> {
  /** Only for owners: the store that they look at. */
  ownersStore?: Id
  /** What the user has chosen to see, as plain values. When it has changed, a load begins with `clear`. */
  choice: () => unknown
  clear: () => void
  /** A load begins with this: it tells which parts the board has. */
  readLists: () => Promise<Lists>
  /** Loads all parts. Returns "", or what has failed. */
  readParts: (lists: Lists, load: BoardLoad) => Promise<string>
  frame: (frame: SocketFrame) => void
  /** What is on the board. */
  shown: Readonly<Ref<unknown[]>>
  /** The notice for a board of which a part is missing. */
  partMissing: string
}

/** Loads a board whenever the page asks for it, and from `initSocket` on keeps it up to date by live frames. */
export function useLiveBoard<Lists>(board: Board<Lists>) {
  const { ownersStore, choice, clear, readLists, readParts, frame, shown, partMissing } = board
  const page = usePage()
  const loading = shallowRef(false)
  const failed = shallowRef('')
  /** True while a part of the present choice is missing. */
  const incomplete = shallowRef(false)
  let loadedFor: string | undefined
  let newest = 0
  let pause = AGAIN

  let ahead: Promise<Lists> | undefined
  /** For a host that has to wait before it can load the board: what a load begins with is then there already. */
  function readAhead() {
    ahead = readLists()
    ahead.catch(() => {})
  }
  function takeLists() {
    const early = ahead?.catch(readLists)
    ahead = undefined
    return early ?? readLists()
  }

  /** Returns what has failed. A load that a newer one has overtaken returns "". */
  async function load({ inBackground = false } = {}) {
    const mine = ++newest
    const isOvertaken = () => mine !== newest
    const chosen = JSON.stringify(choice())
    if (chosen !== loadedFor) {
      loadedFor = chosen
      clear()
      failed.value = ''
      incomplete.value = true
    }
    loading.value = true
    let isWhole = false
    const showPart: BoardLoad['showPart'] = async (ask, show) => {
      const reply = await readTwice(ask, PATIENCE)
      if (!reply) isWhole = false
      if (isOvertaken() || (!reply && inBackground)) return false
      if (!reply) incomplete.value = true
      void notePlaces()
      show(reply)
      return !!reply
    }
    async function read() {
      const lists = await takeLists()
      if (isOvertaken()) return ''
      isWhole = true
      return readParts(lists, { isOvertaken, showPart })
    }
    const failure = await read().catch(reasonOf)
    if (isOvertaken()) return ''
    loading.value = false
    failed.value = failure
    if (isWhole) incomplete.value = false
    if (failure)
      page.later(pause, () => page.active.value && !isOvertaken() && void load({ inBackground: true }))
    pause = failure ? Math.min(2 * pause, MINUTE) : AGAIN
    return failure
  }

  const { start, stale, ...link } = useLiveLink({
    /** Leads to the store of the staff login, or to the one that an owner looks at. */
    address() {
      const { isOwner, userInfo, homeAppletUser } = useSession()
      const store = isOwner ? ownersStore : userInfo.storeId
      const person = isOwner ? homeAppletUser?.id : userInfo.staffId
      return store && person ? ws_config + livePathOf(store, person) : undefined
    },
    frame,
    // Before the first load there is nothing that could be out of date.
    reload: () => (loadedFor === undefined ? undefined : load({ inBackground: true })),
    loading,
    failed,
  })
  const state: LoadState = {
    // The first tiles are shown before all have been loaded. But "nothing there" is only certain after a whole load.
    data: computed(() => (incomplete.value && !shown.value.length ? undefined : shown.value)),
    loading,
    failed,
    reload: () => load(),
  }
  /** What the user has to know of the tiles that they see, see `BoardNotice`. */
  const notice = computed(() => {
    if (!state.data.value || !(stale.value || (incomplete.value && failed.value))) return ''
    return incomplete.value ? partMissing : '连接异常，显示的可能不是最新状态'
  })
  return { ...link, load, readAhead, state, notice, initSocket: start }
}
