import {
  frameCodes,
  isTechnicianFrame,
  same,
  type Api,
  type Id,
  type QueueMove,
  type SocketFrame,
  type StateEntry,
} from '@contract'
import { computed, ref, shallowRef, watch } from 'vue'
import { longToast } from '@/common/feedback'
import { dataOf, sendPost } from '@/common/request'
import { techColours } from '@/features/boardParts/colours'
import { useLiveBoard, type BoardLoad } from '@/features/boardParts/liveBoard'
import { usePage } from '@/frame'
import { found } from './queue'
import { queueOf } from './requests'
import { useQueues } from './useQueues'

const MINUTE = 60_000
/** How long news waits for a load that is under way. */
const PATIENCE = 10_000
const FAILED = '获取失败'

type Counts = Api['POST /api/staffApplet/room/getStaffStateGroupCount']['data']

/** The technicians of a store in their queue groups, as they are this minute. Owners name the store that they look at. */
export function useTechBoard(ownersStore?: Id) {
  const page = usePage()
  const queues = useQueues()
  const colours = shallowRef(techColours.read())
  /** Search text. */
  const queryRoomCode = ref('')
  /** The chosen group and the chosen state; the empty text is all of them. */
  const groupId = ref<Id>('')
  const roomStatus = ref('')
  const roomStatusList = shallowRef<StateEntry[]>([])
  /** How many technicians are in the chosen state, as the backend counts them. */
  const nowRoomsNumber = ref(0)
  /** The groups that have technicians. */
  const filled = computed(() => (nowRoomsNumber.value ? found(queues.groups.value, '') : []))

  /** Moves that frames have brought since the load began: its replies may be older. */
  let movesSinceLoad: QueueMove[] = []
  /** Set while another load is to follow the present one. */
  let cancelNext: (() => void) | undefined
  let stopAging = () => {}

  const { load, readAhead, state, notice, initSocket } = useLiveBoard({
    ownersStore,
    choice: () => [roomStatus.value, groupId.value],
    clear: queues.clear,
    readLists,
    readParts,
    frame,
    shown: filled,
    partMissing: '部分技师未显示',
  })

  /** The load that the user asks for. */
  async function getRoomStateAndGroup() {
    colours.value = techColours.read()
    stopAging()
    stopAging = page.every(MINUTE, queues.age)
    const failure = await load()
    if (page.active.value) longToast(failure)
  }

  /** Reads the states and groups, with their counts. */
  function readLists() {
    cancelNext?.()
    cancelNext = undefined
    const [state, group] = [roomStatus.value, groupId.value]
    const query =
      ownersStore === undefined
        ? { status: state, groupId: group }
        : { status: same(state, 0) ? '' : state, groupId: group, storeId: ownersStore }
    return dataOf(sendPost('/api/staffApplet/room/getStaffStateGroupCount', query)).catch(() => {
      throw new Error(FAILED)
    })
  }

  /** The groups fill in as they come. */
  async function readParts({ statusList, groupList }: Counts, { showPart }: BoardLoad) {
    movesSinceLoad = []
    const [state, group] = [roomStatus.value, groupId.value]
    roomStatusList.value = statusList
    // The entry that stands for all groups has no id, or an empty one.
    const groups = groupList.map((one) => ({ ...one, groupId: one.groupId ?? '' }))
    queues.setGroups(groups)
    const chosen = statusList.find(({ status }) => String(status ?? '') === String(state))
    if (chosen) nowRoomsNumber.value = numberIn(chosen.name)

    const parts = groups
      .filter(({ groupId: id }) => (group === '' ? id !== '' : same(id, group)))
      .map(({ groupId: id }) =>
        showPart(
          () => queueOf(id, state, ownersStore),
          (list = []) => queues.setQueue(id, list, movesSinceLoad),
        ),
      )
    return (await Promise.all(parts)).every(Boolean) ? '' : '获取钟房信息失败'
  }

  /** Loads in the background. A burst of frames makes one load follow the other, and none is overtaken. */
  function catchUp() {
    const next = () => void load({ inBackground: true })
    if (state.loading.value) cancelNext ??= page.later(PATIENCE, next)
    else next()
  }
  watch(state.loading, () => cancelNext && catchUp())

  function frame({ code, data }: SocketFrame) {
    if (code === frameCodes.reloadTechnicians) catchUp()
    const moves =
      (isTechnicianFrame(code) && (data as { groupList?: QueueMove[] } | undefined)?.groupList) || []
    if (!moves.length) return
    // Seats are counted in the whole queue: where somebody stands among those of one state, only a load can tell.
    if (roomStatus.value !== '') return catchUp()
    for (const move of moves) queues.move(move)
    if (!state.loading.value) return
    movesSinceLoad.push(...moves)
    catchUp()
  }

  return {
    colours,
    queryRoomCode,
    groupId,
    roomStatus,
    roomStatusList,
    groups: queues.groups,
    shown: computed(() => found(filled.value, queryRoomCode.value)),
    techOn: queues.techOn,
    state: { ...state, reload: getRoomStateAndGroup },
    notice,
    readAhead,
    getRoomStateAndGroup,
    initSocket,
  }
}

/** The number in the parentheses of a state's name, "全部(12)". */
function numberIn(name: string) {
  const number = /\((.*?)\)/.exec(name)?.[1]
  if (number === undefined) throw new Error(FAILED)
  return Number(number)
}
