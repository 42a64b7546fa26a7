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
import { dataOf, sendGet, sendPost } from '@/common/request'
import { roomColours } from '@/features/boardParts/colours'
import { useLiveBoard, type BoardLoad } from '@/features/boardParts/liveBoard'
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

/** A room's record, and when it arrived. */
type News = Pick<BoardRoom, 'tile' | 'at'>

const TYPE_FAILED = '获取房态信息失败'

/** The rooms of a store as live tiles. Owners name the store that they look at. */
export function useRoomBoard(onConditions: (lists: RoomConditions) => void, ownersStore?: Id) {
  const page = usePage()
  const { userInfo } = useSession()
  /** By id. A frame replaces one entry, so that only its tile is redrawn. */
  const rooms = shallowReactive(new Map<string, BoardRoom>())
  /** The room types in the order of the board, and the ids of the rooms of each. */
  const types = shallowRef<Choice[]>([])
  const idsOfType = shallowReactive(new Map<Id, string[]>())
  /** The ids of all rooms on the board. */
  const shown = computed(() => types.value.flatMap(({ id }) => idsOfType.get(id) ?? []))
  /** The chosen tab: a room state, "" for all rooms, or `OWN`. */
  const tabName = shallowRef<Id>('')
  const filterParams = shallowRef(noFilter)
  const colours = shallowRef(roomColours.read())
  let waiting = new Map<string, WaitEntry>()
  /** Records that frames have brought since the load began: the load's replies may be older. */
  const framed = new Map<string, News>()

  const { load, ...live } = useLiveBoard({
    ownersStore,
    choice: () => [String(tabName.value), filterParams.value],
    clear: () => idsOfType.clear(),
    readLists,
    readParts,
    frame,
    shown,
    partMissing: '部分房间未显示',
  })

  /** Changes which rooms the board shows. */
  function choose(tab: Id, filter = filterParams.value) {
    tabName.value = tab
    filterParams.value = filter
    return load()
  }

  function readLists() {
    colours.value = roomColours.read()
    return dataOf(sendGet('/api/staffApplet/room/getHomeInfoCondition', { storeId: ownersStore ?? '' }))
  }

  async function readParts(lists: RoomConditions, { isOvertaken, showPart }: BoardLoad) {
    framed.clear()
    onConditions(lists)
    const { roomTypeId } = filterParams.value
    types.value = lists.roomType.filter(({ id }) => id && (!roomTypeId || same(id, roomTypeId)))
    const parts = await Promise.all([
      loadWaiting(isOvertaken),
      ...types.value.map((type) => loadType(type, showPart)),
    ])
    return parts.every(Boolean) ? '' : TYPE_FAILED
  }

  /** Returns false if the list got lost: the board then shows no waiting guests. Whoever may not read it has none. */
  async function loadWaiting(isOvertaken: () => boolean) {
    const query = { roomCode: null, pageSelf: '0' }
    const asked = Date.now()
    const call = dataOf(sendPost('/api/staffApplet/customerWait/pageWait', query))
    const list = await call.catch(() => [])
    if (isOvertaken()) return false
    waiting = new Map(list.map((entry) => [String(entry.roomId), entry]))
    for (const [id, room] of rooms) {
      // The minutes of both count from the same moment: an older record is about to be replaced, and gets its wait then.
      if (room.at < asked) continue
      const wait = waiting.get(id)
      if (wait || room.wait) rooms.set(id, { ...room, wait })
    }
    return wasAnswered(call)
  }

  function loadType(type: Choice, showPart: BoardLoad['showPart']) {
    const { queryRoomCode, ...filter } = filterParams.value
    const own = tabName.value === OWN
    const query = {
      ...filter,
      id: own ? '' : tabName.value,
      staffId: own ? (userInfo.staffId ?? '') : '',
      roomTypeId: type.id,
      ...(ownersStore !== undefined && { storeId: ownersStore }),
    }
    const ask = () => dataOf(sendPost('/api/staffApplet/room/getHomeInfo', query))
    return showPart(ask, (tiles) => {
      if (!tiles && page.active.value) longToast(TYPE_FAILED)
      const found = (tiles ?? []).filter(
        ({ code, name }) => !queryRoomCode || code === queryRoomCode || name === queryRoomCode,
      )
      for (const tile of found) {
        const id = String(tile.id)
        redraw.drop(id)
        put(framed.get(id) ?? { tile, at: Date.now() }, type.name, waiting.get(id))
      }
      const ids = found.map(({ id }) => String(id))
      idsOfType.set(type.id, ids)
    })
  }

  const put = ({ tile, at }: News, typeName: string, wait?: WaitEntry) =>
    rooms.set(String(tile.id), { tile: roomRecord(tile), at, now: Date.now(), typeName, wait })

  /** A frame contains a room's new record, but not who is waiting for the room. */
  function frame({ code, data }: SocketFrame) {
    if (!isRoomFrame(code) || !data) return
    const news = { tile: data as RoomTile, at: Date.now() }
    const id = String(news.tile.id)
    framed.set(id, news)
    redraw.change(id, news)
  }

  const redraw = useRedraw<News>((id, news) => {
    const old = rooms.get(id)
    if (old && news) put(news, old.typeName)
    else if (old) rooms.set(id, { ...old, now: Date.now() })
  })
  page.every(60_000, () => {
    for (const [id, { tile }] of rooms) if (hasGuests(tile)) redraw.age(id)
  })

  return { ...live, load, choose, rooms, shown, tabName, filterParams, colours }
}
