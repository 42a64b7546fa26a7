import {
  hasGuests,
  isRoomFrame,
  same,
  type Choice,
  type Id,
  type RoomConditions,
  type RoomQuery,
  type RoomTile,
  type SocketFrame,
  type WaitEntry,
} from '@contract'
import { computed, shallowReactive, shallowRef } from 'vue'
import { longToast, wasAnswered } from '@/common/feedback'
import type { LoadState } from '@/common/load'
import { dataOf, reasonOf, sendGet, sendPost } from '@/common/request'
import { boardAddress } from '@/features/boardParts/address'
import { roomColours } from '@/features/boardParts/colours'
import { useLiveLink } from '@/features/boardParts/liveLink'
import { useRedraw } from '@/features/boardParts/redraw'
import { usePage } from '@/frame'
import { useSession } from '@/store/session'
import { roomRecord, type BoardRoom } from './tile'

/** The tab with the rooms that the user who is signed in has opened. */
export const OWN = 'wo'

/** A filter in addition to the tabs. An empty text matches all. */
export interface RoomFilter extends Pick<
  RoomQuery,
  'roomTypeId' | 'roomFloorName' | 'roomAreaId' | 'bedNumber'
> {
  /** The complete code or name of one room. */
  queryRoomCode: string
}
export const noFilter: RoomFilter = {
  queryRoomCode: '',
  roomTypeId: '',
  roomFloorName: '',
  roomAreaId: '',
  bedNumber: '',
}

interface Group extends Choice {
  rooms: string[]
}

/** A room's record, and when it arrived. */
type News = Pick<BoardRoom, 'tile' | 'at'>

const TYPE_FAILED = '获取房态信息失败'

