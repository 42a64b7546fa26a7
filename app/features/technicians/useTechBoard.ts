import { same, type Id, type QueueMove, type StateEntry } from '@contract'
import { computed, ref, shallowRef } from 'vue'
import { dataOf, sendPost } from '@/common/request'
import { boardAddress } from '@/features/boards/address'
import { say } from '@/common/answers'
import { techColours } from '@/features/boards/colours'
import { useLiveLink, type SocketFrame } from '@/features/boards/liveLink'
import { usePage } from '@/frame'
import { found, moved, type BoardGroup } from './queue'

const isMove = (code: number) => (code >= 1000 && code <= 1021) || code === 1201 || code === 1202
const RELOAD = 1211

/** The technicians of a store in their queue groups, as they are this minute. Owners name the store that they look at. */
export function useTechBoard(ownersStore?: Id) {
  const page = usePage()
  const colours = shallowRef(techColours())
  /** Search text. */
  const queryRoomCode = ref('')
  /** The chosen group and the chosen state; the empty text is all of them. */
  const groupId = ref<Id>('')
  const roomStatus = ref('')
  const roomStatusList = shallowRef<StateEntry[]>([])
  const groups = shallowRef<BoardGroup[]>([])
  const nowRoomsNumber = ref(0)
  const loading = ref(false)
  const failed = ref('')
  /** The minute that the tiles stand at. */
  const now = ref(Date.now())

  let newest = 0
  let filter = ''
  let stopAging = () => {}
  /** Groups whose technicians moved while they were being read: the reply may be older than the move. */
  const stirred = new Set<string>()

  function fail(text: string) {
    failed.value = text
    say(text)
  }

  /** Loads anew. Done half a second after the first reply, when a pull-down may end; the groups fill in as they come. */
  async function getRoomStateAndGroup() {
    const mine = ++newest
    colours.value = techColours()
    loading.value = true
    const wantedFilter = `${roomStatus.value}/${groupId.value}`
    // What was loaded for another choice mustn't stand under the new one.
    if (wantedFilter !== filter) groups.value = groups.value.map((group) => ({ ...group, seats: [] }))
    filter = wantedFilter
    try {
      const { statusList, groupList } = await dataOf(
        sendPost(
          '/api/staffApplet/room/getStaffStateGroupCount',
          ownersStore === undefined
            ? { status: roomStatus.value, groupId: groupId.value }
            : {
                status: same(roomStatus.value, 0) ? '' : roomStatus.value,
                groupId: groupId.value,
                storeId: ownersStore,
              },
          'JSON',
        ),
      )
      if (mine !== newest) return
      roomStatusList.value = statusList
      const seatsOf = (id: Id) => groups.value.find((group) => same(group.groupId, id))?.seats ?? []
      groups.value = groupList.map((group) => ({ ...group, seats: seatsOf(group.groupId) }))
      const chosen = statusList.find(({ status }) => status === roomStatus.value)
      if (chosen) nowRoomsNumber.value = numberIn(chosen.name)
      failed.value = ''
    } catch {
      if (mine !== newest) return
      loading.value = false
      return fail('获取失败')
    }
    stopAging()
    stopAging = page.every(60_000, () => (now.value = Date.now()))
    const wanted = groups.value
      .map((group) => group.groupId)
      .filter((id) => (groupId.value === '' ? id !== '' : same(id, groupId.value)))
    void Promise.all(wanted.map((id) => loadGroup(id, mine))).then(() => {
      if (mine === newest) loading.value = false
    })
    await new Promise((done) => setTimeout(done, 500))
  }

  async function loadGroup(id: Id, load: number) {
    do {
      stirred.delete(String(id))
      let seats: BoardGroup['seats'] = []
      try {
        const list = await dataOf(
          sendPost(
            '/api/staffApplet/room/getStaffListByGroupId',
            { id: roomStatus.value, groupId: id, roomTypeId: '', storeId: ownersStore ?? '' },
            'JSON',
          ),
        )
        seats = list.map((tech) => ({ tech, since: Date.now() }))
      } catch {
        if (load === newest) fail('获取钟房信息失败')
      }
      if (load !== newest) return
      groups.value = groups.value.map((group) => (same(group.groupId, id) ? { ...group, seats } : group))
    } while (stirred.has(String(id)))
  }

  function onFrame({ code, data }: SocketFrame) {
    if (code === RELOAD) void getRoomStateAndGroup()
    if (!isMove(code)) return
    for (const move of (data as { groupList?: QueueMove[] } | undefined)?.groupList ?? []) {
      stirred.add(String(move.groupId))
      groups.value = moved(groups.value, move, Date.now())
    }
  }
  const link = useLiveLink({
    address: () => boardAddress(ownersStore),
    frame: onFrame,
    reopened: () => void getRoomStateAndGroup(),
    failed,
  })

  return {
    colours,
    queryRoomCode,
    groupId,
    roomStatus,
    roomStatusList,
    groups,
    nowRoomsNumber,
    loading,
    failed,
    now,
    shown: computed(() => found(groups.value, queryRoomCode.value)),
    getRoomStateAndGroup,
    initSocket: link.start,
  }
}

/** The number in the parentheses of a state's name, "全部(12)". */
function numberIn(name: string) {
  const number = /\((.*?)\)/.exec(name)?.[1]
  if (number === undefined) throw new Error(`no number in ${name}`)
  return Number(number)
}
