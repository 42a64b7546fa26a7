import {
  same,
  type Choice,
  type Id,
  type RoomConditions,
  type RoomQuery,
  type RoomTile,
  type WaitEntry,
} from '@contract'
import { computed, shallowReactive, shallowRef } from 'vue'
import { dataOf, reasonOf, sendGet, sendPost } from '@/common/request'
import { boardAddress } from '@/features/boards/address'
import { say } from '@/common/answers'
import { roomColours } from '@/features/boards/colours'
import { useLiveLink, type SocketFrame } from '@/features/boards/liveLink'
import { usePage } from '@/frame'
import { useSession } from '@/store/session'
import { roomRecord, type BoardRoom } from './tile'

/** The tab with the rooms that the signed-in person has received. */
export const OWN = 'wo'

/** Narrows the board further than its tabs do; the empty text means any. */
export interface RoomFilter extends Pick<
  RoomQuery,
  'roomTypeId' | 'roomFloorName' | 'roomAreaId' | 'bedNumber'
> {
  /** Code or name of one room, in full. */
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

const AT_A_TIME = 2
const isRoomFrame = (code: number) => (code >= 1100 && code <= 1130) || code === 1137

/** The rooms of a store as they were loaded, and as live frames have changed them since. */
export function useRoomBoard(board: { ownersStore?: Id }, onConditions: (lists: RoomConditions) => void) {
  const { userInfo } = useSession()
  /** By id: a frame replaces one entry, and only its tile draws again. */
  const rooms = shallowReactive(new Map<string, BoardRoom>())
  /** The room types in their order. */
  const groups = shallowRef<Group[]>([])
  /** A room state, the empty text for all, or the own rooms. */
  const tabName = shallowRef<Id>('')
  const filterParams = shallowRef(noFilter)
  const colours = shallowRef(roomColours())
  const loading = shallowRef(false)
  const failed = shallowRef('')
  let waiting = new Map<string, WaitEntry>()
  /** What frames have brought since the load began: its replies may be older. */
  const framed = new Map<string, RoomTile>()
  /** Rooms that wait to be drawn anew: a few at a time, so that the screen never stands still. */
  const undrawn = new Map<string, RoomTile | undefined>()
  let newest = 0

  /** Shows other rooms than before. */
  function choose(tab: Id, filter = filterParams.value) {
    if (String(tab) !== String(tabName.value) || filter !== filterParams.value) {
      groups.value = []
      rooms.clear()
    }
    tabName.value = tab
    filterParams.value = filter
    return load()
  }

  async function load() {
    const mine = ++newest
    framed.clear()
    colours.value = roomColours()
    loading.value = true
    failed.value = ''
    try {
      const storeId = board.ownersStore ?? ''
      const lists = await dataOf(sendGet('/api/staffApplet/room/getHomeInfoCondition', { storeId }, 'JSON'))
      if (mine !== newest) return
      onConditions(lists)
      const { roomTypeId } = filterParams.value
      const types = lists.roomType.filter(({ id }) => id && (!roomTypeId || same(id, roomTypeId)))
      // Rooms that are on the board already stay until their type has answered.
      const before = groups.value
      groups.value = types.map((type) => ({
        ...type,
        rooms: before.find(({ id }) => same(id, type.id))?.rooms ?? [],
      }))
      void loadWaiting(mine)
      await Promise.all(types.map((type) => loadType(type, mine)))
    } catch (error) {
      if (mine === newest) failed.value = reasonOf(error)
    }
    if (mine === newest) loading.value = false
  }

  async function loadType(type: Choice, mine: number) {
    const { queryRoomCode, ...filter } = filterParams.value
    const own = tabName.value === OWN
    const query = {
      ...filter,
      id: own ? '' : tabName.value,
      staffId: own ? (userInfo.staffId ?? '') : '',
      roomTypeId: type.id,
      ...(board.ownersStore !== undefined && { storeId: board.ownersStore }),
    }
    let tiles: RoomTile[] = []
    try {
      tiles = await dataOf(sendPost('/api/staffApplet/room/getHomeInfo', query, 'JSON'))
    } catch {
      if (mine !== newest) return
      failed.value = '获取房态信息失败'
      say(failed.value)
    }
    if (mine !== newest) return
    const shown = tiles.filter(
      ({ code, name }) => !queryRoomCode || code === queryRoomCode || name === queryRoomCode,
    )
    for (const tile of shown) {
      const id = String(tile.id)
      put(framed.get(id) ?? tile, type.name, waiting.get(id))
    }
    groups.value = groups.value.map((group) =>
      group.id === type.id ? { ...group, rooms: shown.map(({ id }) => String(id)) } : group,
    )
  }

  const put = (tile: RoomTile, typeName: string, wait?: WaitEntry) =>
    rooms.set(String(tile.id), {
      tile: roomRecord(tile),
      at: Date.now(),
      now: Date.now(),
      typeName,
      wait,
    })

  async function loadWaiting(mine: number) {
    const query = { roomCode: null, pageSelf: '0' }
    const call = sendPost('/api/staffApplet/customerWait/pageWait', query, 'JSON')
    // Without the list nobody is said to wait.
    const list = await dataOf(call).catch(() => [])
    if (mine !== newest) return
    waiting = new Map(list.map((entry) => [String(entry.roomId), entry]))
    for (const [id, room] of rooms) {
      const wait = waiting.get(id)
      if (wait || room.wait) rooms.set(id, { ...room, wait })
    }
  }

  /** A frame brings a room's new record. It doesn't know who waits for the room. */
  function frame({ code, data }: SocketFrame) {
    if (!isRoomFrame(code) || !data) return
    const tile = data as RoomTile
    if (loading.value) framed.set(String(tile.id), tile)
    drawSoon(String(tile.id), tile)
  }

  /** Draws a room with its new record, or with the minutes that its record has come to. */
  function drawSoon(id: string, tile = undrawn.get(id)) {
    if (!undrawn.size) requestAnimationFrame(drawSome)
    undrawn.set(id, tile)
  }
  function drawSome() {
    for (const [id, tile] of [...undrawn].slice(0, AT_A_TIME)) {
      undrawn.delete(id)
      const old = rooms.get(id)
      if (old && tile) put(tile, old.typeName)
      else if (old) rooms.set(id, { ...old, now: Date.now() })
    }
    if (undrawn.size) requestAnimationFrame(drawSome)
  }
  usePage().every(60_000, () => {
    for (const [id, { tile }] of rooms) if (['1', '6'].includes(tile.status)) drawSoon(id)
  })

  const link = useLiveLink({ address: () => boardAddress(board.ownersStore), frame, reopened: load, failed })

  return {
    rooms,
    groups,
    nowHomesNumber: computed(() => groups.value.reduce((sum, group) => sum + group.rooms.length, 0)),
    tabName,
    colours,
    loading,
    failed,
    choose,
    load,
    initSocket: link.start,
  }
}