/** The rooms of a store as they were loaded, kept up to date by live frames. */
export function useRoomBoard(board: { ownersStore?: Id }, onConditions: (lists: RoomConditions) => void) {
  const { userInfo } = useSession()
  /** By id. A frame replaces one entry, so that only its tile is redrawn. */
  const rooms = shallowReactive(new Map<string, BoardRoom>())
  /** The room types in the order of the board. */
  const groups = shallowRef<Group[]>([])
  /** The chosen tab: a room state, "" for all rooms, or `OWN`. */
  const tabName = shallowRef<Id>('')
  const filterParams = shallowRef(noFilter)
  const colours = shallowRef(roomColours())
  const loading = shallowRef(false)
  const failed = shallowRef('')
  /** True until one load has brought all rooms of the present choice. */
  const incomplete = shallowRef(false)
  let waiting = new Map<string, WaitEntry>()
  /** Records that frames have brought since the load began: the load's replies may be older. */
  const framed = new Map<string, News>()
  let newest = 0

  /** Changes which rooms the board shows. */
  function choose(tab: Id, filter = filterParams.value) {
    if (String(tab) !== String(tabName.value) || filter !== filterParams.value) {
      groups.value = []
      rooms.clear()
      failed.value = ''
      incomplete.value = true
    }
    tabName.value = tab
    filterParams.value = filter
    return load()
  }

  /** A load in the background shows no toast, and keeps the rooms that it can't update. */
  async function load({ inBackground = false } = {}) {
    if (!newest) incomplete.value = true
    const mine = ++newest
    framed.clear()
    colours.value = roomColours()
    loading.value = true
    let failure: string
    try {
      const storeId = board.ownersStore ?? ''
      const lists = await dataOf(sendGet('/api/staffApplet/room/getHomeInfoCondition', { storeId }))
      if (mine !== newest) return
      onConditions(lists)
      const { roomTypeId } = filterParams.value
      const types = lists.roomType.filter(({ id }) => id && (!roomTypeId || same(id, roomTypeId)))
      // Rooms that the board shows already stay until their type has been loaded.
      const before = groups.value
      groups.value = types.map((type) => ({
        ...type,
        rooms: before.find(({ id }) => same(id, type.id))?.rooms ?? [],
      }))
      const loads = [loadWaiting(mine), ...types.map((type) => loadType(type, mine, inBackground))]
      const answered = await Promise.all(loads)
      failure = answered.every(Boolean) ? '' : TYPE_FAILED
    } catch (error) {
      failure = reasonOf(error)
    }
    if (mine !== newest) return
    loading.value = false
    failed.value = failure
    if (!failure) incomplete.value = false
  }

  /** Returns true if the rooms of this type were loaded. */
  async function loadType(type: Choice, mine: number, inBackground: boolean) {
    const { queryRoomCode, ...filter } = filterParams.value
    const own = tabName.value === OWN
    const query = {
      ...filter,
      id: own ? '' : tabName.value,
      staffId: own ? (userInfo.staffId ?? '') : '',
      roomTypeId: type.id,
      ...(board.ownersStore !== undefined && { storeId: board.ownersStore }),
    }
    const tiles = await dataOf(sendPost('/api/staffApplet/room/getHomeInfo', query)).catch(() => undefined)
    if (mine !== newest || (!tiles && inBackground)) return false
    if (!tiles) {
      longToast(TYPE_FAILED)
      incomplete.value = true
    }
    const shown = (tiles ?? []).filter(
      ({ code, name }) => !queryRoomCode || code === queryRoomCode || name === queryRoomCode,
    )
    for (const tile of shown) {
      const id = String(tile.id)
      redraw.drop(id)
      put(framed.get(id) ?? { tile, at: Date.now() }, type.name, waiting.get(id))
    }
    groups.value = groups.value.map((group) =>
      group.id === type.id ? { ...group, rooms: shown.map(({ id }) => String(id)) } : group,
    )
    return !!tiles
  }

  const put = ({ tile, at }: News, typeName: string, wait?: WaitEntry) =>
    rooms.set(String(tile.id), { tile: roomRecord(tile), at, now: Date.now(), typeName, wait })

  /** Returns false if the list got lost: the board then shows no waiting guests. Whoever may not read it has none. */
  async function loadWaiting(mine: number) {
    const query = { roomCode: null, pageSelf: '0' }
    const call = dataOf(sendPost('/api/staffApplet/customerWait/pageWait', query))
    const list = await call.catch(() => [])
    if (mine !== newest) return false
    waiting = new Map(list.map((entry) => [String(entry.roomId), entry]))
    for (const [id, room] of rooms) {
      const wait = waiting.get(id)
      if (wait || room.wait) rooms.set(id, { ...room, wait })
    }
    return wasAnswered(call)
  }

  /** A frame contains a room's new record, but not who is waiting for the room. */
  function frame({ code, data }: SocketFrame) {
    if (!isRoomFrame(code) || !data) return
    const news = { tile: data as RoomTile, at: Date.now() }
    const id = String(news.tile.id)
    if (loading.value) framed.set(id, news)
    redraw.change(id, news)
  }

  const redraw = useRedraw<News>((id, news) => {
    const old = rooms.get(id)
    if (old && news) put(news, old.typeName)
    else if (old) rooms.set(id, { ...old, now: Date.now() })
  })
  usePage().every(60_000, () => {
    for (const [id, { tile }] of rooms) if (hasGuests(tile)) redraw.age(id)
  })

  const link = useLiveLink({
    address: () => boardAddress(board.ownersStore),
    frame,
    reopened: () => load({ inBackground: true }),
    failed,
  })

  const shown = computed(() => groups.value.flatMap((group) => group.rooms))
  const state: LoadState = {
    // The first rooms are shown before all have been loaded. But "no rooms" is only certain after the whole load.
    data: computed(() => (incomplete.value && !shown.value.length ? undefined : shown.value)),
    loading,
    failed,
    reload: () => load(),
  }

  return {
    rooms,
    /** The ids of the rooms on the board, in the order of their types. */
    shown,
    state,
    stale: link.stale,
    catchUpIfBehind: link.catchUpIfBehind,
    tabName,
    filterParams,
    colours,
    choose,
    load,
    initSocket: link.start,
  }
}
