import { livePathOf, type Id, type SocketFrame } from '@contract'
import { computed, shallowRef, type Ref } from 'vue'
import { ws_config } from '@/common/config'
import type { LoadState } from '@/common/load'
import { reasonOf } from '@/common/request'
import { notePlaces } from '@/frame/places'
import { useSession } from '@/store/session'
import { useLiveLink } from './liveLink'

/** What a board needs to know of a load that is under way. */
export interface BoardLoad {
  /** True once a newer load has begun: this one must then change nothing any more. */
  isOvertaken: () => boolean
  /**
   * Loads a part of the board: calls `show` with the reply, and returns true. If the request fails, it returns false.
   * A load in the background then leaves the part as it is; any other calls `show` without a reply.
   */
  showPart: <Reply>(request: Promise<Reply>, show: (reply?: Reply) => void) => Promise<boolean>
}

interface Board {
  /** Only for owners: the store that they look at. */
  ownersStore?: Id
  /** What the user has chosen to see, as plain values. When it has changed, a load begins with `clear`. */
  choice: () => unknown
  clear: () => void
  /** Loads everything. Returns "", or what has failed. */
  read: (load: BoardLoad) => Promise<string>
  frame: (frame: SocketFrame) => void
  /** What is on the board. */
  shown: Readonly<Ref<unknown[]>>
}

/** Loads a board whenever the page asks for it, and from `initSocket` on keeps it up to date by live frames. */
export function useLiveBoard({ ownersStore, choice, clear, read, frame, shown }: Board) {
  const loading = shallowRef(false)
  const failed = shallowRef('')
  /** True until one load has brought everything of the present choice. */
  const incomplete = shallowRef(false)
  let loadedFor: string | undefined
  let newest = 0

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
    const showPart: BoardLoad['showPart'] = async (request, show) => {
      const reply = await request.catch(() => undefined)
      if (isOvertaken() || (!reply && inBackground)) return false
      if (!reply) incomplete.value = true
      if (inBackground) notePlaces()
      show(reply)
      return !!reply
    }
    const failure = await read({ isOvertaken, showPart }).catch(reasonOf)
    if (isOvertaken()) return ''
    loading.value = false
    failed.value = failure
    if (!failure) incomplete.value = false
    return failure
  }

  const { start, ...link } = useLiveLink({
    /** Leads to the store of the staff login, or to the one that an owner looks at. */
    address() {
      const { isOwner, userInfo, homeAppletUser } = useSession()
      const store = isOwner ? ownersStore : userInfo.storeId
      const person = isOwner ? homeAppletUser?.id : userInfo.staffId
      return store && person ? ws_config + livePathOf(store, person) : undefined
    },
    frame,
    reload: () => load({ inBackground: true }),
    failed,
  })
  const state: LoadState = {
    // The first tiles are shown before all have been loaded. But "nothing there" is only certain after a whole load.
    data: computed(() => (incomplete.value && !shown.value.length ? undefined : shown.value)),
    loading,
    failed,
    reload: () => load(),
  }
  return { ...link, load, state, initSocket: start }
}
